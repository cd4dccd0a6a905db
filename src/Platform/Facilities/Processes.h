#pragma once

#include <QDateTime>
#include <QList>
#include <QString>
#include <QStringList>

#include <optional>

/// The processes of this machine. Whatever may not be read is answered with "none". Safe from any thread.
class Processes
{
public:
    virtual ~Processes() = default;

    virtual QList<int> all() const { return {}; }
    virtual QString executable(int) const { return {}; }
    /// Empty arguments are left out; none at all if there are more than 255.
    virtual std::optional<QStringList> arguments(int) const { return {}; }
    virtual QString folder(int) const { return {}; }

    struct Status
    {
        int parent = 0;
        uint user = 0;
        bool isZombie = false;
        quint64 startTicks = 0; ///< since boot; with the id it names a process for good
        QDateTime startedAt;
    };
    virtual std::optional<Status> status(int) const { return {}; }
    virtual bool isAlive(int) const { return false; }

    /// Asks one process to end; false if it could not be asked.
    virtual bool terminate(int) { return false; }
};
