#pragma once

#include <QString>

#include <array>
#include <optional>
#include <string_view>

/// Which folders are projects, and where those are.
namespace ProjectFolders {

/// Where people keep projects, below their home folder.
inline constexpr std::array<std::string_view, 8> parents{"Desktop", "Documents", "Developer", "Projects",
                                                         "code",    "src",       "work",      "repos"};

/// Empty, the home folder or one above it: a folder that tells nothing about the work.
bool isGenericHomeCwd(const QString &cwd, const QString &home);
bool isAgentConfigCwd(const QString &cwd, const QString &home);
bool isAnonymousTemporaryWorkspace(const QString &cwd, const QString &home);
bool isSubagentWorktree(const QString &cwd);

std::optional<QString> nearestProjectRoot(const QString &cwd, const QString &home);

/// "lantern" isn't named by "lantern-web".
bool isNamedIn(QString text, QString name);

/// The folder of that name in the first of the `parents` that has one.
std::optional<QString> projectNamed(const QString &name, const QString &home);

/// `path` if it is still there, else a folder named `leafHint` (or like the path) in one of the usual places.
std::optional<QString> resolveExistingProjectPath(const QString &path, const QString &leafHint, const QString &home);

/// For a folder that an environment variable names.
QString expandHomeEnv(const QString &value, const QString &home);

} // namespace ProjectFolders
