#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Discovery/Cursor/CursorScanner.h"

constinit const AgentDriver AgentDrivers::cursor{
    .scanners = {CursorScanner::findCursorSessionsFromTranscripts, CursorScanner::discoverLiveCursorSessions},
    .running = CursorScanner::findCursorSessionsFromTranscripts,
};
