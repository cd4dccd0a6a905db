#pragma once

#include "Language/TurnAnswer.h"
#include "Voice/Brains/OrchestratorBrainScope.h"

#include <optional>

/// What a spoken turn answers when it has no brain to ask.
namespace TalkBrainPolicy {

TurnAnswer unconfiguredReply(const OrchestratorBrainScope::Snapshot &brain);
std::optional<TurnAnswer> unconfiguredAnswer(const OrchestratorBrainScope::Snapshot &brain, bool isConfigured);

} // namespace TalkBrainPolicy
