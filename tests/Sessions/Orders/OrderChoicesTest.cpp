#include "Sessions/Orders/OrderChoices.h"

#include "Platform/Facilities/Clock.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(OrderChoices, tellAgentsOfOneProjectApartByWhatTheUserSeesOfThem)
{
    const TestPlatform platform;
    const AgentSession earl{.id = u"claude:1"_s, .source = u"claude"_s, .cwd = u"/home/ann/tea house"_s, .projectName = u"tea house"_s,
                            .recentMessages = {{.isUser = true, .text = u"Slice the lemon"_s}}, .cliPid = 1, .subtitle = u"Earl"_s};
    AgentSession other = earl;
    other.id = u"claude:2"_s;
    other.cliPid = 2;
    other.subtitle = u"live Claude · pid 2"_s;
    other.recentMessages << SessionChatMessage{.text = u"Which lemon shall I slice?"_s};
    other.lastActivity = Platform::current().clock->now();
    EXPECT_EQ(OrderChoices::listed({{.agent = earl}, {.agent = other}}, u"/home/ann"_s),
              u"- tea house (Claude, last asked \"Slice the lemon\", titled \"Earl\", session id claude:1)\n"
              "- tea house (Claude, last asked \"Slice the lemon\", in ~/tea house, waiting for the user, session id claude:2)"_s);
}
