/*
 * Turns sound into English text with PocketSphinx, whose functions are looked up by name at run
 * time. `load` builds a decoder from the model's files and hands it to an object that frees it at
 * its end. `decode` opens, feeds and closes an utterance in one call, while `hear` opens one at
 * its first call and leaves it open for more. Both read the words through `hypothesis`.
 */
#include "Platform/Linux/Sound/SphinxDecoder.h"

#include <QFileInfo>
#include <QLibrary>

#include <pocketsphinx.h>
#include <sphinxbase/err.h>

#include <algorithm>
#include <vector>

#include <malloc.h>

using namespace Qt::StringLiterals;

// A macro, so that the literals beside it join it into whole paths when compiled.
#define MODEL_FOLDER "/usr/share/pocketsphinx/model/en-us/"
// clang-format off
#define SPHINX_FUNCTIONS(F) \
    F(err_set_logfp) F(cmd_ln_init) F(cmd_ln_free_r) \
    F(ps_args) F(ps_init) F(ps_free) F(ps_start_utt) F(ps_process_raw) F(ps_end_utt) F(ps_get_hyp)
// clang-format on

namespace {

/// The functions of PocketSphinx, loaded at first use: linking it would load large mathematical libraries at every
/// start.
struct SphinxLibrary
{
#define SPHINX_MEMBER(name) decltype(&::name) name = nullptr;
    SPHINX_FUNCTIONS(SPHINX_MEMBER)
    bool isLoaded = false;
};

const SphinxLibrary &sphinx()
{
    // Runs once, even if several threads come first together. A failure is kept too, so a library
    // installed later is found only after a restart.
    static const SphinxLibrary functions = [] {
        QLibrary library(u"pocketsphinx"_s, 3);
        SphinxLibrary found{.isLoaded = true};
#define SPHINX_RESOLVE(name)                                                     \
    found.name = reinterpret_cast<decltype(found.name)>(library.resolve(#name)); \
    found.isLoaded &= found.name != nullptr;
        SPHINX_FUNCTIONS(SPHINX_RESOLVE)
        if (found.isLoaded)
            found.err_set_logfp(nullptr); // its log would hold what the user says
        // `library` ends here, but QLibrary doesn't unload when destroyed, so the pointers stay
        // valid.
        return found;
    }();
    return functions;
}

std::vector<int16> wholeNumbers(std::span<const float> samples)
{
    std::vector<int16> numbers(samples.size());
    // Clamped first, as 1.5 would give 49150, which doesn't fit 16 bits. So 1.5 becomes 32767, 0.5
    // becomes 16383 and -1 becomes -32767.
    std::ranges::transform(samples, numbers.begin(), [](float x) { return int16(std::clamp(x, -1.f, 1.f) * 32767); });
    return numbers;
}

} // namespace

bool SphinxDecoder::isInstalled()
{
    return QFileInfo::exists(QLatin1StringView(MODEL_FOLDER "en-us.lm.bin")) && sphinx().isLoaded;
}

std::unique_ptr<SphinxDecoder> SphinxDecoder::load()
{
    if (!isInstalled())
        return nullptr;
    cmd_ln_t *settings =
        sphinx().cmd_ln_init(nullptr, sphinx().ps_args(), TRUE, "-hmm", MODEL_FOLDER "en-us", "-dict",
                             MODEL_FOLDER "cmudict-en-us.dict", "-lm", MODEL_FOLDER "en-us.lm.bin", nullptr);
    if (!settings)
        return nullptr;
    ps_decoder_t *decoder = sphinx().ps_init(settings);
    // The decoder holds its own reference to the settings, so this gives up only ours, whether or
    // not it could be made.
    sphinx().cmd_ln_free_r(settings);
    return decoder ? std::make_unique<SphinxDecoder>(decoder) : nullptr;
}

SphinxDecoder::~SphinxDecoder()
{
    sphinx().ps_free(m_decoder);
    malloc_trim(0); // the dictionary was many small pieces, which the system would not get back
}

QString SphinxDecoder::decode(std::span<const float> samples)
{
    sphinx().ps_start_utt(m_decoder);
    sphinx().ps_process_raw(m_decoder, wholeNumbers(samples).data(), samples.size(), FALSE, TRUE);
    sphinx().ps_end_utt(m_decoder);
    return hypothesis();
}

QString SphinxDecoder::hear(std::span<const float> samples)
{
    if (!std::exchange(m_isListening, true))
        sphinx().ps_start_utt(m_decoder);
    // The last argument is false here and true in `decode`: more of this utterance may follow.
    sphinx().ps_process_raw(m_decoder, wholeNumbers(samples).data(), samples.size(), FALSE, FALSE);
    return hypothesis();
}

QString SphinxDecoder::hypothesis() const
{
    int32 score = 0;
    // Before any words are found the pointer may be null, which gives an empty string.
    return QString::fromUtf8(sphinx().ps_get_hyp(m_decoder, &score));
}
