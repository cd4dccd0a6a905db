#pragma once

#include "Platform/Children/ChildProcess.h"

#include <QObject>

class QSocketNotifier;

/// A program that runs in a session of its own and outlives Brillhaven, such as a server.
class LastingProcess : public QObject
{
    Q_OBJECT

public:
    struct Command
    {
        QString program; ///< the whole path
        QStringList arguments;
        QString logFile; ///< emptied, then given both outputs; if it can't be written they are dropped
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        QString folder = {}; ///< empty: the home folder
    };
    /// Answers with the process id. Not for the main thread.
    static Result<int, ChildProcess::Failure> start(const Command &command);

    /// Watches a program that was just started. Destroying this object leaves it running.
    explicit LastingProcess(int id);
    ~LastingProcess() override;

    bool isRunning() const { return m_end != nullptr; }
    // Both reach only this program, even if it has ended and another one has got its process id.
    void terminate() const;
    void kill() const;

Q_SIGNALS:
    void ended();

private:
    void signal(int number) const;

    const int m_descriptor;
    QSocketNotifier *m_end = nullptr;
};
