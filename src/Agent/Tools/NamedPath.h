#pragma once

#include <QString>

#include <optional>

/// Where a file or folder lies that a brain names as the user does: "harbour/ideas.md", "Map server", "~/Documents".
/// Looks at the disk.
namespace NamedPath {

/// A path lies in the project at work, unless it begins with the name of another project, or says that it lies elsewhere:
/// "Documents/a.md". A bare name may be that of a folder anywhere. Where no project is at work, it lies where the longest
/// part of it does. `newIn` gets what has no part anywhere; without it, that is the folder at work.
QString find(const QString &path, const QString &folder, const QString &newIn = {});
/// What has that name outside the project at work, if nothing has it where `find` looks.
std::optional<QString> elsewhere(const QString &path, const QString &folder);
/// In this folder, whatever others have. "lantern/a.md" may begin with its own name.
QString within(const QString &folder, const QString &path);

} // namespace NamedPath
