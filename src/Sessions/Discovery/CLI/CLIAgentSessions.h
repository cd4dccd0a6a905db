#pragma once

#include "Sessions/AgentSession.h"

class ScanContext;

namespace CLIAgentSessions {

/// A card for each running agent that has no scanner of its own.
QList<AgentSession> runningCards(const ScanContext &scan);
/// Those, and the ones that were closed a short while ago.
QList<AgentSession> findAllCLIAgentSessions(const ScanContext &scan);

} // namespace CLIAgentSessions
