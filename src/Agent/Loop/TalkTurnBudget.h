#pragma once

#include "Language/TurnAnswer.h"
#include "Voice/Brains/ChatCompletionsClient.h"

#include <QStringList>

#include <optional>

/// How far one turn may go with tools.
class TalkTurnBudget
{
public:
    struct Stop
    {
        TurnAnswer answer;
        QString status; ///< may be empty
    };

    /// Too long for a turn: such a call ends it, so no brain is offered that tool.
    static bool isParkable(const QString &tool);

    /// Why these calls are not to run. Rounds count from 1; ask once for each.
    std::optional<Stop> stopBefore(const QList<ChatCompletionsClient::ToolCall> &calls, int round);
    /// The last calls have changed something, as a command may. What was looked at before is worth another look.
    void noteChange();

private:
    QStringList m_steps; ///< the signatures of the rounds that have run
    QStringList m_looks; ///< of those since the last step that only read
};
