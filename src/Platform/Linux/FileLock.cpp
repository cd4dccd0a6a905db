/*
 * Holds a lock on a file through flock and lets the holder write into that file. The lock hangs on
 * the open descriptor, so closing it in the destructor gives the lock back.
 */
#include "Platform/Storage/FileLock.h"

#include <QDeadlineTimer>
#include <QDir>

#include <cerrno>
#include <thread>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace std::chrono_literals;

FileLock::~FileLock()
{
    if (m_descriptor >= 0)
        close(m_descriptor);
}

void FileLock::open()
{
    QDir().mkpath(QFileInfo(m_path).path());
    // Without O_CLOEXEC a started program would inherit the descriptor and could keep the lock
    // alive.
    m_descriptor = ::open(QFile::encodeName(m_path).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (m_descriptor >= 0)
        ::fchmod(m_descriptor, 0600); // another user who could read the file could lock it too
}

FileLock::Outcome FileLock::take(std::chrono::milliseconds patience)
{
    if (m_descriptor < 0)
        open();
    // The time is checked only after a failed try, so a patience of zero still tries once.
    const QDeadlineTimer end(patience);
    while (flock(m_descriptor, LOCK_EX | LOCK_NB) != 0) {
        if (errno != EWOULDBLOCK) // no file, or a file system without locks
            return Outcome::NotOpened;
        if (end.hasExpired())
            return Outcome::HeldElsewhere;
        std::this_thread::sleep_for(10ms);
    }
    return Outcome::Taken;
}

void FileLock::replaceContent(const QByteArray &content)
{
    // QFile doesn't own a descriptor that it is given, so its end leaves the lock in place.
    QFile file;
    if (file.open(m_descriptor, QIODevice::WriteOnly) && file.resize(0) && file.seek(0))
        file.write(content);
}
