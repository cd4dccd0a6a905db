#include "Sessions/Orders/AgentCommand.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(AgentCommand, isTheWholeOrderOrNone)
{
    for (const QString &command : {u"/compact"_s, u"/model opus"_s, u"/review src/parser.c"_s})
        EXPECT_TRUE(AgentCommand::isOne(command)) << command.toStdString();
    for (const QString &request : {u"/login returns 500"_s, u"/etc/hosts"_s, u"/compact\nthen fix the test"_s, u"run /compact"_s, u"!ls"_s})
        EXPECT_FALSE(AgentCommand::isOne(request)) << request.toStdString();
}

TEST(AgentCommand, isHeldBackWhereAnotherMayRunInItsPlace)
{
    using enum LiveAgentKind;
    EXPECT_TRUE(AgentCommand::mayRunAnother(OpenCode, u"/vim"_s)); // OpenCode would run "/undo"
    EXPECT_FALSE(AgentCommand::mayRunAnother(OpenCode, u"/compact"_s));
    EXPECT_FALSE(AgentCommand::mayRunAnother(OpenCode, u"/deploy staging"_s));
    EXPECT_FALSE(AgentCommand::mayRunAnother(Claude, u"/vim"_s));
}
