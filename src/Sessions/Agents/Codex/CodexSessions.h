#pragma once

#include "Sessions/Discovery/CLI/CLIAgentSessions.h"

/// The session files of Codex, and which Codex has which.
namespace CodexSessions {

QList<StampedFile> files(LiveAgentKind kind, const ScanContext &scan);

RunningCards cardsOf(LiveAgentKind kind, const QList<CLIAgentProcess> &all, const ScanContext &scan);

} // namespace CodexSessions
