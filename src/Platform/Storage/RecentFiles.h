#pragma once

#include <QString>

/// The desktop's list of files that programs have opened.
namespace RecentFiles {

/// The path of the one with this name that was opened last, if it is still there.
QString latestNamed(const QString &name, const QString &home);

} // namespace RecentFiles
