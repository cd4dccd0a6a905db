#include "App/Island/IslandHover.h"

#include "App/Island/IslandState.h"
#include "Island/Panel/IslandPanel.h"
#include "Platform/Facilities/OverlayWindow.h"
#include "Platform/KeyFocus.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"

#include <QGuiApplication>

#include <algorithm>

using namespace std::chrono_literals;
using namespace IslandHoverExpandPolicy;

constexpr auto dwellTime = 80ms;
constexpr auto dwellTimeOnStrip = 500ms; // the pointer may have come for the window beneath
constexpr auto dwellTimeAfterDismissal = 160ms;
constexpr auto suppressionMargin = 20ms;
constexpr auto settleTime = 330ms;
constexpr auto leaveTime = 90ms;
constexpr auto leastTimeToFirstLook = 160ms;
constexpr auto timeBetweenLooks = 80ms;
constexpr auto stillTime = 6s;
constexpr auto timeBetweenLooksWhileHeld = 200ms;

IslandMode IslandHover::islandMode() const
{
    const auto now = m_clock.elapsed();
    if (m_island.isExpanded()) {
        const bool isSettling = now < m_suppressHoverLeaveUntil;
        return {IslandMode::Expanded, isSettling ? std::optional(m_suppressHoverLeaveUntil) : std::nullopt};
    }
    if (now < m_suppressHoverExpandUntil)
        return {IslandMode::CollapsedSuppressed, m_suppressHoverExpandUntil};
    return {m_dwellJourney ? IslandMode::HoverDwell : IslandMode::Collapsed};
}

void IslandHover::beginSettling()
{
    m_movedAt = m_clock.elapsed();
    m_suppressHoverLeaveUntil = m_movedAt + settleTime;
}

Clock::Duration IslandHover::settlingLeft() const
{
    return std::max(m_suppressHoverLeaveUntil - m_clock.elapsed(), 0ms);
}

void IslandHover::suppressExpandFor(Clock::Duration time)
{
    m_suppressHoverExpandUntil = m_clock.elapsed() + time;
}

void IslandHover::reset()
{
    m_isHovering = false;
    m_lastVisit.reset();
    cancelHoverExpand();
    m_hoverLeaveTask.cancel();
}

void IslandHover::setHovering(bool hovering)
{
    const bool wasHovering = std::exchange(m_isHovering, hovering);
    if (hovering)
        return pointerEntered();
    cancelHoverExpand();
    if (wasHovering)
        scheduleHoverLeaveCollapse();
}

void IslandHover::pointerEntered()
{
    m_hoverLeaveTask.cancel();
    if (m_island.isExpanded()) {
        m_island.noteEngagement();
        return armHoverLeaveWatch();
    }
    if (islandMode().allowsHoverExpand())
        return scheduleHoverExpand(dwellTime);

    cancelHoverExpand();
    m_hoverExpandTask.start(m_clock, m_suppressHoverExpandUntil + suppressionMargin - m_clock.elapsed(), [this] {
        if (islandMode().allowsHoverExpand())
            scheduleHoverExpand(dwellTimeAfterDismissal);
    });
}

void IslandHover::scheduleHoverExpand(Clock::Duration dwell)
{
    m_dwellJourney = PerfJourney::begin(PerfJourney::ID::IslandExpand, PerfJourney::OpenPolicy::Restart);
    if (m_island.panel().isStrip())
        dwell = dwellTimeOnStrip;
    m_hoverExpandTask.start(m_clock, dwell, [this, pointer = Platform::current().screens->pointer()] {
        if (Platform::current().screens->pointer() == pointer) // else it moves, and its event is still on its way
            finishDwell();
    });
}

void IslandHover::finishDwell()
{
    if (!islandMode().allowsHoverExpand())
        return cancelHoverExpand();
    m_dwellJourney.reset(); // the measurement goes on until the island has its size
    m_island.writeIslandFullHeight(false);
    m_island.open(IslandState::Opening::Pointer);
    armHoverLeaveWatch();
}

