#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Discovery/Opencode/OpencodeScanner.h"

constinit const AgentDriver AgentDrivers::openCode{
    .scanners = {CLIAgentSessions::findAllCLIAgentSessions, OpencodeScanner::findOpencodeSessionsFromDB},
};
