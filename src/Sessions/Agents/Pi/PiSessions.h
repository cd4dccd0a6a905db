#pragma once

#include "Sessions/Discovery/CLI/CLIAgentSessions.h"

/// The session files of Pi, and which Pi has which.
namespace PiSessions {

QList<StampedFile> files(LiveAgentKind kind, const ScanContext &scan);

RunningCards cardsOf(LiveAgentKind kind, const QList<CLIAgentProcess> &all, const ScanContext &scan);

} // namespace PiSessions
