#pragma once

#include "Sessions/AgentSession.h"

class ScanContext;

/// The sessions of Claude Code.
namespace ClaudeScanner {

/// The sessions that run and those that have left a transcript, one card a session.
QList<AgentSession> discoverClaudeSessions(const ScanContext &scan);

QList<AgentSession> findActiveClaudeSessions(const ScanContext &scan);
QList<AgentSession> findClaudeSessionsFromTranscripts(const ScanContext &scan);

} // namespace ClaudeScanner
