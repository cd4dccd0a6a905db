/*
 * Samples the pointer and turns its place relative to the visible face into a gaze, which goes to
 * the 3D page or to the mascot's store. Changes in the app lead to `refreshFromAppState`, which
 * picks the anchor and starts or stops the sampling through `setEnabled`. While it is on, a
 * pointer move calls `sampleSoon`, which keeps a minimum gap, and `sampleNow` computes the gaze
 * and arms a timer as long as the smoothed value lags behind. A look at the user ends by itself,
 * but a motion hold lasts until `resumeAfterMotion`.
 */
#include "App/Companion/CompanionLookTracker.h"

#include "App/AppState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "Companion/Avatars/AvatarWebViewPool.h"
#include "Companion/Avatars/MascotLookStore.h"
#include "Island/Panel/IslandPanel.h"
#include "Island/ScreenDetector.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/ReducedMotion.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Style = BrillhavenSettings::AvatarStyle;

// Pointer moves cause at most one sample in 28 ms, about 35 a second. The timer, which lets a gaze
// catch up with a pointer that rests, is slower: about 15 a second.
constexpr auto shortestSampleGap = 28ms;
constexpr auto timerInterval = 67ms;
// Both limits hold for x and y separately. Below `settledGap` between target and smoothed gaze the
// timer stops; below `deadBand` from the last gaze sent, a new one isn't worth a push.
constexpr double settledGap = 0.008;
constexpr double deadBand = 0.005;

static bool isWithin(double gap, QPointF one, QPointF other)
{
    return std::abs(one.x() - other.x()) < gap && std::abs(one.y() - other.y()) < gap;
}

CompanionLookTracker::CompanionLookTracker() : m_clock(*Platform::current().clock) {}

CompanionLookTracker &CompanionLookTracker::shared()
{
    return Platform::current().shared<CompanionLookTracker>();
}

void CompanionLookTracker::attach(AppState &app)
{
    m_app = &app;
    // Replacing the context object drops the connections of an earlier call, so that attaching
    // again doesn't refresh twice.
    m_subscriptions = std::make_unique<QObject>();
    const auto refresh = [this] { m_refresh.start(m_clock, {}, [this] { refreshFromAppState(); }); };
    for (const auto changed : {&IslandState::surfaceChanged, &IslandState::showSettingsChanged})
        connect(app.island(), changed, m_subscriptions.get(), refresh);
    for (const auto changed : {&CompanionState::showCompanionPortraitChanged, &CompanionState::avatarStyleChanged,
                               &CompanionState::mascotAppearanceChanged})
        connect(app.companion(), changed, m_subscriptions.get(), refresh);
    connect(&ReducedMotion::shared(), &ReducedMotion::isOnChanged, m_subscriptions.get(), refresh);
    refreshFromAppState();
}

bool CompanionLookTracker::hasStyle(Style style) const
{
    return m_app && m_app->companion()->avatarStyle() == style;
}

bool CompanionLookTracker::isSampling() const
{
    return m_app && (m_mode == Mode::Tracking || m_mode == Mode::FaceUser);
}

/// The 3D face is at the top of the screen, and the user sits a little below it.
QPointF CompanionLookTracker::restingGaze() const
{
    return {0, hasStyle(Style::Mascot) ? 0 : 0.35};
}

// Needs `m_app`, which `refreshFromAppState` has checked. The island wins over the HUD if both
// could show the face.
CompanionLookPolicy::Anchor CompanionLookTracker::wantedAnchor() const
{
    const CompanionState &companion = *m_app->companion();
    const IslandState &island = *m_app->island();
    const bool isMascot = hasStyle(Style::Mascot);
    const bool isStill = !companion.mascotAppearance().animationEnabled || ReducedMotion::shared().isOn();
    // Reduced motion stops only the mascot here; the other styles go on following the pointer.
    if (!companion.showCompanionPortrait() || (isMascot && isStill))
        return Anchor::None;
    // Open settings count as a face in the island for the other styles, but rule the island out
    // for the mascot, which may then still be found in the HUD.
    if (isMascot ? island.isExpanded() && !island.showSettings() : island.isExpanded() || island.showSettings())
        return Anchor::Island;
    return companion.hud()->isHeadVisible() ? Anchor::Hud : Anchor::None;
}

