/*
 * Hooks the Grok scanner and status check into the table of agent drivers; one discovery function
 * serves both as scanner and for running sessions.
 */
#include "Platform/Storage/Paths.h"
#include "Sessions/Agents/AgentDriver.h"
#include "Sessions/Agents/Grok/GrokActivity.h"
#include "Sessions/Agents/Grok/GrokScanner.h"

static std::optional<SessionAgentStatus> status(const AgentSession &card, const QDateTime &activityAt,
                                                const QDateTime &now, DiscoveryCaches &caches)
{
    // The transcript lies directly in the session folder, beside the logs that tell the status.
    return GrokActivity::inferGrokStatus(caches, Paths::parent(card.transcriptPathText()), activityAt, now);
}

constinit const AgentDriver AgentDrivers::grok{
    .scanners = {GrokScanner::discoverGrokFamilySessions},
    .running = GrokScanner::discoverGrokFamilySessions,
    .status = status,
};
