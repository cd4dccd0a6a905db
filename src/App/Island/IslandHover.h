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
    /// For the collapsed island also with each movement: it opens for a pointer that rests, not for one on its way.
    void setHovering(bool hovering);
    IslandHoverExpandPolicy::IslandMode islandMode() const;

    /// The island opens: while it grows, a pointer outside it means nothing.
    void beginSettling();
    Clock::Duration settlingLeft() const;
    void suppressExpandFor(Clock::Duration time);

    /// Looks at the pointer for as long as the island is open, since a notice of its leaving may never come.
    void armHoverLeaveWatch();
    /// Forgets the pointer and all that waits.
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
    std::optional<PerfJourney::Generation> m_dwellJourney; ///< there while a dwell runs
    Clock::Duration m_suppressHoverExpandUntil{};
    Clock::Duration m_suppressHoverLeaveUntil{};
    DelayedWork m_hoverExpandTask;
    DelayedWork m_hoverLeaveTask; ///< the leave collapse or the leave watch, never both
};
