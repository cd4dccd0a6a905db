/*
 * Turns text into 16-bit speech at the speaker's rate with the Flite library, which is looked up
 * at run time. The text is first reduced to ASCII, then spoken by a voice that stays loaded for
 * later calls, and the samples are raised from 16 to 24 kHz. The result is empty if nothing in the
 * text can be spoken, the voice can't be loaded or Flite gives no wave.
 */
#include "Platform/Linux/Sound/FliteVoice.h"

#include "Platform/Facilities/Speaker.h"

#include <QLibrary>
#include <QtEndian>

#include <flite/flite.h>

#include <cmath>
#include <mutex>
#include <numbers>
#include <span>

using namespace Qt::StringLiterals;

// The library's own header gives the type; the result is null if the function can't be found.
#define FLITE(name) reinterpret_cast<decltype(&name)>(QLibrary::resolve(u"flite"_s, 1, #name))

static cst_voice *loadVoice(const QByteArray &name)
{
    const auto init = FLITE(flite_init);
    if (!init)
        return nullptr;
    init();
    // Each voice has a library of its own: cmu_us_slt is register_cmu_us_slt in flite_cmu_us_slt.
    const auto enrol = reinterpret_cast<cst_voice *(*)(const char *)>(
        QLibrary::resolve(QString::fromLatin1("flite_" + name), 1, ("register_" + name).constData()));
    return enrol ? enrol(nullptr) : nullptr;
}

/// Flite knows only ASCII, and would spell out the bytes of anything else.
static QByteArray asAscii(const QString &text)
{
    QByteArray ascii;
    // Decomposition splits é into e and a mark. The mark is dropped without leaving a space, so
    // café becomes cafe.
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

/// From the voices' 16 kHz to `Speaker::sampleRate`, by a Lanczos filter. Flite's own resampler copies between
/// overlapping memory.
static QByteArray upsampled(std::span<const short> samples)
{
    static_assert(Speaker::sampleRate == 24000);
    constexpr int reach = 6;
    const auto sinc = [](double x) { return x == 0 ? 1 : std::sin(std::numbers::pi * x) / (std::numbers::pi * x); };
    double weights[3][2 * reach];
    for (int third = 0; third < 3; ++third) {
        for (int tap = 0; tap < 2 * reach; ++tap) {
            // Output samples lie 2/3 of an input sample apart, so they fall 0, 1/3 or 2/3 past an
            // input: one row of weights for each case.
            const double distance = tap + 1 - reach - third / 3.0;
            weights[third][tap] = sinc(distance) * sinc(distance / reach);
        }
    }

    const qsizetype count = std::ssize(samples) * 3 / 2;
    QByteArray pcm(2 * count, '\0');
    for (qsizetype i = 0; i < count; ++i) {
        double sum = 0;
        for (int tap = 0; tap < 2 * reach; ++tap) {
            // Output 4 lies at input 2 2/3, so it takes inputs -3 to 8 with row 2. Inputs beyond
            // either end count as silence.
            if (const qsizetype at = 2 * i / 3 + tap + 1 - reach; at >= 0 && at < std::ssize(samples))
                sum += samples[at] * weights[2 * i % 3][tap];
        }
        // The filter can overshoot its input, and a sum beyond 16 bits would not fit the
        // conversion.
        qToLittleEndian(qint16(std::clamp(sum, -32768.0, 32767.0)), pcm.data() + 2 * i);
    }
    return pcm;
}

QByteArray FliteVoice::synthesize(const QString &text, Gender gender)
{
    // Of a text in another script nothing is left but a pause, which would pass for speech.
    const QByteArray ascii = asAscii(text);
    if (std::ranges::none_of(ascii, [](char c) { return QChar::fromLatin1(c).isLetterOrNumber(); }))
        return {};

    static std::mutex oneAtATime;
    static cst_voice *voices[2] = {};
    const std::scoped_lock locked(oneAtATime);

    cst_voice *&voice = voices[int(gender)];
    // A voice that failed to load stays null and is tried again at the next call.
    if (!voice)
        voice = loadVoice(gender == Gender::Female ? "cmu_us_slt" : "cmu_us_rms");
    if (!voice)
        return {};
    cst_wave *wave = FLITE(flite_text_to_wave)(ascii.constData(), voice);
    if (!wave)
        return {};
    const QByteArray pcm = upsampled({wave->samples, size_t(wave->num_samples)});
    FLITE(delete_wave)(wave);
    return pcm;
}
