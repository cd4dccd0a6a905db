#pragma once

#include "Island/IslandHoverExpandPolicy.h"
#include "Perf/PerfJourney.h"
#include "Platform/DelayedWork.h"

class IslandState;

/// Opens the island when the pointer rests on it, and closes it when the pointer has really left.
class IslandHover
{
public:
    IslandHover(IslandState &island, Clock &clock) : m_island(island), m_clock(clock) {}

    bool isHovering() const { return m_isHovering; }
    /// While the island is collapsed, call it with each movement too: only a pointer that rests opens the island.
    void setHovering(bool hovering);
    IslandHoverExpandPolicy::IslandMode islandMode() const;

    /// The island begins to grow. Until it has its size, a pointer outside doesn't close it.
    void beginSettling();
    Clock::Duration settlingLeft() const;
    void suppressExpandFor(Clock::Duration time);

    /// Looks at the pointer again and again while the island is open, since no event may tell that it has left.
    void armHoverLeaveWatch();
    /// Forgets the pointer, and cancels what was to open or close the island.
    void reset();

private:
    enum class LastLook { NoMiss, Miss };
    struct Visit
    {
        QPointF pointer;
        Frame visual, panel;
    };

    void pointerEntered();
    void scheduleHoverExpand(Clock::Duration dwell);
    void finishDwell();
    void cancelHoverExpand();

    void scheduleHoverLeaveCollapse();
    bool mayCollapse();
    void lookAfter(Clock::Duration delay, LastLook last);
    void look(LastLook last);
    bool isHeld() const;
    bool isPointerOverIsland();
    bool hasVanished(QPointF pointer);
    bool hasDrawnBack();

    IslandState &m_island;
    Clock &m_clock;
    bool m_isHovering = false;
    std::optional<Visit> m_lastVisit;
    QPointF m_pointer;
    Clock::Duration m_movedAt{};
    std::optional<PerfJourney::Generation> m_dwellJourney; ///< set while the pointer rests on the collapsed island
    Clock::Duration m_suppressHoverExpandUntil{};
    Clock::Duration m_suppressHoverLeaveUntil{};
    DelayedWork m_hoverExpandTask;
    DelayedWork m_hoverLeaveTask; ///< the leave collapse or the leave watch, never both
};