void IslandHover::cancelHoverExpand()
{
    m_hoverExpandTask.cancel();
    if (const auto journey = std::exchange(m_dwellJourney, {}))
        PerfJourney::end(PerfJourney::ID::IslandExpand, journey);
}

void IslandHover::scheduleHoverLeaveCollapse()
{
    if (!mayCollapse())
        return;
    m_hoverLeaveTask.start(m_clock, settlingLeft() + leaveTime, [this] {
        if (!mayCollapse())
            return;
        if (isPointerOverIsland() || hasDrawnBack())
            return armHoverLeaveWatch();
        log(u"[Hover] leave collapse reason=onHover-false");
        m_island.minimizeIsland(MinimizeReason::HoverLeave);
    });
}

/// False for an island that is held open. The watch then closes it when the hold has ended.
bool IslandHover::mayCollapse()
{
    if (!m_island.isExpanded())
        return false;
    if (isHeld())
        armHoverLeaveWatch();
    return !isHeld();
}

/// Something keeps the island open, be it a mouse button: the user may be dragging a slider, or selecting text. A tool that
/// clicks has moved the pointer away, and puts it back.
bool IslandHover::isHeld() const
{
    return KeyFocus::shared().isPointing() || m_island.collapseGuards().holdsAgainstHoverLeave()
        || QGuiApplication::mouseButtons() != Qt::NoButton;
}

void IslandHover::armHoverLeaveWatch()
{
    if (m_island.awaitsPointer())
        m_hoverLeaveTask.cancel();
    else
        lookAfter(std::max(settlingLeft(), leastTimeToFirstLook), LastLook::NoMiss);
}

void IslandHover::lookAfter(Clock::Duration delay, LastLook last)
{
    m_hoverLeaveTask.start(m_clock, delay, [this, last] { look(last); });
}

void IslandHover::look(LastLook last)
{
    if (!m_island.isExpanded())
        return;
    if (isPointerOverIsland()) {
        m_island.noteEngagement();
        return lookAfter(timeBetweenLooks, LastLook::NoMiss);
    }
    if (hasDrawnBack())
        return m_hoverLeaveTask.cancel();
    if (isHeld())
        return lookAfter(timeBetweenLooksWhileHeld, LastLook::NoMiss);
    if (last == LastLook::NoMiss)
        return lookAfter(timeBetweenLooks, LastLook::Miss);
    log(u"[Hover] leave watch visual-miss collapse streak=2");
    m_island.minimizeIsland(MinimizeReason::HoverLeave);
}

bool IslandHover::isPointerOverIsland()
{
    const auto pointer = Platform::current().screens->pointer();
    const IslandPanel &panel = m_island.panel();
    if (!pointer)
        return m_isHovering || panel.hasPointer();
    const Frame visual = panel.sharedVisualIslandFrame(), whole = panel.sharedPanelFrame();
    if (!isOverIsland(*pointer, visual, whole) && !panel.isOverPopover(*pointer))
        return false;
    if (hasVanished(*pointer)) {
        m_lastVisit.reset();
        return false;
    }
    m_lastVisit = {*pointer, visual, whole};
    return true;
}

/// Wayland may not tell that a fast pointer has left: its last known place is then on the island. One that doesn't move
/// for some seconds counts as gone.
bool IslandHover::hasVanished(QPointF pointer)
{
    if (std::exchange(m_pointer, pointer) != pointer)
        m_movedAt = m_clock.elapsed();
    return !OverlayWindow::letsClicksThrough() && m_clock.elapsed() - m_movedAt > stillTime;
}

/// The pointer is outside only because the island became smaller or a popover closed. The island then stays open until
/// the pointer has been on it again.
bool IslandHover::hasDrawnBack()
{
    const auto pointer = Platform::current().screens->pointer();
    const auto visit = std::exchange(m_lastVisit, {});
    if (!pointer || !visit || (*pointer != visit->pointer && !isOverIsland(*pointer, visit->visual, visit->panel)))
        return false;
    m_island.holdUntilEngaged();
    return true;
}
