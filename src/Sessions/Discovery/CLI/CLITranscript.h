#pragma once

#include "Sessions/Agents/Codex/CodexCall.h"
#include "Sessions/SessionAgentStatus.h"
#include "Sessions/SessionChatMessage.h"

#include <QDateTime>

/// What a session file tells, read from its two ends.
struct CLITranscript
{
    static constexpr qint64 window = 96 * 1024; ///< at each end: Codex begins with some 20 kB of instructions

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

    /// An empty text says nothing new.
    static void setIfNamed(std::optional<QString> &member, const QJsonValue &value);
    void append(SessionChatMessage message);
    /// Once the agent has read some files, the user's prompt lies far back. `member` is where a line has its message.
    void addEarlierPrompt(const QString &path, QLatin1StringView member);
};
