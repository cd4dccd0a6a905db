/*
 * Runs a child process whose life is bound to this program's by a pipe on its standard input.
 * `start` opens the pipe and the logs, starts the child and hands both back as a `Started`, from
 * which the constructor builds the object that reports the exit. This program keeps the pipe's
 * write end, so if it dies, the kernel closes that end and the child reads the end of its input.
 * Letting go of the last `Started` ends the child's whole process group.
 */
#include "Platform/Children/TetheredProcess.h"

#include "Platform/Linux/Children/Child.h"
#include "Platform/Storage/Files.h"

#include <QFile>
#include <QSocketNotifier>
#include <QThreadPool>

#include <csignal>
#include <fcntl.h>

struct TetheredProcess::Started
{
    Descriptor tether;
    std::shared_ptr<Child> child;

    // Without a process there is no group to signal and nothing to wait for.
    ~Started()
    {
        if (child->id() <= 0)
            return;
        child->signalGroup(SIGTERM);
        // SIGTERM can be caught or ignored, SIGKILL cannot.
        child->signalGroup(SIGKILL);
        // The lambda's own pointer keeps the child's object alive after this one is gone.
        QThreadPool::globalInstance()->start([child = child] { child->result(); }); // leaves no zombie
    }
};

// If the file cannot be replaced, the output goes to /dev/null, and the child starts all the same.
static Descriptor emptiedLog(const QString &path)
{
    const bool isWritable = bool(Files::replace(path, {}, Files::Readers::OwnerOnly));
    constexpr int mode = O_WRONLY | O_APPEND | O_CLOEXEC; // appending, so that the child can empty it again
    return Descriptor(::open(isWritable ? QFile::encodeName(path).constData() : "/dev/null", mode));
}

Result<std::shared_ptr<TetheredProcess::Started>, ChildProcess::Failure> TetheredProcess::start(const Command &command)
{
    using ChildProcess::Failure;
    std::array<int, 2> ends{};
    // Close-on-exec matters for the write end: a child that inherited it would hold its own input
    // open and never see it end.
    if (::pipe2(ends.data(), O_CLOEXEC) != 0)
        return Failure{Failure::NotStarted, qt_error_string(errno)};
    const Descriptor input(ends[0]);
    Descriptor tether(ends[1]);
    const Descriptor output = emptiedLog(command.outputLog);
    const Descriptor errors = emptiedLog(command.errorLog);
    auto child = std::make_shared<Child>(ChildProcess::Command{.program = command.program,
                                                               .arguments = command.arguments,
                                                               .folder = command.folder,
                                                               .environment = command.environment,
                                                               .inputFile = input,
                                                               .outputFile = output},
                                         errors);
    if (child->problem() != 0)
        return Failure{Failure::NotStarted, qt_error_string(child->problem())};
    return std::make_shared<Started>(std::move(tether), std::move(child));
}

// `m_end` is made from `m_started`, not from the parameter, which has been moved from by then.
TetheredProcess::TetheredProcess(std::shared_ptr<Started> started)
    : m_started(std::move(started)),
      m_end(std::make_unique<QSocketNotifier>(m_started->child->endSignal(), QSocketNotifier::Read))
{
    connect(m_end.get(), &QSocketNotifier::activated, this, [this] {
        // A descriptor that stays readable would activate the notifier again, and `exited` is to
        // come once.
        m_end->setEnabled(false);
        m_started->child->signalGroup(SIGKILL); // what it has left running
        Q_EMIT exited(m_started->child->result().exitCode);
    });
}

TetheredProcess::~TetheredProcess() = default;

int TetheredProcess::id() const
{
    return m_started->child->id();
}
