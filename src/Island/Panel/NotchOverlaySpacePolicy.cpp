/*
 * Detects a fullscreen program by comparing the sizes of the windows on screen with those of the
 * screens.
 */
#include "Island/Panel/NotchOverlaySpacePolicy.h"

#include <algorithm>
#include <cmath>

static bool fillsAScreen(QSizeF size, const QList<Screen> &screens)
{
    constexpr double tolerance = 4;
    return std::ranges::any_of(screens, [size](const Screen &screen) {
        // Position isn't compared, and each side may differ by up to 4: a 1920 by 1077 window
        // fills a 1920 by 1080 screen.
        return std::abs(size.width() - screen.frame.width) <= tolerance
            && std::abs(size.height() - screen.frame.height) <= tolerance;
    });
}

bool NotchOverlaySpacePolicy::probeFrontmostFullscreen(const Windows &windows, const Screens &screens, qint64 ownPid)
{
    return std::ranges::any_of(windows.onScreen(), [ownPid, all = screens.all()](const DesktopWindow &window) {
        // Windows with owner 0, those of this program and those on other layers don't count.
        return window.ownerPid != 0 && window.ownerPid != ownPid && window.layer == 0 && fillsAScreen(window.size, all);
    });
}
