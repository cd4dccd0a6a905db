#pragma once

#include "Sessions/AgentSession.h"

/// The words on a session's card: without clutter and markup, and none of them twice.
struct SessionCardText
{
    QString title;
    QString subtitle; ///< empty if there is none
    QList<SessionChatMessage> lines; ///< at most two

    static SessionCardText of(const AgentSession &session, const QString &titleOverride, const QString &home);

    /// Without tracking codes, short ids, hexadecimal words and stray separators.
    static QString cleanCardText(QString text);
    /// On one line.
    static QString stripMarkdownNoise(const QString &text);
    static bool isNearDuplicate(const QString &first, const QString &second);
    static QList<SessionChatMessage> cardMessages(const AgentSession &session);
};
