#pragma once

#include <QStringList>

#include <optional>

/// The folders that every user has, under the names of this desktop's language.
struct UserFolders
{
    QString desktop;
    QString documents;
    QString downloads;
    QString pictures;
    QString music;
    QString videos;

    /// Begins with the English names below the home folder. At start the program puts in those of the system.
    UserFolders();
    static UserFolders &shared();

    /// For "desktop", "documents" and "downloads" in any letter case. "Music" may be a program.
    std::optional<QString> named(QStringView name) const;
    /// "Documents is /home/ann/Dokumente", for each that doesn't lie in its usual place.
    QStringList translations() const;
    /// The file that "~/Documents/a.txt", written in whole, means. Looks at the disk, as there may be a "~/Documents"
    /// beside "~/Dokumente".
    QString inOwnLanguage(const QString &path) const;
};
