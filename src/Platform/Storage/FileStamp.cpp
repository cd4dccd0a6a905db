/*
 * Asks the system directly for the stamps of files and the entries of folders, without a
 * `QFileInfo` for each. The public functions wrap their work in a lambda and pass it to
 * `RemoteFolders::look`; if that yields nothing, they answer as for a missing file or an empty
 * folder. `stampAt` does the asking for single paths and for listed entries alike.
 */
#include "Platform/Storage/FileStamp.h"

#include "Platform/Storage/RemoteFolders.h"

#include <QFile>

#include <memory>
#include <string_view>

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

static std::optional<FileStamp> stampAt(int folder, const char *name)
{
    struct stat facts{};
    // The flags are 0, so a link is followed, and one that leads nowhere has no stamp.
    if (fstatat(folder, name, &facts, 0) != 0)
        return {};
    // A time before 1970 counts as 0. The upper limit makes 9'000'000'000 * 1'000'000'000 = 9e18,
    // just below the 9.22e18 that a qint64 can hold, with room for the nanoseconds.
    const qint64 seconds = std::clamp<qint64>(facts.st_mtim.tv_sec, 0, 9'000'000'000); // what 64 bits can hold
    return FileStamp{.modifiedNanoseconds = seconds * 1'000'000'000 + facts.st_mtim.tv_nsec,
                     .size = facts.st_size,
                     .inode = facts.st_ino,
                     .isFolder = S_ISDIR(facts.st_mode)};
}

std::optional<FileStamp> FileStamp::of(const QString &path)
{
    const auto ask = [name = QFile::encodeName(path)] { return stampAt(AT_FDCWD, name.constData()); };
    return RemoteFolders::look(path, ask).value_or(std::nullopt);
}

QDateTime FileStamp::mtime() const
{
    return QDateTime::fromMSecsSinceEpoch(modifiedNanoseconds / 1'000'000, Qt::UTC);
}

std::optional<StampedFile> StampedFile::at(const QString &path)
{
    const auto stamp = FileStamp::of(path);
    return stamp ? std::optional(StampedFile{path, *stamp}) : std::nullopt;
}

/// `visit` gets the descriptor of the folder and the name of an entry.
template<typename Visit>
static void forEachEntry(const QString &folder, std::string_view suffix, Visit visit)
{
    // A null pointer is never passed to `closedir`, so a folder that can't be opened needs no
    // cleaning up.
    const std::unique_ptr<DIR, int (*)(DIR *)> listing(opendir(QFile::encodeName(folder).constData()), closedir);
    if (!listing)
        return;
    while (const dirent *entry = readdir(listing.get())) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != ".." && name.ends_with(suffix))
            visit(dirfd(listing.get()), entry->d_name);
    }
}

QList<StampedFile> StampedFile::list(const QString &folder, QLatin1StringView suffix)
{
    const auto read = [=] {
        const QString prefix = folder + u'/';
        QList<StampedFile> files;
        // Names are looked up relative to the open folder, so its path need not be resolved again
        // for each. An entry that vanishes between listing and asking is left out.
        forEachEntry(folder, {suffix.data(), size_t(suffix.size())}, [&](int descriptor, const char *name) {
            if (const auto stamp = stampAt(descriptor, name))
                files << StampedFile{prefix + QFile::decodeName(name), *stamp};
        });
        return files;
    };
    return RemoteFolders::look(folder, read).value_or(QList<StampedFile>());
}

QStringList StampedFile::pathsIn(const QString &folder)
{
    const auto read = [folder] {
        const QString prefix = folder + u'/';
        QStringList paths;
        // The empty suffix fits every name. As no entry is asked for its stamp, links that lead
        // nowhere are listed here, though not by `list`.
        forEachEntry(folder, {}, [&](int, const char *name) { paths << prefix + QFile::decodeName(name); });
        return paths;
    };
    return RemoteFolders::look(folder, read).value_or(QStringList());
}
