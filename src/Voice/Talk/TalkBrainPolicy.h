#pragma once

#include "Voice/Brains/OrchestratorBrainScope.h"

#include <optional>

/// What a spoken turn answers when it has no brain to ask.
namespace TalkBrainPolicy {

QString unconfiguredReply(const OrchestratorBrainScope::Snapshot &brain);
std::optional<QString> unconfiguredAnswer(const OrchestratorBrainScope::Snapshot &brain, bool isConfigured);

} // namespace TalkBrainPolicy
