#include "Platform/Storage/TraceFile.h"

#include "Platform/Linux/Children/Child.h"
#include "Platform/PrintableLine.h"

#include <QFile>

#include <cstdio>

#include <fcntl.h>
#include <sys/stat.h>

/// False if another user has put a link, a pipe or a file of their own in its place.
static bool isThisUsersFile(const struct stat &found)
{
    return S_ISREG(found.st_mode) && found.st_uid == ::getuid() && found.st_nlink == 1;
}

static void setAsideIfFull(const QByteArray &path)
{
    struct stat found{};
    if (::lstat(path.constData(), &found) != 0 || !isThisUsersFile(found) || found.st_size < TraceFile::fullSize)
        return;
    ::chmod(path.constData(), 0600); // a former version left it open to others
    if (std::rename(path.constData(), QByteArray(path + ".1").constData()) != 0)
        ::unlink(path.constData());
}

static void appendTo(const QByteArray &path, QByteArray bytes)
{
    const Descriptor file(
        ::open(path.constData(), O_RDWR | O_CREAT | O_APPEND | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, 0600));
    struct stat found{};
    if (::fstat(file, &found) != 0 || !isThisUsersFile(found) || ::fchmod(file, 0600) != 0)
        return;
    // If the program was killed while it wrote, or the disk was full, the last line has no end and would spoil the next
    // one.
    if (char last = 0; found.st_size > 0 && ::pread(file, &last, 1, found.st_size - 1) == 1 && last != '\n')
        bytes.prepend('\n');
    std::ignore = ::write(file, bytes.constData(), size_t(bytes.size()));
}

TraceFile::TraceFile(QString path) : m_path(std::move(path))
{
    m_thread.setMaxThreadCount(1);
}

void TraceFile::append(const QString &line)
{
    m_thread.start([path = QFile::encodeName(m_path), bytes = QByteArray(printableLine(line).toUtf8() + '\n')] {
        setAsideIfFull(path);
        appendTo(path, bytes);
    });
}