void CompanionLookTracker::refreshFromAppState()
{
    if (!m_app)
        return;
    const Style style = m_app->companion()->avatarStyle();
    // Also true on the first call, when no style is stored yet. A look at the user that was meant
    // for the former face ends here, and clearing `m_lastSent` lets the first gaze for the new
    // face through the dead band.
    if (std::exchange(m_trackedStyle, style) != style) {
        if (m_mode == Mode::FaceUser)
            m_mode = Mode::Tracking;
        restLook();
        m_lastSent.reset();
    }
    if (style != Style::Mascot)
        MascotLookStore::shared().reset();
    m_activeAnchor = wantedAnchor();
    setEnabled(m_activeAnchor != Anchor::None && style != Style::Video);
}

void CompanionLookTracker::setEnabled(bool isOn)
{
    // A motion hold isn't lifted by what happens in the app. The new anchor is stored already, but
    // sampling waits for `resumeAfterMotion`.
    if (m_mode == Mode::MotionHold || (m_mode == Mode::Off && !isOn)) {
        MascotLookStore::shared().reset();
    } else if (m_mode == Mode::Off) {
        m_mode = Mode::Tracking;
        // Serves as the context of the connection: `stop` deletes it, and pointer moves no longer
        // arrive.
        m_monitor = std::make_unique<QObject>();
        connect(Platform::current().keys.get(), &Keys::pointerMoved, m_monitor.get(), [this] { sampleSoon(); });
        sampleNow();
        log("[CompanionLook] tracking ON anchor="_L1 + Cases::rawValue(m_activeAnchor));
    } else if (isOn) {
        sampleSoon();
    } else {
        m_mode = Mode::Off;
        stop();
        restLook();
        log(u"[CompanionLook] tracking OFF");
    }
}

void CompanionLookTracker::stop()
{
    m_monitor.reset();
    m_owedSample.cancel();
    m_timer.cancel();
}

/// A sample that comes too soon is put off, not dropped: the pointer may not move again.
void CompanionLookTracker::sampleSoon()
{
    // With the last sample at 100 ms and a move at 110 ms, 100 + 28 - 110 leaves a wait of 18 ms.
    // Further moves until then add nothing, as the sample that is owed reads the pointer's place
    // when it runs.
    const auto wait = m_lastPush ? *m_lastPush + shortestSampleGap - m_clock.elapsed() : 0ms;
    if (wait <= 0ms)
        sampleNow();
    else if (!m_owedSample.isWaiting())
        m_owedSample.start(m_clock, wait, [this] { sampleNow(); });
}

void CompanionLookTracker::sampleNow()
{
    // This sample stands in for whichever was pending, so that timers don't pile up.
    m_owedSample.cancel();
    m_timer.cancel();
    if (!isSampling())
        return;
    const auto sampleAgainAfter = [this](Clock::Duration delay) {
        m_timer.start(m_clock, delay, [this] { sampleNow(); });
    };
    m_lastPush = m_clock.elapsed();
    // Until the time is up the gaze rests, even if the pointer moves. A move 200 ms into a pause
    // of 500 ms comes here, and the timer is set again for the remaining 300 ms.
    if (m_mode == Mode::FaceUser && *m_lastPush < m_faceUserUntil) {
        m_smooth = restingGaze();
        if (!m_lastSent || !isWithin(0.01, *m_lastSent, m_smooth))
            pushIfChanged(m_smooth);
        return sampleAgainAfter(m_faceUserUntil - *m_lastPush);
    }
    m_mode = Mode::Tracking;

    const auto pointer = Platform::current().screens->pointer();
    // The mascot takes its direction unsmoothed, so no timer is needed: the next pointer move
    // brings the next sample.
    if (pointer && hasStyle(Style::Mascot))
        return sampleMascot(*pointer);
    const auto face = faceRect(m_activeAnchor);
    if (!pointer || !face)
        return;
    const QPointF target = CompanionLookPolicy::target(*pointer, *face, m_activeAnchor);
    m_smooth = CompanionLookPolicy::smoothed(m_smooth, target, m_lastSent, m_activeAnchor);
    pushIfChanged(m_smooth);
    // The pointer may rest while the gaze is still on its way, so the timer has to carry on
    // without any moves. Once both axes are within the gap, nothing runs until the pointer moves
    // again.
    if (!isWithin(settledGap, target, m_smooth))
        sampleAgainAfter(timerInterval);
}

