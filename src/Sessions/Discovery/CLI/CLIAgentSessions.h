#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/Discovery/CLI/TranscriptOwners.h"

#include <QSet>

/// The cards of agents that run.
struct RunningCards
{
    QList<AgentSession> cards;
    QSet<QString> unclear; ///< transcripts that one of several agents may have
};

/// The sessions of agents that are found by their processes.
namespace CLIAgentSessions {

/// A card for each running agent.
QList<AgentSession> runningCards(const ScanContext &scan);
/// The running agents' cards, and those of sessions that were closed as far back as the scan looks.
QList<AgentSession> findAllCLIAgentSessions(const ScanContext &scan);

/// The files with JSON lines below the `conversations` of that agent.
QList<StampedFile> filesBelowFolder(LiveAgentKind kind, const ScanContext &scan);
/// Cards of the agents of a kind, each with the session of its folder that was written since it began.
RunningCards cardsByFolder(LiveAgentKind kind, const QList<CLIAgentProcess> &all, const ScanContext &scan);
/// Cards of agents whose sessions are known.
RunningCards cardsWith(const QList<CLIAgentProcess> &processes, const TranscriptOwners::Found &sessions,
                       const ScanContext &scan);

/// What is known of an agent by its process alone.
AgentSession processCard(const CLIAgentProcess &process, const ScanContext &scan);
/// Stands in a card's id for what the agent calls its session.
QString processKey(int pid);
/// How the subtitle of such a card begins: "live Codex · pid ".
QString processSubtitlePrefix(LiveAgentKind kind);

} // namespace CLIAgentSessions
