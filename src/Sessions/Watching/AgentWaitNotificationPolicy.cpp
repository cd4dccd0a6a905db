/*
 * Turns successive snapshots of the sessions into notifications, at most one for each episode of
 * waiting. The caller keeps the State and passes it to each evaluate, which counts episodes, picks
 * those due and then forgets sessions long absent. The episode key put into a post lets lasts tell
 * later whether that same episode is still the current one.
 */
#include "Sessions/Watching/AgentWaitNotificationPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace AgentWaitNotificationPolicy;

constexpr qint64 secondsBetweenPosts = 60;
constexpr qsizetype longestAsk = 300;
constexpr int absencesUntilForgotten = 6; // a card may blink out for a refresh or two

// Session "s1" in its second episode gives "s1#2".
static QString episodeKey(const QString &sessionId, const Memory &memory)
{
    return sessionId + u'#' + QString::number(memory.episode);
}

static void rememberAbsences(const QList<Snapshot> &sessions, State &state)
{
    for (auto memory = state.begin(); memory != state.end();) {
        const bool isSeen = std::ranges::find(sessions, memory.key(), &Snapshot::sessionId) != sessions.end();
        memory->absentPolls = isSeen ? 0 : memory->absentPolls + 1;
        // The sixth absence in a row erases the memory; a session that returns before that keeps
        // its episode count.
        memory = memory->absentPolls < absencesUntilForgotten ? std::next(memory) : state.erase(memory);
    }
}

QList<Post> AgentWaitNotificationPolicy::evaluate(const QList<Snapshot> &sessions, bool notificationsEnabled,
                                                  State &state, const QSet<QString> &suppressSessionIds,
                                                  const QDateTime &now)
{
    QList<Post> posts;
    for (const Snapshot &session : sessions) {
        // A session that has not waited gets no memory, which the lookup below would otherwise
        // create.
        if (!session.waiting && !state.contains(session.sessionId))
            continue;
        Memory &memory = state[session.sessionId];
        // Must precede the two assignments below, which overwrite what it compares. Waiting with
        // ask A is episode 1, a change to B is 2, and a pause followed by B again is 3.
        if (session.waiting && (!memory.wasWaiting || memory.ask != session.ask))
            ++memory.episode;
        memory.ask = session.ask;
        memory.wasWaiting = session.waiting;

        const bool isDue = session.waiting && memory.postedEpisode != memory.episode;
        // Only the same ask is held back for a minute; another one is posted at once.
        const bool isTooSoon = memory.postedAsk == session.ask && memory.lastPostedAt
            && now >= *memory.lastPostedAt // else the clock was set back
            && now < memory.lastPostedAt->addSecs(secondsBetweenPosts);
        if (!isDue || isTooSoon || !notificationsEnabled || suppressSessionIds.contains(session.sessionId))
            continue;
        // Set only on posting, so an episode held back by any check above stays due for a later
        // call.
        memory.postedEpisode = memory.episode;
        memory.postedAsk = session.ask;
        memory.lastPostedAt = now;
        posts << Post{session.sessionId, episodeKey(session.sessionId, memory), u"Needs your input"_s,
                      waitingSentence(session.sourceLabel, session.projectName) + u'\n'
                          + Text::clipped(session.words, longestAsk)};
    }
    rememberAbsences(sessions, state);
    return posts;
}

// A session missing from the list keeps its post while its memory lasts. Once forgotten, its
// episode reads 0, which matches no post, as they start at 1. A wait that ended without an answer
// also keeps its post until a new episode begins.
bool AgentWaitNotificationPolicy::lasts(const Post &post, const QList<Snapshot> &sessions, const State &state)
{
    const auto session = std::ranges::find(sessions, post.sessionId, &Snapshot::sessionId);
    return (session == sessions.end() || !session->isAnswered)
        && episodeKey(post.sessionId, state.value(post.sessionId)) == post.episodeKey;
}

QString AgentWaitNotificationPolicy::clippedProjectName(const QString &projectName)
{
    return Text::clippedLine(projectName, 80);
}

QString AgentWaitNotificationPolicy::waitingSentence(const QString &sourceLabel, const QString &projectName)
{
    return u"%1 on %2 is waiting for you."_s.arg(sourceLabel, clippedProjectName(projectName));
}
