#pragma once

#include "Agent/OrchestratorChatMessage.h"
#include "Sessions/AgentSession.h"
#include "Sessions/Briefs/IslandHotBrief.h"

#include <functional>

/// Condenses the island's cards and chat into a brief.
namespace IslandHotBriefBuilder {

/// What a card does not tell of itself; empty where nothing is known.
struct Lookups
{
    std::function<std::optional<QString>(const AgentSession &)> about;
    std::function<QString(const AgentSession &)> trackedTask;
};

IslandHotBrief build(const QList<AgentSession> &sessions, const QList<OrchestratorChatMessage> &chat,
                     const std::optional<QString> &activeProjectHint, const Lookups &lookups, const QDateTime &now);

/// The sessions that get a line, in their order.
QList<AgentSession> hottest(QList<AgentSession> sessions);
/// The project that the user's newest line names, if any.
std::optional<QString> projectNamedInChat(const QList<OrchestratorChatMessage> &chat,
                                          const QList<AgentSession> &sessions);

} // namespace IslandHotBriefBuilder
