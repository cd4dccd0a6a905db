#pragma once

#include "Platform/Result.h"

#include <QByteArray>
#include <QObject>
#include <QString>

#include <optional>

/// One entry in a keyring. Reading and writing wait for the answer, also for a user who is asked to unlock it, until
/// the thread they run on is told to quit.
class Keyring : public QObject
{
    Q_OBJECT

public:
    /// The entry's content, empty if nothing has been written yet, or the reason why it can't be read.
    virtual Result<QByteArray, QString> read() = 0;
    /// There is no keyring yet: reading or writing would ask the user to create one.
    virtual bool isMissing() { return false; }
    /// The reason why it failed, if it did.
    [[nodiscard]] virtual std::optional<QString> write(const QByteArray &content) = 0;

    /// A keyring was started or unlocked.
    Q_SIGNAL void opened();
};
