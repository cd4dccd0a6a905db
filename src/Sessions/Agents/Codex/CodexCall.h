#pragma once

#include <QDateTime>
#include <QJsonObject>

/// A call of a tool in a session file of Codex. Most models call their tools from a script, the others one by one.
struct CodexCall
{
    enum class Kind {
        Work,
        Approval, ///< waits for the user's approval; nothing is written when they give it
        Patch, ///< takes a moment, unless it waits for an approval
        Question,
        QuestionAside, ///< the turn goes on without the answer
    };

    Kind kind = Kind::Work;
    QString words; ///< what the user is asked
    QDateTime at;
    QString action = {}; ///< the command or patch that may wait for an approval, in full; empty if that isn't known

    static CodexCall of(const QJsonObject &line);
    /// `words` and `action`.
    QString request() const { return (words + u'\n' + action).trimmed(); }
};
