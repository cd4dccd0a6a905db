#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Discovery/Claude/ClaudeScanner.h"

constinit const AgentDriver AgentDrivers::claude{
    .scanners = {ClaudeScanner::discoverClaudeSessions},
    .running = ClaudeScanner::findActiveClaudeSessions,
};
