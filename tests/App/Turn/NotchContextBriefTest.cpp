#include "App/Turn/NotchContextBrief.h"

#include "App/Activity/ActivityState.h"
#include "Sessions/Stores/SessionIslandPrefs.h"

#include "TestAgents.h"
#include "TurnStage.h"

using namespace Qt::StringLiterals;

TEST(NotchContextBrief, ourOwnOrdersHideNoAgent)
{
    TestAgents agents;
    QList<AgentSession> cards;
    for (int order = 0; order < 20; ++order)
        cards << AgentSession{.id = u"vessa:hand:%1"_s.arg(order), .source = u"vessa"_s, .projectName = u"Handoff"_s};
    for (int agent = 0; agent < 8; ++agent)
        cards << AgentSession{.id = u"codex:%1"_s.arg(agent), .source = u"codex"_s, .projectName = u"harbour"_s, .recentMessages = {{.isUser = true, .text = u"oil gate %1"_s.arg(agent)}}};
    const QString question = u"Which gate shall I oil?\n1. The one in the north: %1\n2. The one in the south."_s.arg(u"it is stuck, "_s.repeated(40));
    cards.last().recentMessages = {{.text = question}};
    cards.last().lastActivity = agents.platform.clock->now();
    cards[25].cliPid = 5;
    cards.last().cliPid = 7;
    cards << AgentSession{.id = u"codex:hidden"_s, .source = u"codex"_s, .projectName = u"quay"_s};
    SessionIslandPrefs::shared().hide({u"codex:hidden"_s});
    agents.sessions.setAgentSessions(cards);
    SessionIslandPrefs::shared().setCustomTitle(u"codex:6"_s, u"speller"_s);

    const QString brief = wait(notchContextBrief(agents.app));
    EXPECT_LT(brief.indexOf(u"id=codex:7 "_s), brief.indexOf(u"id=codex:0 "_s)) << "whoever waits comes first";
    EXPECT_LT(brief.indexOf(u"id=codex:5 "_s), brief.indexOf(u"id=codex:0 Codex harbour — ended"_s));
    for (int agent = 0; agent < 8; ++agent)
        EXPECT_TRUE(brief.contains(u"id=codex:%1 "_s.arg(agent)));
    EXPECT_TRUE(brief.contains(u"(8 parent, 0 subagent"_s));
    EXPECT_TRUE(brief.contains(u"id=codex:6 Codex harbour, called \"speller\""_s));
    EXPECT_TRUE(brief.contains(u"last asked \"oil gate 3\""_s));
    EXPECT_TRUE(brief.contains(question.simplified())) << "the user is to choose";
}

TEST(NotchContextBrief, tellsNothingThatWasSaidToAnotherBrain)
{
    TurnStage stage;
    stage.script({Brain::says("Everest, then K2.")});
    stage.app->activity()->pushActivity(ActivityKind::Voice, u"You"_s, u"which mountains are the tallest?"_s);
    stage.ask("which mountains are the tallest?");
    const QString brief = wait(notchContextBrief(*stage.app));
    EXPECT_FALSE(brief.contains("mountains"_L1) || brief.contains("Everest"_L1)) << brief.toStdString();
}
