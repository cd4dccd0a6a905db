#pragma once

#include "Sessions/Discovery/CLI/CLIAgentSessions.h"
#include "Sessions/LiveAgentKind.h"

#include <array>

/// What one coding agent does in a way of its own; mere facts stand in its `CodingAgent`. What a driver doesn't name is
/// done as here. They may block: never call one on the main thread.
struct AgentDriver
{
    using Cards = QList<AgentSession>;
    using Scanner = Cards (*)(const ScanContext &);

    /// All that a scan shows of it. Agents that are found together name the same function, which runs once.
    std::array<Scanner, 2> scanners{CLIAgentSessions::findAllCLIAgentSessions};
    /// Its sessions that run, read anew.
    Scanner running = CLIAgentSessions::runningCards;

    static const AgentDriver &of(LiveAgentKind kind);

    /// Whether it is among the agents that `CLIAgentProcess` finds.
    bool isFoundByProcess() const { return running == CLIAgentSessions::runningCards; }
};

/// Each stands in the folder of its agent.
namespace AgentDrivers {

extern const AgentDriver claude, cursor, grok, openCode;

} // namespace AgentDrivers
