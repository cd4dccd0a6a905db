#include "Platform/Children/PipedProcess.h"

#include "Platform/Linux/Children/Child.h"

#include <QSocketNotifier>

#include <array>
#include <cerrno>

#include <fcntl.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

/// The near end of a channel, and the program's, which is -1 if there is no channel.
using Ends = std::array<int, 2>;

/// Unlike a pipe, a socket can be written to without a SIGPIPE when the program is gone.
static Ends newSocketPair()
{
    Ends ends{};
    return ::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends.data()) == 0 ? ends : Ends{-1, -1};
}

static Ends newTerminal()
{
    const int ours = ::posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
    const winsize size{.ws_row = 80, .ws_col = 200};
    if (ours < 0 || ::unlockpt(ours) != 0 || ::ioctl(ours, TIOCSWINSZ, &size) != 0)
        return {ours, -1};
    return {ours, ::ioctl(ours, TIOCGPTPEER, O_RDWR | O_NOCTTY | O_CLOEXEC)};
}

PipedProcess::PipedProcess(ChildProcess::Command command, Channel channel) : m_kind(channel)
{
    const auto [ours, theirs] = channel == Channel::Pipe ? newSocketPair() : newTerminal();
    m_channel = ours;
    if (theirs < 0 || ::fcntl(ours, F_SETFL, O_NONBLOCK) != 0) {
        QMetaObject::invokeMethod(this, [this, why = qt_error_string(errno)] { end(why); }, Qt::QueuedConnection);
        return;
    }
    m_output = std::make_unique<QSocketNotifier>(m_channel, QSocketNotifier::Read);
    connect(m_output.get(), &QSocketNotifier::activated, this, &PipedProcess::read);
    command.limit = ChildProcess::noLimit;
    command.keptOutput = 0;
    command.mergesErrors = channel == Channel::Terminal;
    command.inputFile = command.outputFile = theirs;
    run(std::move(command));
}

PipedProcess::PipedProcess(const QString &program, const QStringList &arguments, const QProcessEnvironment &environment)
    : PipedProcess({.program = program, .arguments = arguments, .environment = environment}, Channel::Pipe)
{
}

PipedProcess::~PipedProcess()
{
    m_output.reset();
    if (m_channel >= 0)
        ::close(m_channel);
}

QCoro::Task<> PipedProcess::run(ChildProcess::Command command)
{
    const Descriptor farEnd(command.inputFile);
    const std::stop_token life = m_life.token();
    const auto outcome = co_await ChildProcess::run(command, life);
    if (life.stop_requested())
        co_return;

    // What is left of the output, but not without end: a process that the program has left running may still write.
    for (int blocks = 0; blocks < 64 && read();)
        ++blocks;
    m_output->setEnabled(false);
    // Queued: this may run inside the constructor, before anybody has connected to `ended`.
    const QString why = outcome ? QString() : outcome.error().sentence;
    QMetaObject::invokeMethod(this, [this, why] { end(why); }, Qt::QueuedConnection);
}

bool PipedProcess::write(const QByteArray &bytes) const
{
    const auto size = size_t(bytes.size());
    if (m_kind == Channel::Terminal)
        return ::write(m_channel, bytes.constData(), size) == bytes.size();
    return ::send(m_channel, bytes.constData(), size, MSG_NOSIGNAL) == bytes.size();
}

bool PipedProcess::read()
{
    std::array<char, 65536> block;
    const auto count = ::read(m_channel, block.data(), block.size());
    if (count > 0)
        Q_EMIT received(QByteArray(block.data(), count));
    else if (count == 0 || (errno != EAGAIN && errno != EINTR))
        m_output->setEnabled(false);
    return count > 0;
}

void PipedProcess::end(const QString &startFailure)
{
    m_isRunning = false;
    Q_EMIT ended(startFailure);
}
