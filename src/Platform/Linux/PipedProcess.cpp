/*
 * Runs a program whose input and output are the same end of a socket pair, while this object holds
 * the other. Output arrives through a notifier and goes out as `received`; when the program is
 * over, the rest is read and `ended` follows from the event loop.
 */
#include "Platform/PipedProcess.h"

#include "Platform/Linux/Child.h"

#include <QSocketNotifier>

#include <array>
#include <cerrno>

#include <sys/socket.h>

PipedProcess::PipedProcess(const QString &program, const QStringList &arguments, const QProcessEnvironment &environment)
{
    // Unlike a pipe, a socket can be written to without a SIGPIPE when the program is gone.
    std::array<int, 2> ends{};
    if (::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends.data()) != 0) {
        // `errno` is copied right here, before another call can change it.
        QMetaObject::invokeMethod(this, [this, why = qt_error_string(errno)] { end(why); }, Qt::QueuedConnection);
        return;
    }
    m_channel = ends[0];
    m_output = std::make_unique<QSocketNotifier>(m_channel, QSocketNotifier::Read);
    connect(m_output.get(), &QSocketNotifier::activated, this, &PipedProcess::read);
    run({.program = program,
         .arguments = arguments,
         .environment = environment,
         .limit = ChildProcess::noLimit,
         .keptOutput = 0,
         .inputFile = ends[1],
         .outputFile = ends[1]});
}

PipedProcess::~PipedProcess()
{
    // The notifier has to go before its descriptor is closed, or it would watch a number that may
    // soon belong to another file.
    m_output.reset();
    if (m_channel >= 0)
        ::close(m_channel);
}

// Output may still lie in the socket when the program ends, so it is read before `ended` is sent,
// but at most 16 blocks of 64 KiB, which is 1 MiB.
QCoro::Task<> PipedProcess::run(ChildProcess::Command command)
{
    const Descriptor farEnd(command.inputFile);
    const std::stop_token life = m_life.token();
    const auto outcome = co_await ChildProcess::run(command, life);
    // After a stop no member is touched any more, and `ended` isn't sent.
    if (life.stop_requested())
        co_return;

    // One that the program has left running may write without end.
    for (int blocks = 0; blocks < 16 && read();)
        ++blocks;
    m_output->setEnabled(false);
    // Never inside the constructor, where nobody listens yet.
    const QString why = outcome ? QString() : outcome.error().sentence;
    QMetaObject::invokeMethod(this, [this, why] { end(why); }, Qt::QueuedConnection);
}

// Never waits. False also means that the socket was full and took only a part, so sending the same
// bytes again could double some.
bool PipedProcess::write(const QByteArray &bytes) const
{
    return ::send(m_channel, bytes.constData(), size_t(bytes.size()), MSG_NOSIGNAL | MSG_DONTWAIT) == bytes.size();
}

// Reads one block; the notifier fires again if more is there. At the end of the stream it would
// fire without pause, so it is turned off then and on real errors.
bool PipedProcess::read()
{
    std::array<char, 65536> block;
    const auto count = ::recv(m_channel, block.data(), block.size(), MSG_DONTWAIT);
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
