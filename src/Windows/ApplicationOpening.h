#pragma once

#include "Desktop/MacActionResult.h"

/// The steps of opening an application. They look at the disk, and log nothing.
namespace MacAppLauncher {

/// Activates the application if it runs, and starts it otherwise.
MacActionResult launch(const QString &bundleIdentifier, const QString &label);
/// None if the application does not run, or has no window to bring to the front.
std::optional<MacActionResult> activateRunningBundle(const QString &bundleIdentifier, const QString &label);

/// None unless the request is the identifier of an installed application.
std::optional<MacActionResult> openByIdentifier(const QString &request);
MacActionResult openByName(const QString &request);

} // namespace MacAppLauncher
