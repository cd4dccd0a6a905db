#pragma once

#include <QString>

#include <array>
#include <optional>
#include <string_view>

/// Which folders are projects, and where those are.
namespace ProjectFolders {

/// Where people keep projects, below their home folder. Of several with one name, the first counts.
inline constexpr std::array parents =
    std::to_array<std::string_view>({"Desktop/PROJECTS", "Desktop/Projects", "Desktop/projects", "Projects", "projects",
                                     "Developer", "Documents", "Desktop", "code", "src", "work", "repos", "dev"});

/// Empty, the home folder or one above it: a folder that tells nothing about the work.
bool isGenericHomeCwd(const QString &cwd, const QString &home);
bool isAgentConfigCwd(const QString &cwd, const QString &home);
bool isAnonymousTemporaryWorkspace(const QString &cwd, const QString &home);
bool isSubagentWorktree(const QString &cwd);

std::optional<QString> nearestProjectRoot(const QString &cwd, const QString &home);

/// Whether the text has the name as a word of its own: "lantern-web" does not name "lantern".
bool isNamedIn(QString text, QString name);

/// The folder of that name in the first of the `parents` that has one.
std::optional<QString> projectNamed(const QString &name, const QString &home);

/// `path` if it is still there, else a folder named `leafHint` (or like the path) in one of the usual places.
std::optional<QString> resolveExistingProjectPath(const QString &path, const QString &leafHint, const QString &home);

/// The folder that an environment variable names, with the home folder in place of "~".
QString expandHomeEnv(const QString &value, const QString &home);

} // namespace ProjectFolders
