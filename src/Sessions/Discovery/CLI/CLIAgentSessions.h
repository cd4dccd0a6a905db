#pragma once

#include "Sessions/AgentSession.h"

class ScanContext;

namespace CLIAgentSessions {

/// A card for each running agent that has no scanner of its own.
QList<AgentSession> runningCards(const ScanContext &scan);
/// The running agents' cards, and those of sessions that were closed as far back as the scan looks.
QList<AgentSession> findAllCLIAgentSessions(const ScanContext &scan);

} // namespace CLIAgentSessions
