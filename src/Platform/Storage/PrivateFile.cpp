/*
 * Strips the group and other permission bits from a regular file, so mode 0644 becomes 0600;
 * links, folders and missing files give false.
 */
#include "Platform/Storage/PrivateFile.h"

#include <QFile>

#include <sys/stat.h>

bool PrivateFile::closeToOthers(const QString &path)
{
    const QByteArray name = QFile::encodeName(path);
    struct stat found{};
    constexpr mode_t others = S_IRWXG | S_IRWXO;
    if (::lstat(name.constData(), &found) != 0 || !S_ISREG(found.st_mode) || (found.st_mode & others) == 0)
        return false;
    ::chmod(name.constData(), found.st_mode & 07777 & ~others);
    return true;
}
