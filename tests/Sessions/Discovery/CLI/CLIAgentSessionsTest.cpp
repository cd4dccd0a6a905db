#include "Sessions/Discovery/CLI/CLIAgentSessions.h"

#include "FakeWindows.h"
#include "Home/GeneratedHome.h"
#include "Support.h"
#include "TestScan.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Tool = MadeUpSession::Tool;
using Doing = MadeUpSession::Doing;

struct CLIAgentSessionsTest : testing::Test, TestScan
{
    const QString codex = u"/opt/npm/vendor/bin/codex"_s, node = u"/usr/bin/node"_s, shop = u"/srv/shop"_s;
    GeneratedHome generated{home};

    FakeProcesses::Process &run(int pid, const QString &executable, const QStringList &arguments = {})
    {
        return processes.running[pid] = {executable, arguments, shop, {.parent = 1, .startedAt = ago(1h)}};
    }
    QList<AgentSession> cards() { return CLIAgentSessions::findAllCLIAgentSessions(context()); }
    QString ids()
    {
        QStringList ids;
        for (const AgentSession &card : cards())
            ids << card.id;
        return ids.join(u' ');
    }
};

TEST_F(CLIAgentSessionsTest, knowsAgentsByExecutableOrArguments)
{
    run(4660, u"/home/a/.local/bin/vaviru"_s);
    run(4661, u"/home/a/.vaviru/gateway/run"_s);
    run(10, node, {u"node"_s, u"/tools/Codex-cli/main.js"_s});
    run(11, node, {u"node"_s, u"server.js"_s, u"pi"_s});
    run(12, u"/x/bin/codex-code-mode-host"_s);
    run(13, u"/usr/local/bin/pipewire"_s);
    run(14, node, {u"pi"_s});
    run(15, codex).folder = u"/srv/shop/.claude/worktrees/agent-3"_s;
    run(16, codex).folder.clear(); // has just ended
    run(17, codex).folder = home;
    run(18, node, {u"node"_s, u"/usr/bin/pi"_s}); // is still starting
    run(70000, u"/usr/local/bin/pi"_s);
    EXPECT_EQ(ids(), u"codex:000a-10 pi:000e-14 pi:0012-18 vaviru:1234-4660 pi:1170-70000"_s);
}

TEST_F(CLIAgentSessionsTest, namesACardAfterItsTeammateOrFolder)
{
    run(10, codex);
    run(11, codex).folder = u"/srv/Downloads"_s;
    run(12, codex, {u"codex"_s, u"You are Kestrel, the reviewer"_s});
    QStringList names;
    for (const AgentSession &card : cards())
        names << card.projectName + u" | "_s + card.subtitleText();
    EXPECT_EQ(names, (QStringList{u"shop | live Codex · pid 10"_s, u"Codex · Downloads | live Codex · pid 11"_s,
                                  u"Kestrel | You are Kestrel, Crewhall."_s}));
}

TEST_F(CLIAgentSessionsTest, aCodexSessionIsOneCardAndEndsWithItsTerminal)
{
    run(10, node, {u"node"_s, u"/usr/local/bin/codex"_s});
    run(11, codex).status.parent = 10;
    run(12, codex, {u"codex"_s, u"app-server"_s, u"daemon"_s});
    run(13, u"/usr/bin/bash"_s).status.parent = 11;
    run(14, codex).status.parent = 13;
    generated.add({.tool = Tool::Codex, .id = u"a"_s, .folder = shop, .lastActive = ago(1s), .doing = Doing::Waiting});
    processes.running[14].status.startedAt = ago(-20s);
    EXPECT_EQ(ids(), u"codex:000b-11"_s);

    for (const int pid : {10, 11, 13, 14})
        processes.running.remove(pid);
    for (const auto wait : {0s, 1200s}) {
        platform.time().advance(wait);
        const QList<AgentSession> closed = cards();
        ASSERT_EQ(closed.size(), 1);
        EXPECT_EQ(closed[0].subtitle, u"recent Codex"_s);
        EXPECT_FALSE(closed[0].cliPid || closed[0].recentMessages.last().pendingBlockingTool);
    }
    platform.time().advance(1s);
    EXPECT_EQ(ids(), u""_s);
}

TEST_F(CLIAgentSessionsTest, aClosedSessionTellsWhetherItsTerminalIsOpen)
{
    platform.use<FakeWindows>(platform.windows).windows = {{.ownerPid = 7, .ownerName = u"XTerm"_s, .title = u"shop — codex"_s}};
    run(10, codex);
    run(11, codex).folder = u"/srv/mill"_s;
    cards();
    processes.running.clear();
    QStringList subtitles;
    for (const AgentSession &card : cards())
        subtitles << card.subtitleText();
    EXPECT_EQ(subtitles, (QStringList{u"open window · Codex"_s, u"recent Codex"_s}));
}

