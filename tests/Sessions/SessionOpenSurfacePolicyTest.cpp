#include "Sessions/SessionOpenSurfacePolicy.h"

#include "FakeProcesses.h"
#include "TestCards.h"

using namespace Qt::StringLiterals;
using namespace TestCards;

TEST(SessionOpenSurfacePolicy, keepsWhatTheUserCanStillReach)
{
    FakeProcesses processes;
    processes.running = {{10, {u"/usr/bin/node"_s}},
                         {11, {u"/usr/bin/bash"_s}},
                         {13, {u"/opt/codex/bin/codex"_s}},
                         {15, {u"/home/wren/.local/share/cursor-agent/versions/2026.10/node"_s}},
                         {14, {u"/opt/codex/bin/codex"_s, QStringList{u"codex"_s, u"app-server"_s}}}};
    const QString claude = u"claude"_s, codex = u"codex"_s;
    const QList<AgentSession> cards{
        {.id = u"runs"_s, .source = claude, .cliPid = 10},
        {.id = u"shell"_s, .source = claude, .cliPid = 11},
        {.id = u"ended"_s, .source = claude, .cliPid = 12},
        {.id = u"titled"_s, .source = claude, .projectName = u"atlas"_s},
        {.id = u"open"_s, .source = codex, .cliPid = 11, .subtitle = u"Open Window"_s},
        {.id = u"busy"_s, .source = codex, .status = SessionAgentStatus::Running, .cliPid = 11},
        {.id = u"closed"_s, .source = codex, .projectName = u"atlas"_s, .cliPid = 11},
        {.id = u"terminal"_s, .source = codex, .cliPid = 13},
        {.id = u"cursor"_s, .source = u"cursor"_s, .cliPid = 15},
        {.id = u"served"_s, .source = codex, .cliPid = 14},
        {.id = u"app:x"_s, .source = claude, .cliPid = 10},
        {.id = u"x:sub:1"_s, .source = claude, .cliPid = 10},
        {.id = u"mate"_s, .source = claude, .cliPid = 10, .parentSessionId = u"app:crewhall"_s},
        {.id = u"herdr:1"_s, .source = claude, .parentSessionId = u"app:herdr"_s},
    };
    const TerminalWindowLiveness::Evidence evidence{.scan = {.titles = {u"atlas - claude"_s}}};
    EXPECT_EQ(ids(SessionOpenSurfacePolicy::openSurfaces(cards, evidence, processes)), u"runs open busy terminal cursor mate herdr:1"_s);
}
