#include "Platform/Children/ChildProcess.h"

#include "Platform/Children/OpeningMark.h"
#include "Platform/Linux/Children/Child.h"
#include "Platform/Platform.h"

#include <QCoroFuture>
#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>
#include <QThreadPool>
#include <QtConcurrentRun>

#include <cerrno>
#include <csignal>

#include <sys/eventfd.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using std::chrono::steady_clock;

using ChildProcess::Command;
using ChildProcess::Failure;
using ChildProcess::Outcome;

static constexpr auto patience = 500ms; // between asking a program to end and killing it

namespace {

/// Threads that wait for programs. Programs that still run when the platform ends are ended with it.
class ChildThreads
{
public:
    ChildThreads() { m_threads.setMaxThreadCount(256); } // a thread only waits, so no program has to queue for one
    ~ChildThreads()
    {
        m_end.request_stop();
        m_threads.waitForDone();
    }

    QFuture<Outcome> run(Command command, std::stop_token stop)
    {
        const auto work = [command = std::move(command), stop = std::move(stop), end = m_end.get_token()] {
            std::stop_source either;
            const std::stop_callback onStop(stop, [&either] { either.request_stop(); });
            const std::stop_callback onEnd(end, [&either] { either.request_stop(); });
            return ChildProcess::runBlocking(command, either.get_token());
        };
        return QtConcurrent::run(&m_threads, work);
    }

private:
    std::stop_source m_end;
    QThreadPool m_threads;
};

} // namespace

QCoro::Task<Outcome> ChildProcess::run(Command command, std::stop_token stop)
{
    auto &threads = Platform::current().shared<ChildThreads>();
    co_return co_await threads.run(std::move(command), std::move(stop));
}

static Failure failure(Failure::Kind kind, const Command &command, const QString &what)
{
    const QString name = QFileInfo(command.program).fileName();
    return {kind, u"%1 %2."_s.arg(name.isEmpty() ? u"The program"_s : name, what)};
}

static Failure notStarted(const Command &command, int problem)
{
    if (!command.folder.isEmpty() && !QFileInfo(command.folder).isDir())
        return failure(Failure::NotStarted, command, u"could not be started: there is no folder "_s + command.folder);
    return failure(Failure::NotStarted, command, u"could not be started: "_s + qt_error_string(problem));
}

/// If Brillhaven is killed, it can't end its children. So a child that may run for long, such as an installer or a
/// script that presses keys, is started in such a way that the system kills it then.
static Command tethered(Command command)
{
    if (command.limit <= Command().limit || !QFileInfo(command.program).isExecutable())
        return command; // starting it then fails, and says why
    command.arguments = QStringList{u"--pdeathsig"_s, u"KILL"_s, u"--"_s, command.program} + command.arguments;
    command.program = u"/usr/bin/setpriv"_s;
    return command;
}

Outcome ChildProcess::runBlocking(const Command &command, std::stop_token stop)
{
    const auto deadline = steady_clock::now() + command.limit;
    const Failure cancelled = failure(Failure::Cancelled, command, u"was stopped"_s);
    if (stop.stop_requested())
        return cancelled;
    if (!QFileInfo(command.program).isAbsolute())
        return notStarted(command, ENOENT); // a bare name would run any program of that name in `folder`

    const Descriptor wake(::eventfd(0, EFD_CLOEXEC));
    if (wake < 0)
        return notStarted(command, errno);
    Child child(tethered(command));
    if (child.problem() != 0)
        return notStarted(command, child.problem());

    const std::stop_callback onStop(stop, [&wake] { ::eventfd_write(wake, 1); });
    child.watch(deadline, [&] { return child.hasEnded() || stop.stop_requested(); }, wake);
    if (child.hasEnded())
        return child.result();
    const bool wasStopped = stop.stop_requested();

    child.signalGroup(command.endSignal);
    child.watch(steady_clock::now() + patience, [&] { return child.isSilent(); });
    child.signalGroup(SIGKILL);
    child.watch(steady_clock::now() + patience, [&] { return child.hasEnded(); });
    Failure ended = wasStopped ? cancelled : failure(Failure::TimedOut, command, u"took too long and was stopped"_s);
    ended.output = child.written();
    return ended;
}

bool ChildProcess::startDetached(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.setProgram(program);
    process.setArguments(arguments);
    process.setProcessEnvironment(OpeningMark::environmentFor(program));
    process.setWorkingDirectory(QDir::homePath());
    process.setStandardInputFile(QProcess::nullDevice());
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    // The web engine leaves its descriptors open to children, and its helpers live as long as anybody holds one.
    ::close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
    return process.startDetached();
}

QString ChildProcess::find(const QString &name)
{
    const QString path = QStandardPaths::findExecutable(name);
    return path.isEmpty() ? QStandardPaths::findExecutable(name, userFolders()) : path;
}

QStringList ChildProcess::userFolders()
{
    const QString home = Platform::current().folders.home;
    return {
        home + "/.local/bin"_L1,    home + "/.cargo/bin"_L1, home + "/bin"_L1,    home + "/.grok/bin"_L1,
        home + "/.opencode/bin"_L1, home + "/.bun/bin"_L1,   u"/usr/local/bin"_s, u"/home/linuxbrew/.linuxbrew/bin"_s};
}
