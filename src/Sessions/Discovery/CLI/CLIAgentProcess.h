#pragma once

#include "Sessions/LiveAgentKind.h"

#include <QDateTime>

class ScanContext;

/// A running agent that has no scanner of its own.
struct CLIAgentProcess
{
    enum class Role {
        Session,
        Helper, ///< started by a Codex of the same folder: a session only if it has begun one
        Server, ///< outlives its session
    };

    int pid = 0;
    QString key; ///< names the process for good: a later one may have the same id
    int parent = 0;
    Role role = Role::Session;
    LiveAgentKind kind = LiveAgentKind::Other;
    bool isInterpreter = false; ///< Node or the like: its arguments tell which agent it runs
    QString cwd;
    QString firstCwd; ///< differs if the folder was renamed since
    std::optional<QDateTime> startedAt;

    /// Without launchers and sub-agents. Helpers are not yet told from sessions.
    static QList<CLIAgentProcess> all(const ScanContext &scan);
};