void CompanionLookTracker::sampleMascot(QPointF pointer)
{
    // Both faces are updated, whichever anchor is active; one without a usable frame is left out.
    for (const auto &[anchor, leastSpan] : {std::pair(Anchor::Hud, 280.0), std::pair(Anchor::Island, 0.0)}) {
        if (const auto face = faceRect(anchor))
            MascotLookStore::shared().update(anchor, CompanionLookPolicy::mascotLookDelta(pointer, *face, leastSpan));
    }
}

std::optional<Frame> CompanionLookTracker::faceRect(Anchor anchor) const
{
    if (anchor == Anchor::Island) {
        const IslandPanel &panel = m_app->island()->panel();
        const Frame whole = panel.sharedPanelFrame();
        // A shared frame narrower than 40 isn't taken for the face's place; the visual island
        // frame is used instead.
        return CompanionLookPolicy::islandFace(whole.width < 40 ? panel.sharedVisualIslandFrame() : whole,
                                               ScreenDetector::preferredScreen(*Platform::current().screens));
    }
    if (anchor == Anchor::Hud) {
        // The controller's own frame comes first, then the one the mascot's store holds. Either
        // counts only if both sides are over 20; with neither, the HUD has no face to look from.
        for (const Frame &face : {m_app->companion()->hud()->faceFrame(), MascotLookStore::shared().hudAnchor}) {
            if (face.width > 20 && face.height > 20)
                return face;
        }
    }
    return std::nullopt;
}

void CompanionLookTracker::pushIfChanged(QPointF gaze)
{
    const bool isMascot = hasStyle(Style::Mascot);
    const bool isKnown = m_lastSent && isWithin(deadBand, *m_lastSent, gaze);
    // For the mascot an unchanged gaze is still sent if its store isn't tracking, since `reset`
    // may have been called there without `m_lastSent` being cleared.
    if (isKnown && (!isMascot || MascotLookStore::shared().isTracking()))
        return;
    m_lastSent = gaze;
    if (isMascot)
        MascotLookStore::shared().update(Anchor::Island, gaze);
    else if (hasStyle(Style::Vrm))
        AvatarWebViewPool::shared().pushLook(gaze.x(), gaze.y());
}

void CompanionLookTracker::restLook()
{
    // `m_smooth` is set too, so that the next smoothing starts from the resting gaze and not from
    // where the face looked before.
    m_lastSent = m_smooth = restingGaze();
    MascotLookStore::shared().reset();
    if (hasStyle(Style::Vrm))
        AvatarWebViewPool::shared().pushLook(m_smooth.x(), m_smooth.y());
}

void CompanionLookTracker::pauseTrackingForFaceUser(Clock::Duration time)
{
    if (m_mode == Mode::MotionHold)
        return;
    // A shorter or negative time is raised to 50 ms. While tracking is off the mode stays as it
    // is, so the face is put to rest but no timer is started.
    time = std::max(time, 50ms);
    if (m_mode != Mode::Off) {
        m_mode = Mode::FaceUser;
        m_faceUserUntil = m_clock.elapsed() + time;
        m_timer.start(m_clock, time, [this] { sampleNow(); });
    }
    restLook();
    // After `restLook`, which has just set it. Left in place, it could hold back the next gaze as
    // too similar.
    m_lastSent.reset();
    if (hasStyle(Style::Vrm))
        AvatarWebViewPool::shared().lockLookToUser(time);
}

void CompanionLookTracker::suspendForMotion()
{
    // A second call changes nothing. The hold also replaces `Off`, so a refresh during the motion
    // can't start the sampling.
    if (std::exchange(m_mode, Mode::MotionHold) == Mode::MotionHold)
        return;
    stop();
    restLook();
}

void CompanionLookTracker::resumeAfterMotion()
{
    if (m_mode == Mode::MotionHold) {
        // `suspendForMotion` has dropped the pointer connection. Going through `Off` makes
        // `setEnabled` take its turn-on branch, which makes a new one, provided that a face is
        // still there to anchor to.
        m_mode = Mode::Off;
        m_lastSent.reset();
        refreshFromAppState();
    }
    sampleNow();
}
