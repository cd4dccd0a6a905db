#include "Quota/ToolRun.h"

#include "Platform/DelayedWork.h"
#include "Platform/Platform.h"

#include <QCoroSignal>

constexpr qsizetype mostOutput = 512'000;

ToolRun::ToolRun(const ChildProcess::Command &command, PipedProcess::Channel channel) : m_process(command, channel)
{
    connect(&m_process, &PipedProcess::received, this, [this](const QByteArray &bytes) {
        if (output.size() < mostOutput)
            output += bytes;
        Q_EMIT stirred();
    });
    connect(&m_process, &PipedProcess::ended, this, &ToolRun::stirred);
}

QCoro::Task<ToolRun::Ending> ToolRun::until(std::function<bool()> isDone, std::chrono::milliseconds limit,
                                            std::stop_token stop)
{
    DelayedWork deadline;
    deadline.start(*Platform::current().clock, limit, [this] { Q_EMIT stirred(); });
    const std::stop_callback onStop(stop, [this] { Q_EMIT stirred(); });
    while (!stop.stop_requested()) {
        if (isDone())
            co_return Ending::Done;
        if (!m_process.isRunning())
            co_return Ending::Exited;
        if (output.size() >= mostOutput)
            co_return Ending::Overflowed;
        if (!deadline.isWaiting())
            co_return Ending::TimedOut;
        co_await qCoro(this, &ToolRun::stirred); // goes on from the event loop, where this object may be destroyed
    }
    co_return Ending::Stopped;
}

#include "moc_ToolRun.cpp"
