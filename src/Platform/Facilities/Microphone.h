#pragma once

#include "Platform/Result.h"

#include <QCoroTask>
#include <QString>

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <stop_token>
#include <tuple>

struct MicrophoneError
{
    enum Kind { NoDevice, Failed };
    Kind kind;
    QString sentence = {};
};

/// An open microphone. It closes with this object, and no callback runs after that.
class AudioInput
{
public:
    virtual ~AudioInput() = default;

    virtual double sampleRate() const = 0;
};

/// The input device that the user chose for the desktop. This base class stands for a machine without one.
class Microphone
{
public:
    /// Both callbacks run on the audio thread, perhaps before `open` has returned.
    struct Request
    {
        int preferredRate = 48000;
        bool voiceIsolation = false; ///< left out where the system has none
        std::function<void(std::span<const float>)> onSamples; ///< one channel, from -1 to 1
        std::function<void(const QString &reason)> onLost; ///< once; no samples follow
    };
    using Opened = Result<std::unique_ptr<AudioInput>, MicrophoneError>;

    virtual ~Microphone() = default;

    /// Main thread only, and quick: a failure that shows later goes to `onLost`. Several inputs may be open at once.
    virtual Opened open(Request) { return MicrophoneError{MicrophoneError::NoDevice}; }
    /// No device was found when the microphone was last needed; false if it never was. Asks nobody, so it is quick.
    /// Safe from any thread.
    virtual bool isKnownToBeAbsent() const { return false; }
    /// Brings `isKnownToBeAbsent` up to date without opening anything. `answered` may run at once, on any thread, or
    /// never.
    virtual void lookForDevice(std::function<void()> answered) { answered(); }
    /// Whether another program records just now, as in a call. Soon gives none if the sound server hangs.
    virtual QCoro::Task<std::optional<bool>> isHeardElsewhere(std::stop_token) { co_return false; }
    /// The system's own choice of microphone modes, or on the main thread the reason why there is none to see.
    virtual void showModePicker(std::function<void(QString reason)> failed) { std::ignore = failed; }
};
