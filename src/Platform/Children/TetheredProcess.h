#pragma once

#include "Platform/Children/ChildProcess.h"

#include <QObject>

class QSocketNotifier;

/// A server that belongs to Brillhaven and must not outlive it. Its process group is killed with this object, and its
/// input closes when Brillhaven ends in any way: the server has to take that as the sign to end.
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
        // Both files are emptied first. What can't be written is dropped.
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

    /// `status` is as a shell counts. A slot must not destroy the sender on the spot.
    Q_SIGNAL void exited(int status);

private:
    std::shared_ptr<Started> m_started;
    std::unique_ptr<QSocketNotifier> m_end;
};
