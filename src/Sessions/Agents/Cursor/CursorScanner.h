#pragma once

#include "Sessions/AgentSession.h"

class ScanContext;

/// The sessions of Cursor's agent, in the editor and in a terminal.
namespace CursorScanner {

/// Conversations and their sub-agents, newest first.
QList<AgentSession> findCursorSessionsFromTranscripts(const ScanContext &scan);

/// The sessions of running processes; in a live scan also a card for each open window.
QList<AgentSession> discoverLiveCursorSessions(const ScanContext &scan);
QList<AgentSession> findActiveCursorSessions(const ScanContext &scan);
QList<AgentSession> findOpenCursorWindowSessions(const ScanContext &scan);

/// The better of two cards of one session.
AgentSession preferCursorSession(const AgentSession &a, const AgentSession &b, const QString &home);
QList<AgentSession> mergeOpenCursorWindows(QList<AgentSession> live, const QList<AgentSession> &open,
                                           const QString &home);

} // namespace CursorScanner
