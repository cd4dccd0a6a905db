#include "Sessions/AgentActivityProbe.h"

#include "Home/GeneratedHome.h"
#include "Support.h"
#include "TestScan.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Tool = MadeUpSession::Tool;
using Doing = MadeUpSession::Doing;
using enum SessionAgentStatus;

TEST(AgentActivityProbe, listsTheMainSessionsThatWorkNow)
{
    TestScan desk;
    GeneratedHome generated(desk.home);
    const QDateTime now = desk.ago(0s), old = desk.ago(1h);
    const auto busyCard = [&](const QString &id, Tool tool, Doing doing, const QDateTime &lastActivity) {
        const QString path = generated.add({.tool = tool, .id = id, .folder = u"/srv/shop"_s, .lastActive = desk.ago(5s), .doing = doing});
        return AgentSession{.id = id, .source = id.section(u'-', 0, 0), .status = Processing, .lastActivity = lastActivity, .transcriptPath = path};
    };
    const QList<AgentSession> sessions{
        busyCard(u"grok-works"_s, Tool::Grok, Doing::Working, old),
        busyCard(u"grok-rests"_s, Tool::Grok, Doing::Resting, now),
        busyCard(u"cursor-works"_s, Tool::Cursor, Doing::Working, old),
        busyCard(u"cursor-rests"_s, Tool::Cursor, Doing::Resting, now),
        busyCard(u"claude-trusted"_s, Tool::ClaudeCode, Doing::Resting, old),
        {.id = u"stale"_s, .status = Running, .lastActivity = desk.ago(91s)},
        {.id = u"t3"_s, .source = u"t3"_s, .status = Processing, .lastActivity = old, .cliPid = 7},
        {.id = u"t3-gone"_s, .source = u"t3"_s, .status = Processing, .lastActivity = old, .cliPid = 0},
        {.id = u"persona"_s, .source = u"vessa"_s, .status = Running, .lastActivity = now},
        {.id = u"app:team"_s},
        {.id = u"app:empty"_s},
        {.id = u"child"_s, .status = Running, .lastActivity = desk.ago(90s), .parentSessionId = u"app:team"_s},
    };
    EXPECT_EQ(AgentActivityProbe::activeAgentIDs(sessions, now, 90s, desk.caches).join(u' '),
              u"app:team claude-trusted cursor-works grok-works t3"_s);
    EXPECT_FALSE(AgentActivityProbe::inferredStatus(sessions[4], now, desk.caches));
    EXPECT_EQ(AgentActivityProbe::latestActivityDate(sessions[4]), desk.ago(5s));
    EXPECT_EQ(AgentActivityProbe::latestActivityDate(sessions[1]), now);
}
