#pragma once

#include "Desktop/MacActionResult.h"

#include <QStringList>

/// What lies on the Desktop or in a folder and which windows are open, as lines for the brain.
/// Everything asks the disk or the desktop: not for the main thread.
namespace DesktopVisibility {

enum class Hidden { LeftOut, Included };

QString overview(Hidden hidden = Hidden::LeftOut);
/// Of a whole path; an empty one gives the overview.
MacActionResult listPath(const QString &path, Hidden hidden = Hidden::LeftOut);
/// With those above it.
MacActionResult createFolder(const QString &path);

QString listOpenWindows();
QStringList openWindowsReport(int maxApps, int maxWindowsPerApp);

} // namespace DesktopVisibility
