/*
 * Moves the HUD's head by hand, by swipe and in flight, with m_motion.state as the record of which
 * is going on. A press runs from Armed through Dragging to Idle, and finishHeadPress tells a tap
 * from a drag. Swipe events gather in m_swipe until they end in throwHead, then slide and land.
 * The hop home from the notch changes only the face. Both slide and hop draw one frame and
 * schedule the next on m_flightTask, so cancelFlight can stop either.
 */
#include "App/Companion/Hud/CompanionHudController.h"

#include "App/Companion/CompanionViews.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "Companion/CompanionFlightPolicy.h"
#include "Companion/HudThrowPath.h"
#include "Platform/Facilities/ReducedMotion.h"
#include "Platform/Platform.h"
#include "Settings/CompanionSettings.h"

#include <QLineF>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Seconds = std::chrono::duration<double>;
using enum HudMotion;

// The pointer may stray this far before a press becomes a drag: after a move of 4 it is still a
// tap, at 5 the drag starts.
constexpr double clickSlop = 5;
constexpr double shortestSlide = 6;
constexpr auto dragUnderlayInterval = 80ms;
constexpr auto hopFrameTime = 16ms;
constexpr auto slideFrameTime = 8ms;
constexpr auto landingTime = 500ms;

void CompanionHudController::dragBegan(QPointF pointer)
{
    if (m_motion.state == Hopping) // the head stays in its place: only the face moves
        cancelFlight();
    if (m_motion.isFlying())
        return;
    m_hoverExpandTask.cancel();
    m_leaveCollapseTask.cancel();
    if (m_motion.state == Dragging)
        return;
    // Keeps where the pointer and the head were at the press, since dragMoved works out each new
    // place from these two and not from the last move.
    m_motion = {Armed, pointer, m_liveHeadOrigin};
    publishDerivedState();
    refreshUnderlayContext(Force::Yes);
}

void CompanionHudController::dragMoved(QPointF pointer)
{
    if (m_motion.isFlying())
        return;
    // A move over the head may come without a press having been noted; it then arms the press
    // itself.
    if (m_motion.state == Idle && HudChatPlacement::mouseIsOverHead(pointer, headFrame()))
        dragBegan(pointer);
    if (!m_motion.isHeld())
        return; // the press came while the head was sliding
    if (m_motion.state == Armed) {
        if (QLineF(pointer, m_motion.mouse).length() < clickSlop)
            return;
        m_motion.state = Dragging;
        publishDerivedState();
        views().pushHudEmotion(u"surprised"_s, 60s);
    }
    // The head keeps its distance to the pointer. Pressed at (100, 100) with the head at (80, 90),
    // a pointer at (110, 100) wants the head at (90, 90).
    const QPointF wanted = pointer - m_motion.mouse + m_motion.head;
    // The screen is looked up for the wanted place, not the present one, so that the head can
    // cross to another screen before it is clamped.
    const Frame visible = screenFor({wanted.x(), wanted.y(), headSize(), headSize()}).visibleFrame;
    moveHead(HudChatPlacement::clamp(wanted, HudChatPlacement::originBounds({headSize(), headSize()}, visible)));
    refreshUnderlayContextThrottled(dragUnderlayInterval);
}

bool CompanionHudController::finishHeadPress()
{
    if (!m_motion.isHeld())
        return false;
    // The state is still Armed only if the pointer never went past clickSlop. It is reset here,
    // before the state is published below.
    const bool isTap = std::exchange(m_motion.state, Idle) == Armed;
    if (const auto pointer = Platform::current().screens->pointer()) // its events went elsewhere during the drag
        m_pointerNearHead = HudChatPlacement::mouseIsOverHead(*pointer, headFrame());
    if (!isTap) // which would save its place, though that is only where it fits on this screen
        settleHead();
    publishDerivedState();
    if (!isTap)
        views().pushHudEmotion(u"neutral"_s, 0ms);
    views().refreshLookTracker();
    return isTap;
}

void CompanionHudController::headReleased()
{
    if (finishHeadPress())
        toggleBubble();
}

// Adds up the travel of one swipe. The throw comes only after endingPause, and a swipe that yields
// no velocity throws nothing.
void CompanionHudController::handleSwipe(QPointF travel)
{
    if (!isHeadVisible() || isDragging() || m_motion.isFlying())
        return;
    const auto now = clock().elapsed();
    if (!m_swipe)
        m_swipe = HudSwipe{.start = now};
    m_swipe->end = now;
    m_swipe->travel += travel;
    m_swipeEndTask.start(clock(), HudSwipe::endingPause, [this] {
        // Emptying m_swipe makes the next event begin a new swipe with its own start time.
        const auto swipe = std::exchange(m_swipe, {});
        if (const auto velocity = swipe ? swipe->velocity() : std::nullopt)
            throwHead(*velocity);
    });
}

