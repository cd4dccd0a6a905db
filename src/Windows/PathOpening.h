#pragma once

#include "Desktop/MacActionResult.h"

/// The steps of opening a path or an address. They look at the disk, and log nothing.
namespace MacAppLauncher {

bool looksLikeURL(const QString &text);
bool looksLikeFilesystemPath(const QString &text);
std::optional<QString> normalizeURLString(const QString &text);
/// Also takes the words "desktop", "documents", "downloads" and "home"; an empty text is the Desktop folder.
QString expandUserPath(const QString &text);

/// None if the target can only be the name of an application.
std::optional<MacActionResult> openTarget(const QString &target);
MacActionResult revealPath(const QString &text);

} // namespace MacAppLauncher
