#pragma once

#include <QString>

#include <optional>

namespace KeptCopy {

/// Puts a copy beside a file that is about to be replaced, unless git has it as it is now: then the path is empty. None
/// if it failed. Waits for the disk and for git.
std::optional<QString> make(const QString &path, const QByteArray &newContent);

/// Moves the copy into the trash, where it gets into no commit. On a disk without a trash it stays beside the file.
/// Returns where it lies.
QString putAway(const QString &copy);

} // namespace KeptCopy
