/*
 * Decides when the mascot needs new frames and hands the drawing to `MascotDrawing`. Changes of
 * look, status, gaze or visibility go to `stir()`, which starts the ticker; `tick()` advances the
 * motion until it is calm and unstirred for long enough, and `rest()` then stops the ticker and
 * sets a timer for the next small movement. Separately, the item publishes its place on the screen
 * to the shared look store.
 */
#include "Avatar/MascotView.h"

#include "Avatar/MascotDrawing.h"
#include "Platform/Facilities/ReducedMotion.h"
#include "Platform/Platform.h"
#include "Voice/Speaking/Lips/SpeechLevelsStore.h"

#include <QQuickWindow>

using CompanionLookPolicy::Anchor;

constexpr int idleFrameRate = 30, busyFrameRate = 60;
/// Long enough for a breath, a blink and a tilt of the head.
constexpr double secondsAwake = 8;
constexpr double leastAnchorSide = 8;

static bool isAtWork(AgentStatus status)
{
    using enum AgentStatus;
    return status == Listening || status == Thinking || status == Tooling || status == Speaking;
}

MascotView::MascotView() : m_store(&MascotLookStore::shared()), m_ticker(*this, idleFrameRate, [this] { tick(); })
{
    for (const auto changed : {&MascotView::appearanceChanged, &MascotView::animatesChanged,
                               &MascotView::previewGazeChanged, &MascotView::lookRoleChanged})
        connect(this, changed, this, &MascotView::stir);
    connect(this, &MascotView::statusChanged, this, [this] {
        // A signal that brings the same status again doesn't prolong the waking time.
        if (std::exchange(m_shownStatus, status()) != status())
            stir();
    });
    connect(m_store, &MascotLookStore::gazeMoved, this, [this](Anchor anchor) {
        if (anchor == lookRole() && isLive())
            stir();
    });
    connect(&ReducedMotion::shared(), &ReducedMotion::isOnChanged, this, &MascotView::stir);
    connect(this, &QQuickItem::visibleChanged, this, &MascotView::stir);
    connect(this, &QQuickItem::visibleChanged, this, &MascotView::publishAnchor, Qt::QueuedConnection);
}

MascotView::~MascotView()
{
    // the item leaves its window only later, when this part of it no longer exists
    disconnect(this, nullptr, this, nullptr);
    // Takes the place out of the store, so that it doesn't outlive the item.
    setAnchor({});
}

bool MascotView::isLive() const
{
    return appearance().animationEnabled && animates() && !ReducedMotion::shared().isOn()
        && status() != AgentStatus::Offline;
}

QPointF MascotView::target() const
{
    if (lookRole() == Anchor::None)
        return {};
    return lookRole() == Anchor::Island ? m_store->islandPoint : m_store->hudPoint;
}

void MascotView::stir()
{
    m_stirredAt = m_motion.clock;
    // A pending move would otherwise push the clock forward while frames are running.
    m_nextMove.cancel();
    m_motion.holdsBreath = false;
    if (!m_ticker.isRunning())
        m_motion.advance(FrameTicker::now(), {}, false);
    m_ticker.setFramesPerSecond(status() == AgentStatus::Idle ? idleFrameRate : busyFrameRate);
    m_ticker.setWanted(isLive());
    // With no ticker to ask for a frame, the still picture has to be requested here.
    if (!m_ticker.isRunning() && isVisible())
        update();
}

void MascotView::tick()
{
    m_motion.advance(FrameTicker::now(), target(), true);
    m_stirredAt = std::min(m_stirredAt, m_motion.clock); // the motion's clock starts anew when the time is set back
    update();
    // While the assistant is at work there is no rest. Otherwise, if stirred at 10 on the motion's
    // clock, the mascot can rest once it is past 18 and calm.
    if (!isAtWork(status()) && m_motion.clock - m_stirredAt > secondsAwake && m_motion.isCalm())
        rest();
}

void MascotView::rest()
{
    m_ticker.setWanted(false);
    m_motion.holdsBreath = true;
    // seconds into the movement: before it has begun, the mascot would go back to rest
    constexpr double firstFrame = 0.01;
    const double pause = m_motion.timeToNextBlinkOrGlance() + firstFrame;
    // Rounded up, so that the timer doesn't fire before the movement is due.
    const auto time = std::chrono::ceil<Clock::Duration>(std::chrono::duration<double>(pause));
    m_nextMove.start(*Platform::current().clock, time, [this, pause] {
        // The clock catches up on the pause, during which no tick advanced it: 2.5 seconds to a
        // blink make it jump by 2.51. `m_stirredAt` stays as it was, so `tick()` goes back to rest
        // as soon as the movement is over.
        m_motion.clock += pause;
        m_motion.advance(FrameTicker::now(), {}, false);
        m_ticker.setWanted(isLive());
    });
}

void MascotView::paint(QPainter *painter)
{
    const MascotDrawing drawing{appearance(), status(), isLive() ? std::optional(m_motion) : std::nullopt,
                                previewGaze(), SpeechLevelsStore::shared().lipSyncLevel()};
    drawing.paint(*painter, size());
}

void MascotView::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickPaintedItem::geometryChange(now, before);
    // Queued, so that the place is read after the current change of geometry has been handled.
    QMetaObject::invokeMethod(this, &MascotView::publishAnchor, Qt::QueuedConnection);
}

void MascotView::publishAnchor()
{
    // A hidden item clears its place; one that is visible but has no window, or is at most 8 wide
    // or high, leaves the last place standing.
    if (!isVisible())
        setAnchor({});
    else if (window() && std::min(width(), height()) > leastAnchorSide)
        setAnchor(Platform::current().screens->fromQt(QRectF(mapToGlobal(QPointF()), size())));
}

void MascotView::setAnchor(const Frame &frame)
{
    // The store is held weakly and may be gone before the view. Roles other than `None` and
    // `Island` write to the HUD's place, as `target()` reads from it.
    if (m_store && lookRole() != Anchor::None)
        (lookRole() == Anchor::Island ? m_store->islandAnchor : m_store->hudAnchor) = frame;
}

#include "moc_MascotView.cpp"
