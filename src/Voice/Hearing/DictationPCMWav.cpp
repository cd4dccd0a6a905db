/*
 * Converts float samples to 16-bit WAV files and back. `write` pads the sound with silence, puts a
 * header before it and moves the finished file into place. `decode` builds the header it expects
 * with the same `header` function, so the two stay in step when the format changes.
 */
#include "Voice/Hearing/DictationPCMWav.h"

#include <QDataStream>
#include <QDir>
#include <QTemporaryFile>
#include <QtEndian>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

static constexpr qsizetype bytesPerSample = 2;
static constexpr float fullScale = 32767;

std::vector<float> DictationPCMWav::downsample(std::span<const float> samples, double from, double to)
{
    // Rates less than 1 Hz apart count as equal, and unusable rates give an unchanged copy.
    if (from <= 0 || to <= 0 || samples.empty() || std::abs(from - to) < 1)
        return {samples.begin(), samples.end()};

    const double ratio = from / to;
    const size_t last = samples.size() - 1;
    std::vector<float> resampled(std::max<size_t>(size_t(double(samples.size()) / ratio), 1));
    // From 44100 to 16000 the ratio is 2.75625, so output 1 lies between inputs 2 and 3, at about
    // 76% of the way. Both indexes stop at the last sample, which is repeated rather than read
    // past.
    for (size_t i = 0; i < resampled.size(); ++i) {
        const double position = ratio * double(i);
        const size_t before = std::min(size_t(position), last);
        const size_t after = std::min(before + 1, last);
        resampled[i] = samples[before] + (samples[after] - samples[before]) * float(position - std::floor(position));
    }
    return resampled;
}

QByteArray DictationPCMWav::pcm16(std::span<const float> samples)
{
    QByteArray bytes(std::ssize(samples) * bytesPerSample, Qt::Uninitialized);
    char *next = bytes.data();
    for (const float sample : samples) {
        // Clamping comes first, since a louder sample would not fit 16 bits. The range is
        // symmetric: -1 becomes -32767.
        qToLittleEndian(qint16(std::lround(std::clamp(sample, -1.f, 1.f) * fullScale)), next);
        next += bytesPerSample;
    }
    return bytes;
}

QByteArray DictationPCMWav::header(double sampleRate, qsizetype sampleCount)
{
    constexpr quint16 integerSamples = 1, channels = 1, bits = 16;
    const auto rate = quint32(std::lround(sampleRate));
    const auto dataLength = quint32(sampleCount * bytesPerSample);

    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    out.writeRawData("RIFF", 4);
    // The length leaves out the 8 bytes up to its own end: 44 - 8 = 36. With 16000 samples it is
    // 32036.
    out << dataLength + 36;
    out.writeRawData("WAVEfmt ", 8);
    out << quint32(16) << integerSamples << channels << rate << quint32(rate * bytesPerSample)
        << quint16(bytesPerSample) << bits;
    out.writeRawData("data", 4);
    out << dataLength;
    return bytes;
}

Result<std::monostate, AudioCaptureError> DictationPCMWav::write(std::span<const float> samples, double sampleRate,
                                                                 const QString &path, double leadingPadSeconds,
                                                                 double trailingPadSeconds)
{
    if (sampleRate <= 0 || samples.empty())
        return AudioCaptureError{AudioCaptureError::Silent};

    const auto silence = [sampleRate](double seconds) {
        // At 16 kHz, 0.08 s is 1280 samples or 2560 bytes; a negative length gives none.
        return QByteArray(std::max(0L, std::lround(sampleRate * seconds)) * bytesPerSample, '\0');
    };
    const QByteArray sound = silence(leadingPadSeconds) + pcm16(samples) + silence(trailingPadSeconds);
    const QByteArray file = header(sampleRate, sound.size() / bytesPerSample) + sound;

    // Made anew if the system has swept the program's temporary folder, and private since transcripts pass through it.
    QDir().mkdir(QFileInfo(path).path(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    // Not `Files::replace`: the user would wait for the disk, for a file that is gone in a second.
    QTemporaryFile aside(path + ".XXXXXX"_L1);
    // Written beside the target and then renamed, so that no half-written file appears under
    // `path`. On failure the temporary file removes itself.
    if (!aside.open() || aside.write(file) != file.size() || !aside.flush() || !aside.rename(path))
        return AudioCaptureError{AudioCaptureError::Unwritable,
                                 u"The recording could not be saved: "_s + aside.errorString()};
    // After the rename the object stands for the final file, and would delete it on leaving this
    // function.
    aside.setAutoRemove(false);
    return std::monostate();
}

std::optional<DictationPCMWav::Decoded> DictationPCMWav::decode(QByteArrayView file)
{
    constexpr qsizetype headerSize = 44, rateOffset = 24;
    if (file.size() < headerSize)
        return std::nullopt;
    const auto rate = qFromLittleEndian<quint32>(file.data() + rateOffset);
    const qsizetype count = (file.size() - headerSize) / bytesPerSample;
    // Compares the whole header at once, which rejects other channel counts, sample sizes, extra
    // chunks and wrong lengths.
    if (rate == 0 || !file.startsWith(header(rate, count)))
        return std::nullopt;

    Decoded decoded{std::vector<float>(count), double(rate)};
    for (qsizetype i = 0; i < count; ++i)
        decoded.samples[i] =
            float(qFromLittleEndian<qint16>(file.data() + headerSize + i * bytesPerSample)) / fullScale;
    return decoded;
}
