#pragma once

#include "Language/TurnAnswer.h"
#include "Sessions/AgentSession.h"

/// The sessions as text for the user and for the brain. Safe from any thread; an empty query is none. What tells of
/// conversations reads transcripts: not for the main thread.
namespace SessionVoiceControl {

TurnAnswer spokenOverview(const QList<AgentSession> &sessions, qsizetype maxItems);
/// The status of the matching sessions, or of all.
QString updatesBrief(const std::optional<QString> &query, const QList<AgentSession> &sessions);
/// The `projectName` that a planning request is about: by its words, else the hint, else the chat before it.
std::optional<QString> resolvePlanningTarget(const QString &userText, const QList<AgentSession> &sessions,
                                             const QString &priorChatBlob,
                                             const std::optional<QString> &activeProjectHint);

/// The conversation of the best matching session, or of the latest. Reads its transcript.
QString historyBrief(const std::optional<QString> &query, const QList<AgentSession> &sessions, qsizetype limit);
/// What the matching sessions are about, with their conversations. Reads their transcripts.
QString planningBrief(const std::optional<QString> &query, const QList<AgentSession> &sessions,
                      qsizetype messagesPerSession, qsizetype maxSessions);

struct RecapActivity
{
    QString title;
    QString detail;
};

struct RecapOptions
{
    int daysAgo = 0; ///< the first of the `days`
    int days = 1;
    qsizetype maxSessions = 10;
    qsizetype messagesPerSession = 28;
};

/// What was done in all sessions on those days. Reads their transcripts.
QString dayRecapBrief(const QList<AgentSession> &sessions, const QList<RecapActivity> &activityLines,
                      const RecapOptions &options);

} // namespace SessionVoiceControl
