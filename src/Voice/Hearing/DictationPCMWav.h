#pragma once

#include "Platform/Result.h"
#include "Voice/Hearing/AudioCaptureError.h"

#include <QByteArray>

#include <optional>
#include <span>
#include <variant>
#include <vector>

/// Recordings as recognizers read them: WAV files of one channel and 16 bits.
namespace DictationPCMWav {

/// Resamples linearly, without a filter, to a lower or higher rate.
std::vector<float> downsample(std::span<const float> samples, double from, double to);

/// Little-endian, as in a WAV file.
QByteArray pcm16(std::span<const float> samples);

/// The 44 bytes that stand before the samples.
QByteArray header(double sampleRate, qsizetype sampleCount);

/// Writes a new file that only the user can read. Waits for the disk.
Result<std::monostate, AudioCaptureError> write(std::span<const float> samples, double sampleRate, const QString &path,
                                                double leadingPadSeconds, double trailingPadSeconds);

struct Decoded
{
    std::vector<float> samples;
    double sampleRate = 0;
};
/// None unless `file` has exactly the form that `write` makes.
std::optional<Decoded> decode(QByteArrayView file);

} // namespace DictationPCMWav
