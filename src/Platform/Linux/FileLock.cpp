#include "Platform/Storage/FileLock.h"

#include <QDeadlineTimer>
#include <QDir>

#include <cerrno>
#include <thread>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

FileLock::~FileLock()
{
    if (m_descriptor >= 0)
        close(m_descriptor);
}

bool FileLock::open()
{
    QDir().mkpath(QFileInfo(m_path).path());
    m_descriptor = ::open(QFile::encodeName(m_path).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (m_descriptor >= 0)
        ::fchmod(m_descriptor, 0600); // whoever can read a file can lock it
    return m_descriptor >= 0;
}

/// Lines like "1: FLOCK  ADVISORY  WRITE 4711 fe:01:6309 0 EOF". Its device may have another number than files tell.
bool FileLock::isHeldByStranger(const QByteArray &locks, quint64 inode, uint user,
                                const std::function<std::optional<uint>(int pid)> &userOf)
{
    bool isStrangers = false;
    for (const QByteArray &line : locks.split('\n')) {
        const QByteArrayList columns = line.simplified().split(' ');
        if (columns.value(1) != "FLOCK" || columns.value(5).split(':').value(2).toULongLong() != inode)
            continue;
        const auto holder = userOf(columns[4].toInt());
        if (holder == user)
            return false;
        isStrangers = isStrangers || holder.value_or(0) != 0; // the system's own user could do anything anyway
    }
    return isStrangers;
}

bool FileLock::replaceIfStrangersHoldIt()
{
    const auto userOf = [](int pid) {
        struct stat process{};
        return ::stat("/proc/" + QByteArray::number(pid), &process) == 0 ? std::optional<uint>(process.st_uid)
                                                                         : std::nullopt;
    };
    QFile locks(u"/proc/locks"_s);
    struct stat held{}, named{};
    const QByteArray name = QFile::encodeName(m_path);
    if (!locks.open(QIODevice::ReadOnly) || ::fstat(m_descriptor, &held) != 0 || ::stat(name.constData(), &named) != 0
        || held.st_ino != named.st_ino || !isHeldByStranger(locks.readAll(), held.st_ino, ::geteuid(), userOf)
        || ::unlink(name.constData()) != 0)
        return false;
    ::close(m_descriptor);
    return open();
}

FileLock::Outcome FileLock::take(std::chrono::milliseconds patience)
{
    if (m_descriptor < 0)
        open();
    const QDeadlineTimer end(patience);
    while (flock(m_descriptor, LOCK_EX | LOCK_NB) != 0) {
        if (errno != EWOULDBLOCK) // no file, or a file system without locks
            return Outcome::NotOpened;
        if (replaceIfStrangersHoldIt())
            continue;
        if (end.hasExpired())
            return Outcome::HeldElsewhere;
        std::this_thread::sleep_for(10ms);
    }
    return Outcome::Taken;
}

void FileLock::replaceContent(const QByteArray &content)
{
    QFile file;
    if (file.open(m_descriptor, QIODevice::WriteOnly) && file.resize(0) && file.seek(0))
        file.write(content);
}
