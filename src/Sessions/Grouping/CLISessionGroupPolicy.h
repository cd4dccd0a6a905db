#pragma once

#include "Sessions/Grouping/SessionGroup.h"

/// Cards by the tool that runs them.
namespace CLISessionGroupPolicy {

/// A card may stand in two groups: that of its host and that of its agent.
QList<SessionGroup> grouped(const QList<AgentSession> &cards);

} // namespace CLISessionGroupPolicy
