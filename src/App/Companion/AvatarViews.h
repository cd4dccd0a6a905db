/*
 * Implements `CompanionViews` on top of the shared page pool and the look tracker. The inline
 * methods hand the call to the pool unchanged, while those in the source file choose a slot, wait
 * a moment or involve the tracker.
 */
#pragma once

#include "App/Companion/CompanionViews.h"
#include "Companion/Avatars/AvatarWebViewPool.h"

class AppState;
class CompanionLookTracker;

/// Joins the state, the speaking voice and the HUD to the avatar's pages and their gaze, for as long as it lives.
class AvatarViews : public QObject, public CompanionViews
{
public:
    explicit AvatarViews(AppState &app);
    ~AvatarViews() override;

    void prewarmAvatars() override { m_pool.prewarm(); }
    void pinAndWakePortrait() override { m_pool.pinAndWakePortrait(); }
    void wakeVisibleSlots() override { m_pool.wakeVisibleSlots(); }
    void wakeSlot(AvatarSlot slot) override { m_pool.wakeSlot(slot); }
    // Sets or lifts just the `Hidden` reason for that slot.
    void setFrozenByIsland(AvatarSlot slot, bool isFrozen) override;
    bool isSettingsPreviewMounted() const override { return m_pool.settingsPreviewMounted(); }
    void reloadForCurrentStyle() override { m_pool.reloadForCurrentStyle(); }
    void republishLastState() override;
    void republishLastStateFor(AvatarSlot slot) override { m_pool.republishLastState(slot); }

    void forceReleaseHUD() override { m_pool.forceReleaseHUD(); }
    void pushHudEmotion(const QString &name, std::chrono::milliseconds hold) override;
    void playHudLandEmote() override;

    void refreshLookTracker() override;
    void suspendLookForMotion() override;
    void resumeLookAfterMotion() override;

private:
    // None of the three is owned. The app state has to outlive this object, whose destructor still
    // calls the companion.
    AppState &m_app;
    AvatarWebViewPool &m_pool;
    CompanionLookTracker &m_tracker;
};
