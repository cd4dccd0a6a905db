#pragma once

#include "Sessions/Discovery/CLI/CodexCall.h"
#include "Sessions/SessionAgentStatus.h"
#include "Sessions/SessionChatMessage.h"

#include <QDateTime>

/// What the session file of Codex or Pi tells, read from its two ends.
struct CLITranscript
{
    QString cwd;
    QString lastCwd; ///< of the last turn: Codex may take up a session in another folder
    QDateTime begunAt;
    bool isSubagent = false; ///< begun by another session
    bool isUnattended = false; ///< begun by `codex exec`
    std::optional<QString> model;
    std::optional<QString> title;
    QList<SessionChatMessage> messages; ///< the last few, oldest first
    SessionAgentStatus status = SessionAgentStatus::Idle; ///< if its process still runs

    /// A call without an output yet, which may wait for the user. `CodexWait` tells by the processes whether it does.
    std::optional<CodexCall> heldCall;

    static CLITranscript ofCodex(const QString &path);
    static CLITranscript ofPi(const QString &path);
};
