#pragma once

#include <QString>

/// The desktop's list of files that programs have opened.
namespace RecentFiles {

/// The path of the file with this name that was opened last; empty if there is none any more.
QString latestNamed(const QString &name, const QString &home);

} // namespace RecentFiles
