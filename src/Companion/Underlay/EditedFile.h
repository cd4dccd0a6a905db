#pragma once

#include <QString>

struct DesktopWindow;

namespace EditedFile {

/// The path of the file that an editor's window names in its title; empty if it names none, or the path is not known.
/// Looks at the disk.
QString of(const DesktopWindow &window, const QString &title);

} // namespace EditedFile
