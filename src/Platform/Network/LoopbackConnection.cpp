/*
 * Serves one caller over a raw socket with calls that never block, driven by two notifiers and one
 * timer. Bytes go out through `received` until `holdForAnswer` or `answerAndClose` moves the stage
 * on. `write` then sends the answer, and `read` drops whatever still arrives until the caller
 * closes. Errors, the caller's leaving and the deadline all lead to `end`.
 */
#include "Platform/Network/LoopbackConnection.h"

#include <array>
#include <cerrno>

#include <sys/socket.h>
#include <unistd.h>

constexpr int millisecondsToTakeAnswer = 10'000;
constexpr int millisecondsToLeave = 2'000;

static bool shouldTryAgain()
{
    return errno == EAGAIN || errno == EINTR;
}

LoopbackConnection::LoopbackConnection(int socket, std::chrono::milliseconds timeToAsk, QObject *parent)
    : QObject(parent), m_socket(socket), m_readable(socket, QSocketNotifier::Read), m_writable(QSocketNotifier::Write)
{
    // This leaves the notifier off, so it first calls `write` when an answer has gone out only in
    // part.
    m_writable.setSocket(socket);
    connect(&m_readable, &QSocketNotifier::activated, this, &LoopbackConnection::read);
    connect(&m_writable, &QSocketNotifier::activated, this, &LoopbackConnection::write);
    m_deadline.start(int(timeToAsk.count()), this);
}

LoopbackConnection::~LoopbackConnection()
{
    // Must come before the close: the system may give the same number to another file, which the
    // notifiers would then watch.
    m_readable.setEnabled(false);
    m_writable.setEnabled(false);
    ::close(m_socket);
}

void LoopbackConnection::read()
{
    std::array<char, 65'536> bytes;
    const ssize_t size = ::recv(m_socket, bytes.data(), bytes.size(), MSG_DONTWAIT);
    if (size < 0 && shouldTryAgain())
        return;
    if (size < 0 && m_stage == Stage::Asking)
        Q_EMIT failed(qt_error_string(errno));
    if (size <= 0)
        end();
    else if (m_stage == Stage::Asking)
        Q_EMIT received(QByteArray(bytes.data(), size));
}

void LoopbackConnection::holdForAnswer()
{
    m_stage = Stage::Held;
    // A caller that leaves from now on is noticed only when the answer is sent.
    m_readable.setEnabled(false);
    m_deadline.stop();
}

void LoopbackConnection::answerAndClose(const QByteArray &answer)
{
    m_stage = Stage::Answered;
    m_deadline.start(millisecondsToTakeAnswer, this);
    m_unsent = answer;
    write();
}

void LoopbackConnection::write()
{
    const ssize_t sent = ::send(m_socket, m_unsent.constData(), m_unsent.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (sent < 0 && !shouldTryAgain())
        return end();
    // If 60 of 100 bytes were taken, 40 stay and `m_writable` asks for them later. A full buffer
    // gives -1, which removes nothing.
    m_unsent.remove(0, std::max<ssize_t>(sent, 0));
    const bool isSent = m_unsent.isEmpty();
    m_writable.setEnabled(!isSent);
    m_readable.setEnabled(isSent);
    if (isSent) {
        // Closing on a caller who is still sending resets the connection, and may cost it the answer.
        ::shutdown(m_socket, SHUT_WR);
        m_deadline.start(millisecondsToLeave, this);
    }
}

void LoopbackConnection::timerEvent(QTimerEvent *)
{
    end();
}

void LoopbackConnection::end()
{
    m_readable.setEnabled(false);
    m_writable.setEnabled(false);
    deleteLater();
}

#include "moc_LoopbackConnection.cpp"