void CompanionHudController::throwHead(QPointF velocity)
{
    if (isDragging() || m_motion.isFlying())
        return;
    m_leaveCollapseTask.cancel();
    m_hoverExpandTask.cancel();
    const Frame bounds = HudChatPlacement::originBounds({headSize(), headSize()}, screenForHead().visibleFrame);
    const auto path = BrillhavenSettings::hudThrowPhysicsEnabled()
        ? HudThrowPath::bouncing(m_liveHeadOrigin, velocity, bounds)
        : HudThrowPath::straight(m_liveHeadOrigin, velocity, bounds);
    // Without a path nothing has changed yet apart from the cancelled hover tasks: the bubble
    // stays as it is.
    if (!path)
        return;
    collapse();
    // A path of at most three samples that ends less than shortestSlide away is not worth
    // animating. One that ends 4 away lands at once, as every throw does under reduced motion.
    const bool isShort =
        path->samples.size() <= 3 && QLineF(path->samples.last(), m_liveHeadOrigin).length() < shortestSlide;
    if (isShort || ReducedMotion::shared().isOn())
        return land(path->samples.last());
    m_motion.state = Throwing;
    publishDerivedState();
    m_lookResumeTask.cancel();
    views().suspendLookForMotion();
    slide(clock().elapsed(), *path);
}

void CompanionHudController::slide(Clock::Duration start, const HudThrowPath &path)
{
    // The share of the path's time that has passed: 0.1 s into a path of 0.4 s gives 0.25. It
    // follows the clock and not a count of frames, so late frames do not slow the head.
    const double u = Seconds(clock().elapsed() - start).count() / path.duration();
    if (u < 1) {
        moveHead(path.origin(u));
        // The path is captured by value, because the reference may be gone by the next frame.
        return m_flightTask.start(clock(), slideFrameTime, [this, start, path] { slide(start, path); });
    }
    // The state turns Idle before land publishes it. Landing on the last sample puts the head
    // exactly at the end, wherever the last frame drew it.
    m_motion.state = Idle;
    land(path.samples.last());
    m_lookResumeTask.start(clock(), landingTime, [this] { views().resumeLookAfterMotion(); });
}

void CompanionHudController::land(QPointF origin)
{
    moveHead(origin);
    settleHead();
    publishDerivedState();
    views().playHudLandEmote();
}

void CompanionHudController::flyToNotchIfNeeded()
{
    if (!shouldReceivePressToType() && !talkReviewPending()) // what the user writes or has said waits in the bubble
        collapse();
    // Set before cancelFlight, which publishes the derived state and so already finds the head
    // docked.
    m_dock.isDocked = true;
    cancelFlight();
    views().pinAndWakePortrait();
    refreshVisibility();
}

// Undocks in any case except when a hop is allowed and the head is not docked, as there is then
// nothing to fly home from. While dragging or under reduced motion the head returns without a hop.
void CompanionHudController::flyHomeIfNeeded()
{
    const OnboardingCoordinator &setup = OnboardingCoordinator::shared();
    const bool mayHop = isHeadVisible() && BrillhavenSettings::showCompanionPortrait()
        && (!setup.needsOnboarding() || setup.isPutOff());
    if (mayHop && flightPhase() != CompanionFlightPhase::Docked)
        return;
    if (mayHop)
        cancelFlight();
    m_dock.isDocked = false;
    if (mayHop && !isDragging() && !ReducedMotion::shared().isOn()) {
        m_motion.state = Hopping;
        hop(clock().elapsed(), CompanionFlightPolicy::notchSide(headFrame(), screenForHead()));
    }
    refreshVisibility();
}

void CompanionHudController::hop(Clock::Duration start, CompanionFlightNotchSide side)
{
    using namespace CompanionFlightPolicy;
    const double t = Seconds(clock().elapsed() - start) / hopTime;
    if (t < 1) {
        applyFaceTransform(faceEnterOffsetX(t, headSize(), side), CompanionFlightPolicy::faceScale(t));
        return m_flightTask.start(clock(), hopFrameTime, [this, start, side] { hop(start, side); });
    }
    // Past the end the face is set to exactly no offset and full scale, since the last frame drawn
    // was somewhat short of it.
    m_motion.state = Idle;
    applyFaceTransform(0, 1);
    refreshVisibility();
}

void CompanionHudController::applyFaceTransform(double offsetX, double scale)
{
    writeFaceOffsetX(offsetX);
    writeFaceScale(scale);
}

/// A thrown head stays where it is at this moment.
void CompanionHudController::cancelFlight()
{
    m_flightTask.cancel();
    m_lookResumeTask.cancel();
    // Only a throw moves the head, so only a throw has a new place to save. This must be read
    // before the state is reset below.
    if (m_motion.state == Throwing)
        BrillhavenSettings::hudHeadOrigin.set(m_liveHeadOrigin);
    if (m_motion.isFlying())
        m_motion.state = Idle;
    publishDerivedState();
    views().resumeLookAfterMotion();
    applyFaceTransform(0, 1);
}
