#pragma once

#include "Platform/Facilities/Windows.h"

/// The windows that a test lists, the front one first.
class FakeWindows : public Windows
{
public:
    QList<DesktopWindow> windows;
    WindowId activeWindow = 0;
    std::weak_ptr<void> kept; ///< the keys, in their place
    std::weak_ptr<void> next; ///< the window to which the user turns
    KeysStay keptHow = KeysStay::Always;
    bool activatedMayTakeThem = false;

    QList<DesktopWindow> all() const override { return windows; }
    int ownerAt(QPoint) const override { return windows.isEmpty() ? 0 : windows.first().ownerPid; }
    WindowId active() const override { return activeWindow; }
    void activate(WindowId id) override { activeWindow = id; }
    std::shared_ptr<void> turnToNext() override
    {
        const auto turning = std::make_shared<int>();
        next = turning;
        return turning;
    }
    std::shared_ptr<void> keepKeys(KeysStay stay) override
    {
        keptHow = stay;
        const auto keys = std::make_shared<int>();
        kept = keys;
        activatedMayTakeThem = false;
        return keys;
    }
    void giveKeysToActivated() override { activatedMayTakeThem = true; }
};
