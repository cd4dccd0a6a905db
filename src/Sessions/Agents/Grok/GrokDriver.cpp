#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Grok/GrokScanner.h"

constinit const AgentDriver AgentDrivers::grok{
    .scanners = {GrokScanner::discoverGrokFamilySessions},
    .running = GrokScanner::discoverGrokFamilySessions,
};
