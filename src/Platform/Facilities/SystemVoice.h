#pragma once

#include <QString>

/// The voices that the system has by itself. As it stands: none.
class SystemVoice
{
public:
    enum class Gender { Female, Male };

    virtual ~SystemVoice() = default;

    /// One sentence in the format of `Speaker`; empty if there is no voice. It takes its time: not for the main thread.
    virtual QByteArray synthesize(const QString & /*text*/, Gender) { return {}; }
};
