#pragma once

#include <QString>

/// Places on disk that belong to the user. They may not exist yet: create one before writing there.
struct Folders
{
    QString home;
    QString settings; ///< Brillhaven's preferences
    QString data; ///< shared by all programs: append "Brillhaven"; empty if the system names none
    QString logs; ///< Brillhaven's own
    QString temporary; ///< Brillhaven's own, and readable by this user only

    /// Small files that people and other programs look for: lock, keys, audit log.
    QString dotFolder() const { return home + QStringLiteral("/.brillhaven"); }
};
