#pragma once

#include <QDateTime>
#include <QString>

/// A session of a coding agent that never took place.
struct MadeUpSession
{
    enum class Tool { ClaudeCode, Cursor, Grok, OpenGrok, OpenCode, Codex, Pi };
    /// How the last turn ends. Tools whose files can't show a wait look as if they worked.
    enum class Doing { Resting, Working, Waiting };

    Tool tool = Tool::ClaudeCode;
    QString id;
    QString folder;
    QDateTime lastActive;
    Doing doing = Doing::Resting;
    QString title = QStringLiteral("Count the beans");
    QString prompt = QStringLiteral("How many kinds of beans are in the list?");
    QString answer = QStringLiteral("There are seven kinds.");
    qint64 bytes = 0; ///< earlier turns fill the transcript up to about this size
};
