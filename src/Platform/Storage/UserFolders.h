#pragma once

#include <QString>

#include <optional>

/// The folders that every user has, under the names of this desktop's language. Nothing here looks at the disk.
struct UserFolders
{
    QString desktop;
    QString documents;
    QString downloads;

    /// With their English names below the home folder, until the system has named others.
    UserFolders();
    static UserFolders &shared();

    /// For "desktop", "documents" and "downloads" in any letter case.
    std::optional<QString> named(QStringView name) const;
};
