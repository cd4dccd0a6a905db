/*
 * Computes a 90 ms, 660 Hz tone as 16-bit little-endian samples.
 */
#include "Voice/Speaking/SpeechEarcon.h"

#include "Platform/Facilities/Speaker.h"

#include <QtEndian>

#include <cmath>
#include <numbers>

QByteArray SpeechEarcon::pcm()
{
    using std::numbers::pi;
    constexpr qsizetype samples = Speaker::sampleRate * 90 / 1000;
    QByteArray pcm(2 * samples, '\0');
    for (qsizetype i = 0; i < samples; ++i) {
        // Rises from 0 to 1 halfway and falls again, so that the tone neither starts nor ends with
        // a click.
        const double swell = std::pow(std::sin(pi * double(i) / samples), 2);
        const double tone = std::sin(2 * pi * 660 * double(i) / Speaker::sampleRate);
        qToLittleEndian(qint16(2000 * swell * tone), pcm.data() + 2 * i);
    }
    return pcm;
}
