#pragma once

#include <QString>

/// Where a file or folder lies that a brain names as the user does: "harbour/ideas.md", "Map server", "~/Documents".
/// Looks at the disk.
namespace NamedPath {

/// In the project, the folder at work or the home folder, whichever has it, or else the longest part of its path.
/// `newIn` gets what has no part anywhere; without it, that is the folder at work.
QString find(const QString &path, const QString &folder, const QString &newIn = {});
/// In this folder, whatever others have. "lantern/a.md" may begin with its own name.
QString within(const QString &folder, const QString &path);

} // namespace NamedPath
