#include "Platform/Facilities/Windows.h"

#include <QWindow>

QList<DesktopWindow> Windows::onScreen() const
{
    QList<DesktopWindow> windows = all();
    windows.removeIf([](const DesktopWindow &window) { return !window.isOnScreen; });
    return windows;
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
