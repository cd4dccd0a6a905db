/*
 * Opens the terminal device that a process sits at and works with it from the process's side,
 * without reading its input. It reports the modes, times and width that the kernel keeps, writes
 * bytes straight to the display, and learns through inotify whether input was read. For the last,
 * `watch` comes first, then `forgetReads` sets the start and `wasRead` asks. Without an open
 * device the queries answer with no terminal, false, 0 or an invalid time.
 */
#include "Platform/Linux/Terminals/TerminalDevice.h"

#include <QScopeGuard>

#include <csignal>

#include <fcntl.h>
#include <poll.h>
#include <sys/inotify.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <termios.h>

using namespace Qt::StringLiterals;

static Descriptor openDevice(const TerminalSeat &seat)
{
    // The process's own files come first: in a container the same number names another terminal.
    const QString itsFiles = u"/proc/%1/fd/"_s.arg(seat.process.pid);
    for (const QString &place : QStringList{itsFiles + u'0', itsFiles + u'1', seat.devicePath()}) {
        const QByteArray path = place.toUtf8();
        // The device number decides, since a process may have its input or output redirected
        // elsewhere. `O_NOCTTY` keeps the device from becoming Brillhaven's own controlling
        // terminal.
        if (struct stat found{}; ::stat(path.constData(), &found) == 0 && found.st_rdev == seat.device)
            return Descriptor(::open(path.constData(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC));
    }
    return {};
}

/// If Brillhaven was started in the background of the same terminal, writing there would suspend it.
[[nodiscard]] static auto withoutBeingSuspended()
{
    sigset_t blocked, before;
    ::sigemptyset(&blocked);
    ::sigaddset(&blocked, SIGTTOU);
    ::pthread_sigmask(SIG_BLOCK, &blocked, &before);
    // Restores the earlier mask instead of unblocking, as the signal may have been blocked before.
    return qScopeGuard([before] { ::pthread_sigmask(SIG_SETMASK, &before, nullptr); });
}

TerminalDevice::TerminalDevice(TerminalSeat seat) : m_seat(std::move(seat)), m_file(openDevice(m_seat)) {}

Listening TerminalDevice::listening() const
{
    if (const Listening standing = m_seat.standing(); standing != Listening::Yes)
        return standing;
    termios modes{};
    if (::tcgetattr(m_file, &modes) != 0)
        return Listening::NoTerminal;
    // A process that takes input line by line is not ready for single keys.
    return modes.c_lflag & ICANON ? Listening::NotReady : Listening::Yes;
}

bool TerminalDevice::hidesTyping() const
{
    termios modes{};
    return ::tcgetattr(m_file, &modes) == 0 && !(modes.c_lflag & ECHO) && modes.c_lflag & ICANON;
}

QDateTime TerminalDevice::unreadSince() const
{
    // The kernel hides the rhythm of the keys: it notes the time only in steps of eight seconds.
    struct stat times{};
    // Gives the end of the step, the latest that the read can have been: 1003 becomes 1007, then
    // 1008.
    return ::fstat(m_file, &times) == 0 ? QDateTime::fromSecsSinceEpoch((times.st_atime | 7) + 1) : QDateTime();
}

QDateTime TerminalDevice::drawnAt() const
{
    struct stat times{};
    return ::fstat(m_file, &times) == 0 ? QDateTime::fromSecsSinceEpoch(times.st_mtime) : QDateTime();
}

int TerminalDevice::columns() const
{
    winsize size{};
    return ::ioctl(m_file, TIOCGWINSZ, &size) == 0 ? size.ws_col : 0;
}

void TerminalDevice::show(const QByteArray &bytes) const
{
    const auto guard = withoutBeingSuspended();
    struct stat before{};
    if (::fstat(m_file, &before) != 0)
        return;
    // While the process itself writes, this write fails instead of waiting.
    for (qsizetype done = 0, tries = 0; m_file >= 0 && done < bytes.size() && tries < 20; ++tries) {
        // A failed write returns -1 and counts as 0. After 20 tries, with some 40 ms of pauses,
        // the rest is dropped.
        done += std::max<ssize_t>(::write(m_file, bytes.constData() + done, size_t(bytes.size() - done)), 0);
        if (done < bytes.size())
            ::poll(nullptr, 0, 2);
    }
    // The access time is omitted, so that a read in the meantime keeps its mark.
    const timespec kept[] = {{.tv_sec = 0, .tv_nsec = UTIME_OMIT}, before.st_mtim};
    ::futimens(m_file, kept); // for `drawnAt`: the process has drawn nothing
}

bool TerminalDevice::watch()
{
    m_reads = Descriptor(::inotify_init1(IN_NONBLOCK | IN_CLOEXEC));
    // Leads to the file that is already open, even if its own path exists only inside a container.
    const QByteArray path = "/proc/self/fd/" + QByteArray::number(int(m_file));
    return ::inotify_add_watch(m_reads, path.constData(), IN_ACCESS) >= 0;
}

void TerminalDevice::forgetReads()
{
    // Empties the queue first, or an earlier read would be reported later as a new one.
    wasRead();
    m_wasRead = false;
}

bool TerminalDevice::wasRead()
{
    // Events of a watched file carry no name, unlike those of a directory, so each fits the
    // struct. The descriptor does not block, so the loop ends with the queue.
    for (inotify_event event{}; ::read(m_reads, &event, sizeof event) > 0;)
        m_wasRead = true;
    return m_wasRead;
}

bool TerminalDevice::hasUnreadInput() const
{
    int bytes = 0;
    return ::ioctl(m_file, FIONREAD, &bytes) == 0 && bytes > 0;
}

void TerminalDevice::dropUnreadInput() const
{
    // Flushing from the background raises the same signal as writing.
    const auto guard = withoutBeingSuspended();
    ::tcflush(m_file, TCIFLUSH);
}
