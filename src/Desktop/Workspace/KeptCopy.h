#pragma once

#include <QString>

#include <optional>

namespace KeptCopy {

/// Puts a copy beside a file that is about to be replaced, unless git has it as it is now. Gives the copy's path, empty if
/// none was needed; none if it failed. Waits for the disk and for git.
std::optional<QString> make(const QString &path, const QByteArray &newContent);

} // namespace KeptCopy
