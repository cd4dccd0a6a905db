#pragma once

#include "Platform/Facilities/Windows.h"

/// The windows that a test lists, the front one first.
class FakeWindows : public Windows
{
public:
    QList<DesktopWindow> windows;
    WindowId activeWindow = 0;
    QList<WindowId> raised; ///< without the keys

    QList<DesktopWindow> all() const override { return windows; }
    int ownerAt(QPoint) const override { return windows.isEmpty() ? 0 : windows.first().ownerPid; }
    WindowId active() const override { return activeWindow; }
    void activate(WindowId id) override { activeWindow = id; }
    void raise(WindowId id) override { raised << id; }
};
