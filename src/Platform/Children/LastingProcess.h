#pragma once

#include "Platform/Children/ChildProcess.h"

#include <QObject>

class QSocketNotifier;

/// A program that runs in a session of its own and outlives this one, such as a server.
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

    /// Watches one that was just started. Destroying this object leaves the program running.
    explicit LastingProcess(int id);
    ~LastingProcess() override;

    bool isRunning() const { return m_end != nullptr; }
    // Neither can hit another program that has got the id since.
    void terminate() const;
    void kill() const;

Q_SIGNALS:
    void ended();

private:
    void signal(int number) const;

    const int m_descriptor;
    QSocketNotifier *m_end = nullptr;
};
