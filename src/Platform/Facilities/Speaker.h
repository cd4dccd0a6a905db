#pragma once

#include "Platform/Result.h"

#include <QString>

#include <functional>
#include <memory>

struct SpeakerError
{
    QString sentence = QStringLiteral("No speaker found — check the sound settings");
};

/// One sound's way to the speaker. It falls silent with this object, and no callback runs after that.
class AudioOutput
{
public:
    virtual ~AudioOutput() = default;

    /// Whole samples, to be heard right after what was written before.
    virtual void write(const QByteArray &pcm) = 0;
    /// Drops at once what has not been heard. Nothing more is reported about it.
    virtual void flush() = 0;
};

/// The output device that the user chose for the desktop. This base class stands for a machine without one. Main thread
/// only.
class Speaker
{
public:
    /// All speech is one channel of little-endian 16-bit samples at this rate.
    static constexpr int sampleRate = 24000;
    static constexpr qsizetype bytesPerSecond = qsizetype(2) * sampleRate;

    /// The callbacks come from the event loop, and may destroy the output.
    struct Request
    {
        std::function<void(qsizetype bytes)> onHeard; ///< how many more were heard; called about every 20 ms
        std::function<void(const SpeakerError &)> onLost; ///< like a flush; the next write tries anew
    };
    using Opened = Result<std::unique_ptr<AudioOutput>, SpeakerError>;

    virtual ~Speaker() = default;

    /// Quick: a failure that shows later goes to `onLost`. Several outputs may be open at once.
    virtual Opened open(Request) { return SpeakerError{}; }
};
