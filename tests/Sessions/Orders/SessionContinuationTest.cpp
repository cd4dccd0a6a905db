#include "Sessions/Orders/SessionContinuation.h"

#include "TestAgents.h"

using namespace Qt::StringLiterals;

TEST(SessionContinuation, theCardOfAnEarlierOrderHidesNoAgent)
{
    const TestAgents agents;
    const QString acme = u"/home/ann/acme"_s;
    const AgentSession root{.id = u"claude:1"_s, .source = u"claude"_s, .cwd = acme, .projectName = u"acme"_s, .cliPid = 1, .projectFolder = acme};
    const AgentSession order{.id = u"vessa:hand:0001"_s, .source = u"vessa"_s, .projectName = u"Ilvane · Handoff"_s, .subtitle = u"Claude · acme"_s};
    const auto found = SessionVoiceControl::addressees(u"claude acme"_s, {order, root});
    ASSERT_EQ(found.size(), 1);
    EXPECT_EQ(found[0].id, root.id);
}
