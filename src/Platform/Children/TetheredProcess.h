#pragma once

#include "Platform/Children/ChildProcess.h"

#include <QObject>

class QSocketNotifier;

/// A server of our own that must not outlive this program. Its process group is killed with this object, and its input
/// closes when this program ends in any way: it has to take that as the sign to end.
class TetheredProcess : public QObject
{
    Q_OBJECT

public:
    struct Command
    {
        QString program; ///< the whole path
        QStringList arguments;
        QString folder;
        QProcessEnvironment environment;
        // Both are emptied first. What can't be written is dropped.
        QString outputLog;
        QString errorLog;
    };

    /// Ends the program when its last holder lets go.
    struct Started;

    /// Not for the main thread.
    static Result<std::shared_ptr<Started>, ChildProcess::Failure> start(const Command &command);

    explicit TetheredProcess(std::shared_ptr<Started> started);
    ~TetheredProcess() override;

    int id() const;

    /// As a shell counts. Whoever gets this may destroy the sender only later.
    Q_SIGNAL void exited(int status);

private:
    std::shared_ptr<Started> m_started;
    std::unique_ptr<QSocketNotifier> m_end;
};
