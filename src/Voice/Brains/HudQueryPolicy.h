#pragma once

#include <QString>

namespace HudQueryPolicy {

/// Whether the window beneath the companion is a web browser. `bundleId` may be empty.
bool isBrowserUnderlay(const QString &appName, const QString &bundleId, const QString &windowTitle);

} // namespace HudQueryPolicy
