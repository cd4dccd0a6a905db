#pragma once

/// What the state asks of the views that show the companion: avatars, the HUD, and the eyes that follow the pointer.
/// While there are none, nothing is to be done.
class CompanionViews
{
public:
    virtual ~CompanionViews() = default;

    virtual void prewarmAvatars() {}
    virtual void preparePortrait() {}
    virtual void wakeVisibleSlots() {}

    virtual void refreshHudVisibility() {}
    virtual void layoutPermanentAvatar() {}
    /// Also if it has not changed.
    virtual void pushAvatarState() {}
    virtual void flyToNotchIfNeeded() {}
    virtual void collapseHud() {}

    virtual void refreshLookTracker() {}
};
