#pragma once

#include "Platform/Facilities/Frame.h"

#include <QObject>
#include <QPointF>

#include <chrono>
#include <optional>

/// What decides whether the pointer opens and closes the island.
namespace IslandHoverExpandPolicy {
Q_NAMESPACE

struct IslandMode
{
    enum Kind { CollapsedSuppressed, Expanded, Collapsed, HoverDwell };
    Kind kind;
    /// By `Clock::elapsed`: the end of the suppression, or of an open island's settling.
    std::optional<std::chrono::milliseconds> until;

    bool operator==(const IslandMode &) const = default;

    bool allowsHoverExpand() const { return kind == Collapsed || kind == HoverDwell; }
};

/// The reasons to keep the island open.
struct CollapseState
{
    bool talkHoldsOpen = false;
    bool sessionsDrillActive = false;
    bool holdUntilEngaged = false;
    bool awaitsAnswer = false;
    bool settingsOrPickerShown = false;
    bool composerShown = false;
    bool fieldInUse = false; ///< the user is typing, and the rest must not end up in another program

    bool holdsAgainstHoverLeave() const
    {
        return talkHoldsOpen || sessionsDrillActive || holdUntilEngaged || awaitsAnswer || fieldInUse;
    }
    bool holdsAgainstClickAway() const
    {
        return talkHoldsOpen || sessionsDrillActive || settingsOrPickerShown || composerShown;
    }
};

enum class MinimizeReason { UserAction, HoverLeave, StopListening, OnboardingShown };
Q_ENUM_NS(MinimizeReason)

/// Whether the pointer is on the island or close to it. While the island has no size yet, the middle of the panel
/// stands for it.
bool isOverIsland(QPointF pointer, const Frame &visualIsland, const Frame &panel);

} // namespace IslandHoverExpandPolicy
