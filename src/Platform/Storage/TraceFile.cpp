#include "Platform/Storage/TraceFile.h"

#include "Platform/Linux/Children/Child.h"

#include <QFile>

#include <fcntl.h>
#include <sys/stat.h>

void TraceFile::append(const QString &line)
{
    m_thread.start([path = QFile::encodeName(m_path), bytes = QByteArray(line.toUtf8() + '\n')] {
        // Somebody else may have put a link, a pipe or a file of their own in its place.
        const Descriptor file(
            ::open(path.constData(), O_WRONLY | O_CREAT | O_APPEND | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, 0600));
        struct stat found{};
        if (::fstat(file, &found) == 0 && S_ISREG(found.st_mode) && found.st_uid == ::getuid() && found.st_nlink == 1
            && ::fchmod(file, 0600) == 0)
            std::ignore = ::write(file, bytes.constData(), size_t(bytes.size()));
    });
}
