#pragma once

#include "Platform/Children/ChildProcess.h"
#include "Platform/StopScope.h"

#include <QObject>

class QSocketNotifier;

/// A program that is written to and read from while it runs. Its errors are dropped. It is ended with this object, and
/// with the platform. Nothing here waits; main thread only.
class PipedProcess : public QObject
{
    Q_OBJECT

public:
    /// In a terminal, of 200 columns and 80 rows, the program's errors are part of its output.
    enum class Channel { Pipe, Terminal };

    /// Of the command, only program, arguments, folder and environment count.
    PipedProcess(ChildProcess::Command command, Channel channel);
    PipedProcess(const QString &program, const QStringList &arguments, const QProcessEnvironment &environment);
    ~PipedProcess() override;

    bool isRunning() const { return m_isRunning; }
    /// For short messages. False if the program does not take the whole message at once.
    [[nodiscard]] bool write(const QByteArray &bytes) const;

Q_SIGNALS:
    // A slot must not destroy the sender on the spot.
    void received(const QByteArray &bytes);
    /// After its last output. `startFailure` is empty if it did run.
    void ended(const QString &startFailure);

private:
    QCoro::Task<> run(ChildProcess::Command command);
    bool read();
    void end(const QString &startFailure);

    Channel m_kind;
    int m_channel = -1;
    std::unique_ptr<QSocketNotifier> m_output;
    bool m_isRunning = true;
    StopScope m_life;
};