TEST_F(CLIAgentSessionsTest, helpersOfCodexAreNoSessionsAndTakeNone)
{
    const QString resumed = write(u".codex/sessions/2026/01/02/rollout-a.jsonl"_s,
        R"({"type":"session_meta","payload":{"cwd":"/srv/shop","timestamp":"2001-01-02T10:00:00Z"}})", 1s);
    run(10, codex);
    run(11, codex).status = {.parent = 10, .startedAt = ago(5s)};
    run(12, codex, {u"codex"_s, u"app-server"_s, u"daemon"_s});
    run(13, codex).status = {.parent = 12, .startedAt = ago(5s)};
    EXPECT_EQ(ids(), u"codex:000a-10"_s);
    EXPECT_EQ(cards().first().transcriptPath, resumed);
}

TEST_F(CLIAgentSessionsTest, tellsWhatCodexAndPiDo)
{
    const struct { Tool tool; Doing doing; bool isBusy, waits; } cases[] = {
        {Tool::Codex, Doing::Resting, false, false}, {Tool::Codex, Doing::Working, true, false},
        {Tool::Codex, Doing::Waiting, false, true},  {Tool::Pi, Doing::Resting, false, false},
        {Tool::Pi, Doing::Working, true, false},
    };
    int pid = 10;
    for (const auto &[tool, doing, isBusy, waits] : cases) {
        SCOPED_TRACE(++pid);
        const MadeUpSession session{.tool = tool, .id = QString::number(pid), .folder = u"/srv/a.b %1"_s.arg(pid),
                                    .lastActive = ago(5s), .doing = doing, .bytes = 300'000};
        const QString transcript = generated.add(session);
        (tool == Tool::Pi ? run(pid, node, {u"pi"_s}) : run(pid, codex)).folder = session.folder;

        const AgentSession card = cards().last();
        ASSERT_EQ(card.transcriptPath, transcript);
        EXPECT_EQ(card.lastActivity, session.lastActive);
        EXPECT_TRUE(card.model);
        EXPECT_EQ(card.isBusy(), isBusy);
        EXPECT_TRUE(card.recentMessages.contains(SessionChatMessage{.isUser = true, .text = session.prompt}));
        EXPECT_EQ(card.recentMessages.last().pendingBlockingTool, waits);
    }
}

TEST_F(CLIAgentSessionsTest, givesEachProcessOfAFolderItsOwnSession)
{
    const auto session = [&](const QString &name, std::chrono::seconds begun, std::chrono::seconds written) {
        const QString header = uR"({"type":"session","cwd":"/srv/shop","timestamp":"%1"})"_s.arg(ago(begun).toString(Qt::ISODate));
        return write(u".pi/agent/sessions/--srv-shop--/%1.jsonl"_s.arg(name), header.toUtf8(), written);
    };
    const auto transcripts = [&] {
        QStringList paths;
        for (const AgentSession &card : cards())
            paths << card.transcriptPathText();
        return paths;
    };
    run(10, node, {u"pi"_s});
    run(11, node, {u"pi"_s}).status.startedAt = ago(10min);
    session(u"yesterday"_s, 24h, 23h);
    const QString first = session(u"first"_s, 50min, 1s);
    EXPECT_EQ(transcripts(), (QStringList{first, {}}));

    const QString resumed = session(u"yesterday"_s, 24h, 0s);
    EXPECT_EQ(transcripts(), (QStringList{first, resumed}));

    processes.running.remove(11);
    run(12, node, {u"pi"_s}).status.startedAt = ago(0s);
    EXPECT_EQ(ids(), u"pi:000a-10 pi:000c-12"_s);
}

TEST_F(CLIAgentSessionsTest, givesTheFirstOpenCodeOfAFolderItsSession)
{
    run(10, u"/x/.opencode/bin/opencode"_s);
    run(11, u"/x/.opencode/bin/opencode"_s);
    EXPECT_EQ(ids(), u"opencode:000a-10 opencode:000b-11"_s);

    platform.time().advance(5s);
    generated.add({.tool = Tool::OpenCode, .id = u"ses_1"_s, .folder = shop, .lastActive = ago(1s)});
    EXPECT_EQ(ids(), u"opencode:ses_1 opencode:000b-11"_s);
    EXPECT_EQ(cards().first().subtitle, MadeUpSession().title);
}
