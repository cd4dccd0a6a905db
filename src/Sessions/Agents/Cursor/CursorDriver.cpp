/*
 * Plugs Cursor into `AgentDrivers`: the two scanners find cards from transcripts and from what
 * runs at the moment, while `running` rests on transcripts alone.
 */
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Cursor/CursorScanner.h"
#include "Sessions/Agents/Cursor/CursorTranscript.h"

static std::optional<SessionAgentStatus> status(const AgentSession &card, const QDateTime &activityAt,
                                                const QDateTime &now, DiscoveryCaches &caches)
{
    return CursorTranscript::inferCursorAgentStatus(caches, card.transcriptPathText(), activityAt, card.recentMessages,
                                                    now);
}

// Ignores its arguments: no card, list or platform rules an opening dialog out here.
static bool mayShowOpeningDialog(const AgentSession &, const QList<AgentSession> &, const Platform &)
{
    return true;
}

constinit const AgentDriver AgentDrivers::cursor{
    .scanners = {CursorScanner::findCursorSessionsFromTranscripts, CursorScanner::discoverLiveCursorSessions},
    .running = CursorScanner::findCursorSessionsFromTranscripts,
    .status = status,
    .mayShowOpeningDialog = mayShowOpeningDialog,
};
