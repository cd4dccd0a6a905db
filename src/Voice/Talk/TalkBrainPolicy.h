#pragma once

#include "Settings/SettingsChoices.h"

#include <optional>

/// What a spoken turn answers when it has no brain to ask. `appleAvailability` says why the system's model is absent.
namespace TalkBrainPolicy {

QString unconfiguredReply(BrillhavenSettings::LLMProvider provider);
std::optional<QString> unconfiguredAnswer(BrillhavenSettings::LLMProvider provider, bool isConfigured);

} // namespace TalkBrainPolicy
