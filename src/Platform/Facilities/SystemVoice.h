#pragma once

#include <QString>

/// The voices that come with the system. This base class stands for a system without one.
class SystemVoice
{
public:
    enum class Gender { Female, Male };

    virtual ~SystemVoice() = default;

    /// One sentence in the format of `Speaker`; empty if there is no voice. It takes its time: not for the main thread.
    virtual QByteArray synthesize(const QString & /*text*/, Gender) { return {}; }
};
