#pragma once

#include "Settings/SettingsChoices.h"

#include <QSet>

/// The on-device model copes only with a light catalog.
namespace AppleFoundationOrchestratorPolicy {

/// No set stands for the whole catalog. For any other provider the names stay as they are.
std::optional<QSet<QString>> filterAllowedTools(const std::optional<QSet<QString>> &names,
                                                BrillhavenSettings::LLMProvider provider);

} // namespace AppleFoundationOrchestratorPolicy
