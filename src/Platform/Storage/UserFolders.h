#pragma once

#include <QString>

#include <optional>

/// The folders that every user has, under the names of this desktop's language. Nothing here looks at the disk.
struct UserFolders
{
    QString desktop;
    QString documents;
    QString downloads;

    /// Begins with the English names below the home folder. At start the program puts in those of the system.
    UserFolders();
    static UserFolders &shared();

    /// For "desktop", "documents" and "downloads" in any letter case.
    std::optional<QString> named(QStringView name) const;
};
