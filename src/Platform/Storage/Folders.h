#pragma once

#include <QString>

/// Places on disk that belong to the user. Whoever writes into one creates it.
struct Folders
{
    QString home;
    QString settings; ///< files of preferences, of this program alone
    QString data; ///< shared by all programs: append "Brillhaven"; empty if the system names none
    QString logs; ///< of this program alone
    QString temporary; ///< of this program alone, and readable by this user only

    /// Small files that people and other programs look for: lock, keys, audit log.
    QString dotFolder() const { return home + QStringLiteral("/.brillhaven"); }
};
