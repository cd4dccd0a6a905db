#include "Platform/Linux/Sound/FliteVoice.h"

#include "Platform/Speaker.h"

#include <QLibrary>

#include <flite/flite.h>

#include <mutex>

using namespace Qt::StringLiterals;

#define FLITE(name) reinterpret_cast<decltype(&name)>(QLibrary::resolve(u"flite"_s, 1, #name))

static cst_voice *loadVoice(const QByteArray &name)
{
    const auto init = FLITE(flite_init);
    if (!init)
        return nullptr;
    init();
    const auto enrol = reinterpret_cast<cst_voice *(*)(const char *)>(
        QLibrary::resolve(QString::fromLatin1("flite_" + name), 1, ("register_" + name).constData()));
    return enrol ? enrol(nullptr) : nullptr;
}

/// Flite knows only ASCII, and would spell out the bytes of anything else.
static QByteArray asAscii(const QString &text)
{
    QByteArray ascii;
    for (const QChar c : text.normalized(QString::NormalizationForm_KD)) {
        if (c.unicode() >= 0x20 && c.unicode() < 0x7f)
            ascii += c.toLatin1();
        else if (c == u'’')
            ascii += '\'';
        else if (QStringView(u"—–·→").contains(c))
            ascii += ", ";
        else if (!c.isMark())
            ascii += ' ';
    }
    return ascii.replace(" ,", ",");
}

QByteArray FliteVoice::synthesize(const QString &text, Gender gender)
{
    static std::mutex oneAtATime;
    static cst_voice *voices[2] = {};
    const std::scoped_lock locked(oneAtATime);

    cst_voice *&voice = voices[int(gender)];
    if (!voice)
        voice = loadVoice(gender == Gender::Female ? "cmu_us_slt" : "cmu_us_rms");
    if (!voice)
        return {};
    cst_wave *wave = FLITE(flite_text_to_wave)(asAscii(text).constData(), voice);
    if (!wave)
        return {};
    if (wave->num_samples > 0)
        FLITE(cst_wave_resample)(wave, Speaker::sampleRate);
    const QByteArray pcm(reinterpret_cast<const char *>(wave->samples), qsizetype(2) * wave->num_samples);
    FLITE(delete_wave)(wave);
    return pcm;
}
