#pragma once

#include <QString>

#include <optional>

// The rules for paths that a brain has chosen. The tools that obey them are in Desktop/Workspace.
namespace HostWorkspaceTools {

/// Trims, and knows "~", "~/" and "$HOME/".
QString expand(const QString &path);
/// The path that a tool acts on. The workspace is the base of a relative one, and no fence. A bare "Desktop" is the
/// user's, unless there is one.
QString resolve(const QString &path, const QString &workspace);
/// The folder that the file tools take for the workspace: the Desktop if there is none.
QString workspaceFolder(const QString &workspace);
bool pathIsInside(const QString &path, const QString &root);

/// Where the system would end up with this path: links are followed, also those to nothing, and what does not exist yet
/// is kept. It stops inside /proc, whose links lead each process elsewhere. A relative path stays as it is. Empty if
/// the end can't be told: links in a circle, or a way too long to ask about.
QString realPath(const QString &path);

/// Why no folder may be made there: in git's own, one such as "index.lock" breaks the repository. What the new folder is
/// called doesn't matter.
std::optional<QString> refusalOfNewFolder(const QString &path);

bool basenameIsSecret(const QString &name);
/// Why no tool may touch it, if the path or the end of its links names a secret or a place of the system.
std::optional<QString> deny(const QString &path);

} // namespace HostWorkspaceTools
