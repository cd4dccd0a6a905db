/*
 * Narrows the list from `all()` to the windows on screen, and these to the front one of a given
 * screen; keyboard focus is left to Qt.
 */
#include "Platform/Facilities/Windows.h"

#include <QCoreApplication>
#include <QWindow>

#include <algorithm>

QList<DesktopWindow> Windows::onScreen() const
{
    QList<DesktopWindow> windows = all();
    windows.removeIf([](const DesktopWindow &window) { return !window.isOnScreen; });
    return windows;
}

std::optional<DesktopWindow> Windows::fullScreenAt(const QRectF &screen) const
{
    const QList<DesktopWindow> shown = onScreen();
    // The centre decides which screen a window belongs to: one at x = 1900 that is 800 wide has it
    // at 2300, so a screen ending at 1920 doesn't count it.
    const auto front = std::ranges::find_if(shown, [&screen](const DesktopWindow &window) {
        return window.layer == 0 && window.ownerPid != QCoreApplication::applicationPid()
            && screen.contains(QRectF(window.position, window.size).center());
    });
    // A full-screen window behind the front one gives none.
    return front != shown.end() && front->isFullScreen ? std::optional(*front) : std::nullopt;
}

bool Windows::hasKeys(const QWindow &window) const
{
    return window.isActive();
}

void Windows::giveKeysTo(QWindow &overlay)
{
    overlay.requestActivate();
}

#include "moc_Windows.cpp"
