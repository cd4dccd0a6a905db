#pragma once

#include "Platform/Result.h"

#include <QStringList>

#include <functional>
#include <memory>
#include <span>
#include <stop_token>

/// Recognition of sound that is still arriving. It ends with this object, and no callback runs after that.
class LiveRecognition
{
public:
    virtual ~LiveRecognition() = default;

    /// One channel at `SystemSpeech::sampleRate`. Returns at once; safe from any thread.
    virtual void append(std::span<const float> samples) = 0;
};

/// The speech recognizer that comes with the system; it works on this machine alone. This base class stands for a
/// system without one. A locale reads "en-US". Safe from any thread.
class SystemSpeech
{
public:
    static constexpr int sampleRate = 16000;

    struct Failure
    {
        QString sentence;
    };

    virtual ~SystemSpeech() = default;

    /// Looks at the disk.
    virtual bool canRecognize(const QString & /*locale*/) const { return false; }
    virtual QString defaultLocale() const { return {}; }

    /// Blocks. `hints` are terms that the speaker is likely to use. The text is empty when nothing was said.
    virtual Result<QString, Failure> recognize(std::span<const float>, const QString & /*locale*/,
                                               const QStringList & /*hints*/, std::stop_token)
    {
        return Failure{QStringLiteral("This system has no speech recognizer")};
    }

    /// Listens in the first of the locales that it knows, and stays silent if it knows none. `onText` gets all that
    /// was heard so far, on a thread of its own.
    virtual std::unique_ptr<LiveRecognition> listen(const QStringList & /*locales*/,
                                                    std::function<void(const QString &)> /*onText*/)
    {
        return nullptr;
    }
};
