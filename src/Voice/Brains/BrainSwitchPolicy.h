#pragma once

#include "App/Settings/SettingsChoices.h"
#include "Voice/Brains/BrainChoice.h"

/// Switching between brains: what they are called, and which were used last.
namespace BrainSwitchPolicy {

/// The long name, for menus and status lines.
QString title(BrillhavenSettings::LLMProvider provider);

/// `choice` first, then the other usable ones. A choice without a usable model changes nothing.
QList<BrainChoice> recording(BrainChoice choice, const QList<BrainChoice> &recents, qsizetype cap);

} // namespace BrainSwitchPolicy
