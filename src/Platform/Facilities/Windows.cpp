#include "Platform/Facilities/Windows.h"

QList<DesktopWindow> Windows::onScreen() const
{
    QList<DesktopWindow> windows = all();
    windows.removeIf([](const DesktopWindow &window) { return !window.isOnScreen; });
    return windows;
}

#include "moc_Windows.cpp"
