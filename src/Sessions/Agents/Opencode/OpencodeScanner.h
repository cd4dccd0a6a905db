#pragma once

#include "Sessions/Discovery/CLI/CLIAgentSessions.h"

#include <QHash>
#include <QProcessEnvironment>

/// The sessions in OpenCode's database.
namespace OpencodeScanner {

/// Newest first.
QList<AgentSession> findOpencodeSessionsFromDB(const ScanContext &scan);

/// Where an OpenCode with that environment keeps its sessions.
QString databasePath(const QString &home, const QProcessEnvironment &environment);

struct Conversations
{
    QHash<int, AgentSession> byPid; ///< however old they are
    QList<AgentSession> unclear; ///< those that one of several agents may have, each with one of these
};

Conversations conversationsOf(const QList<CLIAgentProcess> &agents, const ScanContext &scan);

/// The cards of the OpenCodes among all agents that run.
RunningCards runningCards(LiveAgentKind kind, const QList<CLIAgentProcess> &all, const ScanContext &scan);

/// None for the title that a session has until it gets a real one.
std::optional<QString> cleanOpencodeTitle(const QString &title);

} // namespace OpencodeScanner
