#pragma once

#include <QDateTime>
#include <QStringList>

#include <optional>

/// What changes when a file is written or replaced. Links are followed.
struct FileStamp
{
    qint64 modifiedNanoseconds = 0; ///< since 1970
    qint64 size = 0;
    quint64 inode = 0;
    bool isFolder = false;

    static std::optional<FileStamp> of(const QString &path);
    QDateTime mtime() const;
    /// False if the file has just changed: the times of files are coarse, so it may change again and keep its stamp.
    bool hasSettled(const QDateTime &now) const { return mtime().msecsTo(now) > 2000; }

    bool operator==(const FileStamp &) const = default;
};

/// An entry of a folder, with its stamp.
struct StampedFile
{
    QString path;
    FileStamp stamp;

    static std::optional<StampedFile> at(const QString &path);
    /// The entries whose names end in `suffix`, hidden ones too, unsorted; none if the folder can't be listed.
    /// Several times quicker than `QDir`.
    static QList<StampedFile> list(const QString &folder, QLatin1StringView suffix = {});
    /// The paths of all entries, which is quicker still.
    static QStringList pathsIn(const QString &folder);

    QString name() const { return path.sliced(path.lastIndexOf(u'/') + 1); }
};
