#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Cursor/CursorScanner.h"

static bool mayShowOpeningDialog(const AgentSession &, const QList<AgentSession> &, const Platform &)
{
    return true;
}

constinit const AgentDriver AgentDrivers::cursor{
    .scanners = {CursorScanner::findCursorSessionsFromTranscripts, CursorScanner::discoverLiveCursorSessions},
    .running = CursorScanner::findCursorSessionsFromTranscripts,
    .mayShowOpeningDialog = mayShowOpeningDialog,
};
