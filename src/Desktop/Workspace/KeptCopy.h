#pragma once

#include <QString>

#include <optional>

namespace KeptCopy {

/// Puts a copy beside a file that is about to be replaced, unless git has it as it is now: then the path is empty. None if it
/// failed. Waits for the disk and for git.
std::optional<QString> make(const QString &path, const QByteArray &newContent);

/// Into the trash, where it gets into no commit. A disk without one keeps it beside the file. Tells where it lies.
QString putAway(const QString &copy);

} // namespace KeptCopy
