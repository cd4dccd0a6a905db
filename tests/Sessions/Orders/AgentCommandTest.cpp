#include "Sessions/Orders/AgentCommand.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(AgentCommand, isTheWholeOrderOrNone)
{
    const struct { QString order, said, command; } cases[] = {
        {u"/compact"_s, {}, u"/compact"_s},
        {u"Run the /compact command."_s, {}, u"/compact"_s},
        {u"Führe `/clear` aus"_s, {}, u"/clear"_s},
        {u"run /review src/parser.c and its tests"_s, {}, u"/review src/parser.c and its tests"_s},
        {u"/model opus"_s, u"have Claude run /model opus"_s, u"/model opus"_s},
        {u"/model opus"_s, u"switch Claude to Opus"_s, u"/model opus"_s},
        {u"/review the parser"_s, u"have Codex run slash review on the parser"_s, u"/review the parser"_s},
        {u"run /clear and then fix the test"_s, {}, {}},
        {u"/login returns 500"_s, u"tell Claude /login returns 500"_s, {}},
        {u"/etc/hosts"_s, {}, {}},
        {u"run /usr/bin/make"_s, {}, {}},
        {u"run /compact\nthen fix the test"_s, {}, {}},
        {u"!ls"_s, {}, {}},
    };
    for (const auto &[order, said, command] : cases)
        EXPECT_EQ(AgentCommand::in(order, said), command) << order.toStdString();
}

TEST(AgentCommand, isHeldBackWhereAnotherMayRunInItsPlace)
{
    using enum LiveAgentKind;
    EXPECT_TRUE(AgentCommand::mayRunAnother(OpenCode, u"/vim"_s)); // it would take back what was done last
    EXPECT_FALSE(AgentCommand::mayRunAnother(OpenCode, u"/compact"_s));
    EXPECT_FALSE(AgentCommand::mayRunAnother(OpenCode, u"/deploy staging"_s));
    EXPECT_FALSE(AgentCommand::mayRunAnother(Claude, u"/vim"_s));
}
