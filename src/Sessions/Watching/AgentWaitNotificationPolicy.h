#pragma once

#include <QDateTime>
#include <QHash>
#include <QSet>

#include <optional>

/// What the user is told when a coding agent waits for an answer: once for each stretch of waiting, an episode.
namespace AgentWaitNotificationPolicy {

struct Snapshot
{
    QString sessionId;
    QString sourceLabel;
    QString projectName;
    bool waiting = false;
    QString ask; ///< another one is another episode
    bool isAnswered = false; ///< a question that nobody answers counts as waiting only for a while
    QString words = {}; ///< of the question or request
};

struct Post
{
    QString sessionId;
    QString episodeKey;
    QString title;
    QString body;
};

/// What is remembered of a session that has waited.
struct Memory
{
    int episode = 0;
    int postedEpisode = 0;
    bool wasWaiting = false;
    QString ask;
    int absentPolls = 0;
    QString postedAsk;
    std::optional<QDateTime> lastPostedAt;
};
using State = QHash<QString, Memory>;

/// An episode that can't be posted now is posted by a later call, if it still lasts.
QList<Post> evaluate(const QList<Snapshot> &sessions, bool notificationsEnabled, State &state,
                     const QSet<QString> &suppressSessionIds, const QDateTime &now);

/// Whether the session still waits for the answer that the post was about.
bool lasts(const Post &post, const QList<Snapshot> &sessions, const State &state);

QString clippedProjectName(const QString &projectName);
QString waitingSentence(const QString &sourceLabel, const QString &projectName);

} // namespace AgentWaitNotificationPolicy
