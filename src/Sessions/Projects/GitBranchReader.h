#pragma once

#include <QString>

#include <optional>

namespace GitBranchReader {

struct Head
{
    QString branch; ///< the first 7 digits of the commit if the head is detached
    bool isWorktree = false;

    bool operator==(const Head &) const = default;
};

/// The head of the repository that holds `cwd`, read from its files: no program is run.
std::optional<Head> read(const QString &cwd, const QString &home);

/// The folder of the repository that has lent this work tree; empty for any other folder.
QString repositoryOfWorktree(const QString &folder, const QString &home);

} // namespace GitBranchReader
