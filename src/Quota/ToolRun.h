#pragma once

#include "Platform/Children/PipedProcess.h"

/// A provider's command-line tool while a meter talks to it. It is ended with this object.
class ToolRun : public QObject
{
    Q_OBJECT

public:
    enum class Ending { Done, Exited, TimedOut, Overflowed, Stopped };

    ToolRun(const ChildProcess::Command &command, PipedProcess::Channel channel);

    /// Asks `isDone` at once and whenever there is more `output`, the last time after all that the tool has written.
    [[nodiscard]] QCoro::Task<Ending> until(std::function<bool()> isDone, std::chrono::milliseconds limit,
                                            std::stop_token stop);
    [[nodiscard]] bool write(const QByteArray &bytes) const { return m_process.write(bytes); }

    QByteArray output;

private:
    Q_SIGNAL void stirred();

    PipedProcess m_process;
};
