#pragma once

#include "Desktop/MacActionResult.h"

#include <QStringList>

/// What lies on the Desktop or in a folder and which windows are open, as lines for the brain.
/// Everything asks the disk or the desktop: not for the main thread.
namespace DesktopVisibility {

enum class Hidden { LeftOut, Included };

QString overview(Hidden hidden = Hidden::LeftOut);
/// A blank path gives the overview, and a bare "~" is the Desktop.
MacActionResult listPath(const QString &path, Hidden hidden = Hidden::LeftOut);
/// On the Desktop, unless the name is a whole path or there is a parent.
MacActionResult createFolder(const QString &name, const QString &parent = {});

QString listOpenWindows();
QStringList openWindowsReport(int maxApps, int maxWindowsPerApp);

} // namespace DesktopVisibility
