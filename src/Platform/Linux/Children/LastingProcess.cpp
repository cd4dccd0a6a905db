#include "Platform/Children/LastingProcess.h"

#include "Platform/Storage/Files.h"

#include <QDir>
#include <QProcess>
#include <QSocketNotifier>

#include <csignal>

#include <sys/syscall.h>
#include <unistd.h>

Result<int, ChildProcess::Failure> LastingProcess::start(const Command &command)
{
    QProcess process;
    process.setProgram(command.program);
    process.setArguments(command.arguments);
    process.setProcessEnvironment(command.environment);
    process.setWorkingDirectory(command.folder.isEmpty() ? QDir::homePath() : command.folder);
    process.setStandardInputFile(QProcess::nullDevice());
    const bool hasLog = bool(Files::replace(command.logFile, {}, Files::Readers::OwnerOnly));
    for (const auto redirect : {&QProcess::setStandardOutputFile, &QProcess::setStandardErrorFile})
        (process.*redirect)(hasLog ? command.logFile : QProcess::nullDevice(), QIODevice::Append);

    ::close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC); // as in ChildProcess::startDetached
    qint64 id = 0;
    if (!process.startDetached(&id))
        return ChildProcess::Failure{ChildProcess::Failure::NotStarted, process.errorString()};
    return int(id);
}

LastingProcess::LastingProcess(int id) : m_descriptor(int(syscall(SYS_pidfd_open, id, 0)))
{
    if (m_descriptor < 0) {
        QMetaObject::invokeMethod(this, &LastingProcess::ended, Qt::QueuedConnection);
        return;
    }
    m_end = new QSocketNotifier(m_descriptor, QSocketNotifier::Read, this);
    connect(m_end, &QSocketNotifier::activated, this, [this] {
        std::exchange(m_end, nullptr)->setEnabled(false);
        QMetaObject::invokeMethod(this, &LastingProcess::ended, Qt::QueuedConnection);
    });
}

LastingProcess::~LastingProcess()
{
    delete m_end;
    if (m_descriptor >= 0)
        close(m_descriptor);
}

void LastingProcess::terminate() const
{
    signal(SIGTERM);
}

void LastingProcess::kill() const
{
    signal(SIGKILL);
}

void LastingProcess::signal(int number) const
{
    if (isRunning())
        syscall(SYS_pidfd_send_signal, m_descriptor, number, nullptr, 0);
}
