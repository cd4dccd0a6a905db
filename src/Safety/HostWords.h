#pragma once

#include <QStringList>

#include <optional>

/// The words of a command as a shell would hand them to its program.
namespace HostWords {

/// A leading "~" becomes the home folder.
QStringList withHome(const QStringList &words);

/// "*.txt" becomes the files that it fits, but for secret ones; if it fits none, it stays. None if they are too many.
/// Without a folder only whole paths are looked up. Reads folders.
std::optional<QStringList> withFiles(const QStringList &words, const QString &folder);

} // namespace HostWords
