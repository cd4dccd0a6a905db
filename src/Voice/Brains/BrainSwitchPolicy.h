#pragma once

#include "Voice/Brains/BrainMenuRow.h"
#include "Voice/Brains/BrainSwitchState.h"

struct BrainChip
{
    BrainChoice choice;
    bool isActive = false;

    bool operator==(const BrainChip &) const = default;
};

/// Switching between brains: what they are called, and which were used last.
namespace BrainSwitchPolicy {

BrainChoice current(const BrainSwitchState &state);
QString activeLabel(const BrainSwitchState &state);
QString chipLabel(const BrainChoice &choice);
QList<BrainMenuRow> menuRows(const BrainSwitchState &state);
/// The recent choices, led by the current one unless it is among them.
QList<BrainChip> chips(const BrainSwitchState &state, qsizetype limit);
/// A note if another model answers than the chosen one.
std::optional<QString> mismatchNote(const BrainSwitchState &state);

/// `choice` first, then the other usable ones. A choice without a usable model changes nothing.
QList<BrainChoice> recording(BrainChoice choice, const QList<BrainChoice> &recents, qsizetype cap);

} // namespace BrainSwitchPolicy
