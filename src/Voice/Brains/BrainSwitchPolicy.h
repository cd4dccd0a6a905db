#pragma once

#include "Voice/Brains/BrainMenuRow.h"
#include "Voice/Brains/BrainSwitchState.h"

/// Switching between brains: what they are called, and which were used last.
namespace BrainSwitchPolicy {

/// The long name, for menus and status lines.
QString title(BrillhavenSettings::LLMProvider provider);

BrainChoice current(const BrainSwitchState &state);
QString activeLabel(const BrainSwitchState &state);
QString chipLabel(const BrainChoice &choice);
QList<BrainMenuRow> menuRows(const BrainSwitchState &state);

/// `choice` first, then the other usable ones. A choice without a usable model changes nothing.
QList<BrainChoice> recording(BrainChoice choice, const QList<BrainChoice> &recents, qsizetype cap);

} // namespace BrainSwitchPolicy
