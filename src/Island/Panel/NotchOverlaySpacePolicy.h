#pragma once

#include "Platform/Facilities/Screens.h"
#include "Platform/Facilities/Windows.h"

namespace NotchOverlaySpacePolicy {

/// Whether an ordinary window of any other program fills a screen.
bool probeFrontmostFullscreen(const Windows &windows, const Screens &screens, qint64 ownPid);

} // namespace NotchOverlaySpacePolicy
