/*
 * Keeps the state of the gaze: a mode, the anchor it belongs to, and the last values that were
 * computed and sent. `attach` has to come first, as without an app state nothing is sampled.
 */
#pragma once

#include "Companion/Avatars/CompanionLookPolicy.h"
#include "Platform/DelayedWork.h"
#include "Settings/SettingsChoices.h"

#include <QPointer>

class AppState;

/// Makes the face that is on screen follow the pointer. It has no timer while the gaze is settled.
class CompanionLookTracker : public QObject
{
public:
    CompanionLookTracker();
    static CompanionLookTracker &shared();

    void attach(AppState &app);
    void refreshFromAppState();
    void pauseTrackingForFaceUser(Clock::Duration time);
    void suspendForMotion();
    void resumeAfterMotion();

private:
    using Anchor = CompanionLookPolicy::Anchor;
    // `FaceUser` turns back into `Tracking` at the first sample after `m_faceUserUntil`.
    // `MotionHold` is left only through `resumeAfterMotion`.
    enum class Mode { FaceUser, Off, Tracking, MotionHold };

    bool hasStyle(BrillhavenSettings::AvatarStyle style) const;
    bool isSampling() const;
    QPointF restingGaze() const;
    Anchor wantedAnchor() const;
    std::optional<Frame> faceRect(Anchor anchor) const;

    void setEnabled(bool isOn);
    void stop();
    void sampleSoon();
    void sampleNow();
    void sampleMascot(QPointF pointer);
    void pushIfChanged(QPointF gaze);
    void restLook();

    Clock &m_clock;
    QPointer<AppState> m_app;
    std::unique_ptr<QObject> m_subscriptions;
    // Exists only while pointer moves are listened to.
    std::unique_ptr<QObject> m_monitor;
    DelayedWork m_refresh, m_owedSample, m_timer;

    Mode m_mode = Mode::Off;
    Anchor m_activeAnchor = Anchor::None;
    std::optional<BrillhavenSettings::AvatarStyle> m_trackedStyle;
    // A point on `m_clock`'s elapsed time, not a length, just like `m_lastPush`.
    Clock::Duration m_faceUserUntil{};
    std::optional<Clock::Duration> m_lastPush;
    QPointF m_smooth;
    // Empty means that the next gaze passes the dead band whatever its value.
    std::optional<QPointF> m_lastSent;
};
