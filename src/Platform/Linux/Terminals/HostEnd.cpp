#include "Platform/Linux/Terminals/HostEnd.h"

#include "Platform/Storage/Files.h"

#include <QDeadlineTimer>
#include <QDir>

#include <cerrno>

#include <poll.h>
#include <sys/ioctl.h>
#include <sys/syscall.h>
#include <sys/sysmacros.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr qsizetype pieceSize = 4095; // what a terminal's device holds
constexpr auto patience = 1500ms;

TerminalRoad::Handover HostEnd::paste(const QByteArray &text, const IsReady &isReady)
{
    return put("\x1b[200~" + QByteArray(text).replace('\n', '\r') + "\x1b[201~", isReady); // as terminals mark a paste
}

TerminalRoad::Handover HostEnd::press(TerminalKey key, const IsReady &isReady)
{
    return put(bytesOf(key), isReady);
}

Descriptor HostEnd::borrow() const
{
    const Descriptor host(int(::syscall(SYS_pidfd_open, m_seat.hostPid, 0)));
    const QDir files(u"/proc/%1/fdinfo"_s.arg(m_seat.hostPid));
    const QByteArray wanted = "\ntty-index:\t" + QByteArray::number(minor(m_seat.device)) + '\n';
    for (const QString &number : files.entryList(QDir::Files, QDir::Unsorted)) {
        if (!Files::read(files.filePath(number)).value_or(QByteArray()).contains(wanted))
            continue;
        Descriptor end(int(::syscall(SYS_pidfd_getfd, int(host), number.toInt(), 0)));
        // Meanwhile the tab may have been closed, and its number given to another.
        if (pid_t session = 0; ::ioctl(end, TIOCGSID, &session) == 0 && session == m_seat.leader)
            return end;
    }
    return {};
}

TerminalRoad::Handover HostEnd::put(const QByteArray &bytes, const IsReady &isReady) const
{
    const Descriptor end = borrow(); // leave its flags alone: the terminal program has the same
    if (end < 0)
        return {};
    qsizetype done = 0;
    for (QDeadlineTimer stall(patience); done < bytes.size() && !stall.hasExpired();) {
        pollfd room{.fd = end, .events = POLLOUT};
        if (::poll(&room, 1, 20) <= 0)
            continue;
        if (!isReady())
            break;
        const ssize_t written =
            ::write(end, bytes.constData() + done, size_t(std::min(pieceSize, bytes.size() - done)));
        if (written < 0 && errno != EAGAIN && errno != EINTR)
            break;
        if (written > 0) {
            done += written;
            stall.setRemainingTime(patience);
        }
    }
    return {done == bytes.size() ? Handover::All : done == 0 ? Handover::Nothing : Handover::Unknown};
}
