#include "Sessions/Grouping/CLISessionGroupPolicy.h"
#include "Sessions/Grouping/ProjectSessionGroupPolicy.h"
#include "Sessions/Grouping/SessionIslandSlotPolicy.h"

#include "TestCards.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace TestCards;

static QString described(const QList<SessionGroup> &groups)
{
    QStringList lines;
    for (const SessionGroup &group : groups)
        lines << group.header + u": "_s + ids(group.sessions);
    return lines.join(u"; "_s);
}

TEST(CLISessionGroupPolicy, groupsByToolWithTheNewestFirst)
{
    const TestPlatform platform;
    const QList<AgentSession> cards{
        {.id = u"a"_s, .source = u"cursor-cloud"_s},
        {.id = u"b"_s, .source = u"cursor-subagent"_s},
        {.id = u"c"_s, .source = u"opengrok"_s},
        {.id = u"d"_s, .source = u"quor"_s, .lastActivity = now},
        {.id = u"herdr:1"_s, .source = u"claude"_s},
        {.id = u"e"_s, .source = u"claude"_s, .parentSessionId = u"app:herdr"_s},
        {.id = u"f"_s, .source = u"claude"_s, .parentSessionId = u"app:crewhall"_s},
        {.id = u"g"_s, .source = u"claude"_s, .hostAppBundleID = u"com.zuredadev.sand"_s},
        {.id = u"h"_s, .source = u"pilot"_s},
        {.id = u"i"_s, .source = u"pi_agent"_s},
        {.id = u"j"_s, .source = u"vessa-sub"_s},
    };
    EXPECT_EQ(described(CLISessionGroupPolicy::grouped(cards)),
              u"Quor (1): d; Claude (1): herdr:1; Crewhall (1): f; Cursor (2): a b; Herdr (2): herdr:1 e; "
              "Ilvane (1): j; OpenGrok (1): c; Other (1): h; Pi (1): i; Velmora Bot (1): g"_s);
}

TEST(ProjectSessionGroupPolicy, clustersByFolderThenName)
{
    const QList<AgentSession> cards{
        {.id = u"a"_s, .cwd = u"/home/ann/code/app/"_s, .lastActivity = ago(9s)},
        {.id = u"b"_s, .cwd = u" ~/code/App"_s, .lastActivity = ago(1s)},
        {.id = u"c"_s, .cwd = home, .projectName = u" Web "_s, .lastActivity = ago(2s)},
        {.id = u"d"_s, .cwd = u"/"_s, .projectName = u"web"_s, .lastActivity = ago(3s)},
        {.id = u"e"_s, .source = u"pi"_s, .lastActivity = ago(4s)},
        {.id = u"f"_s, .cwd = u"/home/anna"_s, .lastActivity = ago(5s)},
    };
    EXPECT_EQ(ProjectSessionGroupPolicy::clusters(cards, home),
              (QList<ProjectSessionGroupPolicy::Cluster>{
                  {u"path:/home/ann/code/app"_s, u"App"_s, u"~/code/App"_s, {cards[1], cards[0]}},
                  {u"name:web"_s, u"Web"_s, u"~"_s, {cards[2], cards[3]}},
                  {u"id:e"_s, u"Pi"_s, {}, {cards[4]}},
                  {u"path:/home/anna"_s, u"anna"_s, u"/home/anna"_s, {cards[5]}}}));
}

TEST(SessionIslandSlotPolicy, keepsHostedCardsInTheSectionOfTheirHost)
{
    const QList<AgentSession> cards{
        {.id = u"z"_s, .parentSessionId = u"app:herdr"_s},
        {.id = u"y"_s, .parentSessionId = u"app:gone"_s},
        {.id = u"x"_s, .parentSessionId = u"b"_s},
        {.id = u"b"_s, .status = SessionAgentStatus::Running, .lastActivity = now},
        {.id = u"app:herdr"_s, .status = SessionAgentStatus::Running},
    };
    using namespace SessionIslandSlotPolicy;
    EXPECT_EQ(described(feedGroups(cards, u"status"_s)), u"Running (3): b app:herdr z; Idle (2): x y"_s);
    EXPECT_EQ(described(feedGroups(cards, u"status"_s, {u"x"_s})), u"Needs your input (1): x; Running (3): b app:herdr z; Idle (1): y"_s);
    EXPECT_EQ(described(feedGroups(cards, u"Status"_s)), u": b app:herdr x y z"_s);
    EXPECT_TRUE(feedGroups({}, u"all"_s).isEmpty());
}

TEST(SessionIslandSlotPolicy, countsEachStackOnce)
{
    const QList<AgentSession> cards{
        {.id = u"a"_s, .projectName = u"app"_s, .status = SessionAgentStatus::Running},
        {.id = u"b"_s, .projectName = u"app"_s},
        {.id = u"attached"_s, .parentSessionId = u"a"_s},
        {.id = u"x:sub:1"_s, .projectName = u"App"_s},
        {.id = u"x:sub:2"_s, .projectName = u" app"_s},
        {.id = u"v1"_s, .source = u"velmora"_s, .cwd = u"/p"_s},
        {.id = u"v2"_s, .source = u"velmora"_s, .cwd = u"/p"_s},
    };
    using namespace SessionIslandSlotPolicy;
    EXPECT_EQ(realCardCount(cards, u"all"_s, home), 4);
    EXPECT_EQ(realCardCount(cards, u"status"_s, home), 5); // the child is apart from its running parent
    EXPECT_EQ(stackCount(cards, cards, Clustering::ByProject, home), 3);
}
