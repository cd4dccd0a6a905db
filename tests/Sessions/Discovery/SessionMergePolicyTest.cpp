#include "Sessions/Discovery/SessionMergePolicy.h"

#include "Sessions/Discovery/SessionCardDeduplication.h"

#include "Support.h"

using namespace Qt::StringLiterals;

static const QString home = u"/home/wren"_s;

static QDateTime at(int seconds)
{
    return QDateTime::fromSecsSinceEpoch(seconds, Qt::UTC);
}

TEST(SessionMergePolicy, takesWhatIsNewerOrOfTheSameTranscript)
{
    const AgentSession existing{.cwd = u"/srv/shop"_s, .projectName = u"tmp"_s, .model = u"kept"_s,
                                .recentMessages = {{}, {}}, .lastActivity = at(100), .transcriptPath = u"/a"_s, .cliPid = 1};
    const struct { QString transcript; int time, mergedTime, messages; bool isBusy; } cases[] = {
        {u"/b"_s, 50, 100, 2, false}, {u"/a"_s, 50, 100, 1, true}, {u"/b"_s, 150, 150, 2, true},
    };
    for (const auto &[transcript, time, mergedTime, messages, isBusy] : cases) {
        const AgentSession discovered{.cwd = home, .projectName = u"shop"_s, .gitBranch = u"main"_s, .model = u"other"_s,
                                      .status = SessionAgentStatus::Running, .recentMessages = {{}},
                                      .lastActivity = at(time), .transcriptPath = transcript, .cliPid = 2};
        const AgentSession expected{.cwd = u"/srv/shop"_s, .projectName = u"shop"_s, .gitBranch = u"main"_s, .model = u"kept"_s,
                                    .status = isBusy ? SessionAgentStatus::Running : SessionAgentStatus::Idle,
                                    .recentMessages = QList<SessionChatMessage>(messages), .lastActivity = at(mergedTime),
                                    .transcriptPath = u"/a"_s, .cliPid = 2};
        EXPECT_EQ(SessionMergePolicy::mergeDiscoveredSessions({existing}, {discovered}, home), QList{expected}) << time;
    }
}

TEST(SessionCardDeduplication, keepsWhatRunsInAFolderOrElseItsLast)
{
    const auto claude = [](const QString &id, const QString &cwd, int time, std::optional<int> pid = {}) {
        return AgentSession{.id = id, .source = u"claude"_s, .cwd = cwd, .lastActivity = at(time), .cliPid = pid};
    };
    const QList cards{claude(u"older"_s, u"/a/"_s, 1), claude(u"last"_s, u"/a"_s, 2), claude(u"x:sub:y"_s, u"/a"_s, 0),
                      claude(u"closed"_s, u"/b"_s, 9), claude(u"runs2"_s, u"/b"_s, 3, 8), claude(u"runs1"_s, u"/b"_s, 3, 7),
                      claude(u"root1"_s, u"/"_s, 5), claude(u"root2"_s, u"/"_s, 4)};
    QStringList ids;
    for (const AgentSession &card : SessionCardDeduplication::recentCards(cards, home))
        ids << card.id;
    EXPECT_EQ(ids.join(u' '), u"root1 root2 runs1 runs2 last x:sub:y"_s);
}
