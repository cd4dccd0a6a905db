#pragma once

#include "Sessions/LiveAgentKind.h"

#include <QDateTime>

class ScanContext;

/// A running Vaviru, Pi, Codex or OpenCode.
struct CLIAgentProcess
{
    int pid = 0;
    int parent = 0;
    LiveAgentKind kind = LiveAgentKind::Other;
    bool isInterpreter = false; ///< known by its arguments
    QString cwd;
    std::optional<QDateTime> startedAt;

    /// Those that are sessions: no servers, launchers or sub-agents.
    static QList<CLIAgentProcess> all(const ScanContext &scan);
};
