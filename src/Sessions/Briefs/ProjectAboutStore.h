#pragma once

#include "Sessions/Discovery/BoundedCache.h"

#include <QString>

#include <optional>

/// What a project is, in one line from its README or manifest. Safe from any thread.
class ProjectAboutStore
{
public:
    static ProjectAboutStore &shared();
    ProjectAboutStore();

    /// Looks at the disk: not for the main thread.
    std::optional<QString> about(const QString &projectName, const QString &spokenName, const QString &cwd);
    /// What `about` last answered for that folder, from memory.
    std::optional<QString> lastKnown(const QString &projectName, const QString &spokenName, const QString &cwd) const;

    static std::optional<QString> extractReadmeBlurb(const QString &readme);

private:
    struct Entry
    {
        std::optional<qint64> mtime;
        QString text; ///< empty if nothing could be learned
    };

    const QString m_home;
    BoundedCache<Entry> m_cache; ///< by root
    BoundedCache<QString> m_roots; ///< by working folder
};
