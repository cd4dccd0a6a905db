#pragma once

#include "Companion/Avatars/AvatarSlot.h"

#include <chrono>

/// What the state asks of the views that show the companion: the avatars, and the eyes that follow the pointer.
/// This class itself does nothing, and stands in while there are no views.
class CompanionViews
{
public:
    virtual ~CompanionViews() = default;

    virtual void prewarmAvatars() {}
    virtual void pinAndWakePortrait() {}
    virtual void wakeVisibleSlots() {}
    virtual void wakeSlot(AvatarSlot) {}
    virtual void setFrozenByIsland(AvatarSlot, bool /*isFrozen*/) {}
    virtual bool isSettingsPreviewMounted() const { return false; }
    virtual void reloadForCurrentStyle() {}
    /// Tells the portrait and the HUD once more what they show.
    virtual void republishLastState() {}
    virtual void republishLastStateFor(AvatarSlot) {}

    virtual void forceReleaseHUD() {}
    virtual void pushHudEmotion(const QString &, std::chrono::milliseconds /*hold*/) {}
    virtual void playHudLandEmote() {}

    virtual void refreshLookTracker() {}
    virtual void suspendLookForMotion() {}
    virtual void resumeLookAfterMotion() {}
};
