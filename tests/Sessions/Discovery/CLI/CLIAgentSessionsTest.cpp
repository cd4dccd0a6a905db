#include "Sessions/Discovery/CLI/CLIAgentSessions.h"

#include "Sessions/Agents/Opencode/OpencodeScanner.h"

#include "FakeTerminals.h"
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
    /// Ends all agents, and forgets what earlier scans have found.
    void startAfresh()
    {
        processes.running.clear();
        std::destroy_at(&caches);
        std::construct_at(&caches);
    }
    QList<AgentSession> cards() { return CLIAgentSessions::findAllCLIAgentSessions(context()); }
    QString ids()
    {
        QStringList ids;
        for (const AgentSession &card : cards())
            ids << card.id;
        return ids.join(u' ');
    }
    /// Makes a session of Pi, and gives its file.
    QString session(const QString &name, std::chrono::seconds begun, std::chrono::seconds written,
                    std::optional<std::chrono::seconds> prompted = {}, const char *prompt = "Count the beans")
    {
        const auto line = [](const char *text, const QDateTime &time) { return QByteArray(text).replace("NOW", time.toString(Qt::ISODateWithMs).toUtf8()) + '\n'; };
        return write(u".pi/agent/sessions/--srv-shop--/%1.jsonl"_s.arg(name),
                     line(R"({"type":"session","cwd":"/srv/shop","timestamp":"NOW"})", ago(begun))
                         + line(R"({"type":"message","timestamp":"NOW","message":{"role":"user","content":"PROMPT"}})", ago(prompted.value_or(written))).replace("PROMPT", prompt)
                         + line(R"({"type":"message","timestamp":"NOW","message":{"role":"assistant","content":"Twelve."}})", ago(written)), written);
    }
    static QString id(int day) { return u"01a2b31c-8dbf-7f42-bf48-4b8d7608cb0%1"_s.arg(day); }
    /// Makes the lock that Codex writes when it opens a session.
    void open(int day, std::chrono::seconds age) { write(u".codex/thread-writer-locks/%1.lock"_s.arg(id(day)), {}, age); }
    /// Makes a session of Codex, and gives its file.
    QString conversation(int day, std::chrono::seconds begun, std::chrono::seconds written)
    {
        open(day, begun);
        return write(u".codex/sessions/2026/01/0%1/rollout-%2.jsonl"_s.arg(QString::number(day), id(day)),
                     R"({"type":"session_meta","payload":{"cwd":"/srv/shop","timestamp":")" + ago(begun).toString(Qt::ISODate).toUtf8() + "\"}}\n"
                     R"({"timestamp":")" + ago(written).toString(Qt::ISODateWithMs).toUtf8()
                         + R"(","payload":{"type":"message","role":"user","content":"Count the beans"}})", written);
    }
    QString shown(int pid)
    {
        for (const AgentSession &card : cards()) {
            if (card.cliPid == pid)
                return card.transcriptPathText();
        }
        return u"no card"_s;
    }
    QStringList transcripts()
    {
        QStringList paths;
        for (const AgentSession &card : cards())
            paths << card.transcriptPathText();
        return paths;
    }
};

TEST_F(CLIAgentSessionsTest, knowsAgentsByExecutableOrArguments)
{
    run(4660, u"/home/a/.local/bin/vaviru"_s);
    run(4661, u"/home/a/.vaviru/gateway/run"_s);
    run(10, node, {u"node"_s, u"/tools/Codex-cli/main.js"_s});
    run(11, node, {u"node"_s, u"server.js"_s, u"pi"_s});
    run(12, u"/x/bin/codex-code-mode-host"_s);
    run(19, u"/usr/bin/python3.11"_s, {u"python3"_s, u"-u"_s, u"train.py"_s, u"--data"_s, u"codex"_s});
    run(13, u"/usr/local/bin/pipewire"_s);
    run(14, node, {u"pi"_s});
    run(15, codex).folder = u"/srv/shop/.claude/worktrees/agent-3"_s;
    run(16, codex).folder.clear(); // has just ended
    run(17, codex).folder = home;
    run(18, node, {u"node"_s, u"/usr/bin/pi"_s}); // is still starting
    run(20, node, {u"pi"_s}).status.parent = 14; // is about to run a command
    run(70000, u"/usr/local/bin/pi"_s);
    EXPECT_EQ(ids(), u"codex:000a-10 vaviru:1234-4660 pi:000e-14 pi:0012-18 pi:1170-70000"_s);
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
    EXPECT_EQ(ids(), u""_s); // the script only starts Codex, and would come back as a closed session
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

TEST_F(CLIAgentSessionsTest, aPiThatDrawsWithoutBeingTypedIntoIsAtWork)
{
    auto &terminals = platform.use<FakeTerminals>(platform.terminals);
    run(10, node, {u"pi"_s});
    const auto expect = [&](std::chrono::seconds typed, std::chrono::seconds drawn, bool isBusy, bool mayBeBusy) {
        terminals.lastTyped[10] = ago(typed);
        terminals.lastDrawn[10] = ago(drawn);
        EXPECT_EQ(cards().constFirst().isBusy(), isBusy);
        ScanContext wary = context();
        wary.isWary = true; // as before an order to stop, which must not find a working agent at rest
        EXPECT_EQ(CLIAgentSessions::runningCards(wary).constFirst().isBusy(), mayBeBusy);
    };
    expect(20s, 3s, true, true);
    expect(-2s, 3s, false, true);
    expect(40s, 30s, false, false);
    session(u"first"_s, 1h, 50min);
    expect(20s, 3s, true, true); // after "/new"
    session(u"first"_s, 1h, 2s, 20s);
    expect(20s, 3s, false, false);
}

TEST_F(CLIAgentSessionsTest, closedSessionsAreFoundInTheirFiles)
{
    const QString id = u"01a2b31c-8dbf-7f42-bf48-4b8d7608cb8b"_s;
    for (const Tool tool : {Tool::Codex, Tool::Pi})
        generated.add({.tool = tool, .id = id, .folder = shop, .lastActive = ago(72h)});
    EXPECT_EQ(ids(), u""_s);
    const QList<AgentSession> closed = CLIAgentSessions::findAllCLIAgentSessions(context(ScanScope::Lookup));
    ASSERT_EQ(closed.size(), 2);
    EXPECT_EQ(closed[0].id, u"codex:"_s + id);
    EXPECT_EQ(closed[0].projectName, u"shop"_s);
    EXPECT_EQ(closed[1].subtitle, u"recent Pi"_s);
    EXPECT_FALSE(closed[1].isBusy() || closed[1].recentMessages.isEmpty());
}

TEST_F(CLIAgentSessionsTest, aTurnThatEndedWithItsProcessNoLongerWaits)
{
    const QString transcript = generated.add({.tool = Tool::Codex, .id = u"a"_s, .folder = shop, .lastActive = ago(9s), .doing = Doing::Waiting});
    run(10, codex, {u"codex"_s, u"resume"_s, QFileInfo(transcript).completeBaseName().right(36)}).status.startedAt = ago(5s);
    ASSERT_EQ(transcripts(), QStringList(transcript));
    EXPECT_FALSE(cards().first().isBusy() || cards().first().recentMessages.last().pendingBlockingTool);

    run(12, codex, {u"codex"_s, u"app-server"_s});
    EXPECT_TRUE(cards().first().recentMessages.last().pendingBlockingTool) << "the server has kept the dialog";
    processes.running[10].arguments = QStringList{u"codex"_s, u"resume"_s, u"--last"_s};
    processes.running[10].status = {.parent = 1, .startTicks = 2, .startedAt = ago(4s)};
    EXPECT_TRUE(cards().first().recentMessages.last().pendingBlockingTool) << "and nothing but that tells of the session";
}

TEST_F(CLIAgentSessionsTest, aCodexHasTheSessionThatItsCommandNamesInAnyFolder)
{
    const QString first = conversation(1, 24h, 20h);
    run(10, codex, {u"codex"_s, u"resume"_s, id(1)}).folder = u"/srv/mill"_s;
    EXPECT_EQ(shown(10), first);
}

TEST_F(CLIAgentSessionsTest, aCodexThatGoesOnInAWorktreeOfItsOwnHasItsSessionThere)
{
    run(10, codex);
    conversation(1, 50min, 40min);
    open(2, 2min);
    const QString path = write(u".codex/sessions/2026/01/02/rollout-%1.jsonl"_s.arg(id(2)),
        R"({"type":"session_meta","payload":{"cwd":")" + home.toUtf8() + R"(/.codex/worktrees/19e4/shop","timestamp":")"
            + ago(2min).toString(Qt::ISODate).toUtf8() + "\"}}\n"
            R"({"timestamp":")" + ago(1min).toString(Qt::ISODateWithMs).toUtf8()
            + R"(","payload":{"type":"message","role":"user","content":"Count the peas"}})", 50s);
    write(u".codex/worktrees/19e4/shop/.git/HEAD"_s, "ref: refs/heads/peas");
    EXPECT_EQ(shown(10), path);
    EXPECT_EQ(cards()[0].gitBranch, u"peas"_s);
}

TEST_F(CLIAgentSessionsTest, agentsKeepTheirSessionsWhenTheirFolderIsRenamed)
{
    run(10, codex);
    run(11, node, {u"pi"_s});
    run(12, u"/x/.opencode/bin/opencode"_s);
    for (const Tool tool : {Tool::Codex, Tool::Pi, Tool::OpenCode})
        generated.add({.tool = tool, .id = u"ses_a"_s, .folder = shop, .lastActive = ago(5s)});
    const QString before = ids();
    const QStringList paths = transcripts();
    ASSERT_FALSE(paths.contains(u""_s));

    for (FakeProcesses::Process &process : processes.running)
        process.folder = u"/srv/mill"_s;
    EXPECT_EQ(ids(), before);
    EXPECT_EQ(transcripts(), paths);
    for (const AgentSession &card : cards() + OpencodeScanner::findOpencodeSessionsFromDB(context()))
        EXPECT_EQ(card.projectName + card.cwd, u"mill/srv/mill"_s);
}

TEST_F(CLIAgentSessionsTest, aFolderRenamedBeforeTheFirstLookHasOneName)
{
    run(10, codex).folder = u"/srv/mill"_s;
    const QString transcript = write(u".codex/sessions/2026/01/02/rollout-a.jsonl"_s,
        R"({"type":"session_meta","payload":{"cwd":"/srv/shop","timestamp":")" + ago(1h).toString(Qt::ISODate).toUtf8() + "\"}}\n"
        R"({"payload":{"type":"message","role":"user","content":"Count the beans"}})", 5s);
    EXPECT_EQ(ids(), u"codex:000a-10"_s);
    EXPECT_EQ(cards().first().transcriptPath, transcript);
}

TEST_F(CLIAgentSessionsTest, aConversationBegunLaterGoesToTheAgentThatHasWrittenNothingInItsOwnSince)
{
    for (const bool isPi : {true, false}) {
        SCOPED_TRACE(isPi);
        startAfresh();
        QDir(home + "/.pi"_L1).removeRecursively();
        const auto start = [&](int pid, std::chrono::seconds age) { (isPi ? run(pid, node, {u"pi"_s}) : run(pid, codex)).status.startedAt = ago(age); };
        const auto begin = [&](int name, std::chrono::seconds begun, std::chrono::seconds written) {
            return isPi ? session(id(name), begun, written) : conversation(name, begun, written);
        };
        start(10, 1h);
        start(11, 30min);
        const QString first = begin(1, 1h, 50min), second = begin(2, 30min, 20min);
        EXPECT_EQ(transcripts(), (QStringList{first, second}));

        const QString later = begin(3, 10min, 5min); // "/new" in either
        EXPECT_EQ(transcripts(), (QStringList{{}, {}})) << "nor is it one that has ended: a click would open it twice";
        begin(2, 30min, 4min);
        EXPECT_EQ(shown(10), later);
        EXPECT_EQ(shown(11), second);

        processes.running.remove(10);
        EXPECT_EQ(shown(11), second);
        start(12, 0s);
        EXPECT_EQ(shown(12), QString());
    }
}

TEST_F(CLIAgentSessionsTest, aFreshAgentHasNoConversationOfANeighbourThatHasEndedUntilItGoesOnWithIt)
{
    for (const bool isPi : {true, false}) {
        startAfresh();
        run(10, isPi ? node : codex, {isPi ? u"pi"_s : u"codex"_s}).status.startedAt = ago(50s);
        run(11, isPi ? node : codex, {isPi ? u"pi"_s : u"codex"_s}).status.startedAt = ago(40s);
        const QString path = isPi ? session(id(1), 45s, 20s) : conversation(1, 45s, 20s);
        EXPECT_EQ(shown(10), path);
        EXPECT_EQ(shown(11), QString());

        processes.running.remove(10);
        EXPECT_EQ(shown(11), QString());
        run(10, isPi ? node : codex, {isPi ? u"pi"_s : u"codex"_s}).status = {.startTicks = 2, .startedAt = ago(1s)};
        EXPECT_EQ(shown(10), QString()) << "a later process with the same id";
        processes.running.remove(10);
        platform.time().advance(20s);
        isPi ? session(id(1), 45s, 0s) : conversation(1, 0s, 0s);
        EXPECT_EQ(shown(11), path);
    }
}

TEST_F(CLIAgentSessionsTest, ofPisThatWereStartedTogetherWithAPromptEachHasItsOwnConversation)
{
    const QStringList prompts{u"Count the beans"_s, u"Weigh the peas"_s};
    for (const int pid : {10, 11}) {
        run(pid, node, {u"pi"_s}).status = {.parent = pid + 10, .startedAt = ago(30s)};
        run(pid + 10, u"/usr/bin/xterm"_s, {u"xterm"_s, u"-e"_s, u"pi"_s, prompts[pid - 10]});
    }
    const QString first = session(id(1), 28s, 26s, 27s), second = session(id(2), 27s, 24s, 25s, "Weigh the peas");
    EXPECT_EQ(shown(10), first);
    EXPECT_EQ(shown(11), second);
}

TEST_F(CLIAgentSessionsTest, anAgentThatStartsWhileItsNeighbourIsPromptedTakesNothingFromIt)
{
    run(10, node, {u"pi"_s});
    run(11, node, {u"pi"_s}).status.startedAt = ago(10min);
    const QString first = session(u"first"_s, 1h, 9min, 10min - 5s), second = session(u"second"_s, 10min - 1s, 8min);
    EXPECT_EQ(shown(10), first);
    EXPECT_EQ(shown(11), second);
}

TEST_F(CLIAgentSessionsTest, aCodexHasNoConversationThatNoneHasOpen)
{
    run(10, codex);
    const QString path = conversation(1, 55min, 20min);
    EXPECT_EQ(shown(10), path);

    startAfresh();
    run(10, codex);
    open(2, 1h);
    QFile::remove(home + u"/.codex/thread-writer-locks/%1.lock"_s.arg(id(1)));
    EXPECT_EQ(shown(10), QString());
}

TEST_F(CLIAgentSessionsTest, aCodexHasTheConversationThatItOpenedLast)
{
    const QString yesterdays = conversation(1, 24h, 20h), first = conversation(2, 59min, 50min), second = conversation(3, 40min, 30min);
    run(10, codex);
    run(11, codex) = {codex, {}, u"/srv/mill"_s, {.parent = 1, .startedAt = ago(5h)}};
    EXPECT_EQ(shown(10), second);

    open(2, 20min); // "/resume"
    EXPECT_EQ(shown(10), first);
    open(1, 10min);
    EXPECT_EQ(shown(10), yesterdays);

    run(12, codex) = {codex, {}, u"/srv/quay"_s, {.parent = 1, .startedAt = ago(5min + 2s)}};
    open(4, 5min);
    EXPECT_EQ(shown(10), yesterdays) << "it is that of a Codex that has just started";
    processes.running.remove(11);
    processes.running.remove(12);
    open(5, 3min); // "/new"
    EXPECT_EQ(shown(10), QString());
}

TEST_F(CLIAgentSessionsTest, aCodexTakesUpWhatAnotherOfItsFolderHasLeft)
{
    run(10, codex);
    run(11, codex).status.startedAt = ago(50min);
    const QString left = conversation(1, 59min, 58min), second = conversation(2, 50min - 5s, 30min), later = conversation(3, 40min, 10min);
    EXPECT_EQ(shown(10), later);
    EXPECT_EQ(shown(11), second);
    open(1, 20min);
    EXPECT_EQ(shown(10), later);
    EXPECT_EQ(shown(11), left);
}

TEST_F(CLIAgentSessionsTest, givesEachProcessOfAFolderItsOwnSession)
{
    run(10, node, {u"pi"_s});
    run(11, node, {u"pi"_s}).status.startedAt = ago(10min);
    session(u"yesterday"_s, 24h, 23h);
    const QString first = session(u"first"_s, 50min, 1min);
    EXPECT_EQ(transcripts(), (QStringList{first, {}}));

    const QString resumed = session(u"yesterday"_s, 24h, 30s);
    EXPECT_EQ(transcripts(), (QStringList{{}, {}})) << "by either";
    session(u"first"_s, 50min, 0s);
    EXPECT_EQ(transcripts(), (QStringList{first, resumed}));

    processes.running.remove(11);
    run(12, node, {u"pi"_s}).status.startedAt = ago(0s);
    EXPECT_EQ(ids(), u"pi:000a-10 pi:000c-12 pi:000b-11"_s);
}

TEST_F(CLIAgentSessionsTest, givesEachOpenCodeOfAFolderItsOwnSessionAndAFreshOneNone)
{
    const QString opencode = u"/x/.opencode/bin/opencode"_s;
    const auto addSession = [&](const QString &id, std::chrono::seconds age) {
        platform.time().advance(5s);
        generated.add({.tool = Tool::OpenCode, .id = id, .folder = shop, .lastActive = ago(age)});
    };
    addSession(u"ses_old"_s, 2h);
    run(10, opencode);
    run(11, opencode).status.startedAt = ago(10min);
    EXPECT_EQ(ids(), u"opencode:000a-10 opencode:000b-11"_s);

    // By the times alone this session could be either's.
    const auto event = [&](std::chrono::seconds age, const char *run, const char *message) {
        return "timestamp=" + ago(age).toString(Qt::ISODateWithMs).toUtf8() + " level=INFO run=" + run + " message=" + message + '\n';
    };
    const char *begins = R"("creating instance" directory=/srv/shop)";
    write(u".local/share/opencode/log/opencode.log"_s,
          event(1h - 3s, "aa", begins) + event(10min - 3s, "bb", begins) + event(1s, "aa", "loop session.id=ses_1 step=0"));
    addSession(u"ses_1"_s, 1s);
    EXPECT_EQ(ids(), u"opencode:ses_1 opencode:000b-11"_s);
    EXPECT_EQ(cards().first().subtitle, MadeUpSession().title);

    addSession(u"ses_2"_s, 1s);
    run(12, opencode, {u"opencode"_s, u"--session"_s, u"ses_old"_s}).status.startedAt = ago(-5s);
    EXPECT_EQ(ids(), u"opencode:ses_1 opencode:ses_2 opencode:ses_old"_s);
}

TEST_F(CLIAgentSessionsTest, theWindowOfAnOpenCodeHasNoTitleUntilItsSessionHasOne)
{
    run(10, u"/x/.opencode/bin/opencode"_s).status.parent = 20;
    run(20, u"/usr/bin/xterm"_s);
    platform.use<FakeWindows>(platform.windows).windows = {{.id = 1, .ownerPid = 20, .title = u"OpenCode"_s}};
    const QString none = u"New session - 2026-12-28T19:42:21.375Z"_s;
    generated.add({.tool = Tool::OpenCode, .id = u"ses_0"_s, .folder = shop, .lastActive = ago(2h), .title = none});
    generated.add({.tool = Tool::OpenCode, .id = u"ses_a"_s, .folder = shop, .lastActive = ago(30min), .title = u"Count the beans"_s});
    EXPECT_EQ(shown(10), QString());
    platform.time().advance(5s);
    generated.add({.tool = Tool::OpenCode, .id = u"ses_b"_s, .folder = shop, .lastActive = ago(2s), .title = none});
    EXPECT_EQ(shown(10), u"opencode-db://ses_b"_s);
}

TEST_F(CLIAgentSessionsTest, seesWhatCodexAsksFromAScriptOrByAFunction)
{
    const auto call = [&](const char *type, const char *name, const char *member, const char *source) {
        const QJsonObject payload{{u"type"_s, QLatin1String(type)}, {u"call_id"_s, u"c"_s}, {u"name"_s, QLatin1String(name)},
                                  {QLatin1String(member), QLatin1String(source)}};
        return QJsonDocument({{u"timestamp"_s, ago(5s).toString(Qt::ISODateWithMs)}, {u"payload"_s, payload}}).toJson(QJsonDocument::Compact) + '\n';
    };
    const auto script = [&](const char *source) { return call("custom_tool_call", "exec", "input", source); };
    const auto function = [&](const char *name, const char *source) { return call("function_call", name, "arguments", source); };
    const QByteArray escalated = script(R"(await tools.exec_command({cmd: "make", sandbox_permissions: "require_escalated", justification: "May I \"make\"?"});)");
    const QByteArray aside = function("request_user_input_async", R"({"questions":[{"title":"Red?"}]})")
        + R"({"payload":{"type":"function_call_output","call_id":"c"}})" "\n";
    const struct { QByteArray lines; QString shown; } cases[] = {
        {script(R"(tools.exec_command({cmd: "grep require_escalated ."}))"), u"busy"_s},
        {script(R"(tools.request_user_input({questions: [{question: 'Red?'}, {question: `Blue?`}]}))"), u"Red?\nBlue?"_s},
        {function("request_user_input", R"({"questions":[{"question":"Red?"}]})"), u"Red?"_s},
        {script(R"(tools.apply_patch("*** Begin Patch" + hunks))"), u"Waiting for approval"_s},
        {script(R"(tools.apply_patch("*** Begin Patch\n-a\n+\"b\"\n*** End Patch"))"), u"-a\n+\"b\""_s},
        {call("custom_tool_call", "apply_patch", "input", "*** Begin Patch\n-a\n*** End Patch\n"), u"-a"_s},
        {aside, u"busy"_s},
        {aside + R"({"payload":{"type":"task_complete"}})", {}},
        {escalated, u"May I \"make\"?\n$ make"_s},
    };
    const auto shownNow = [&] {
        const AgentSession card = cards().value(0);
        return card.isBusy() ? u"busy"_s : card.recentMessages.value(card.recentMessages.size() - 1).pendingBlockingTool ? card.recentMessages.last().text : QString();
    };
    run(10, codex);
    run(11, codex, {u"codex"_s, u"app-server"_s});
    for (const auto &[lines, shown] : cases) {
        write(u".codex/sessions/2026/01/02/rollout-a.jsonl"_s, R"({"type":"session_meta","payload":{"cwd":"/srv/shop"}})" "\n" + lines);
        EXPECT_EQ(shownNow(), shown) << lines.toStdString();
    }

    // The approval writes nothing: the command that the server starts tells of it.
    run(18, u"/usr/bin/git"_s, {u"git"_s, u"-c"_s, u"safe.bareRepository=explicit"_s, u"status"_s}).status = {.parent = 11, .startedAt = ago(1s)};
    run(19, u"/usr/bin/tmux"_s, {u"tmux"_s, u"if-shell"_s, u"-F"_s}).status = {.parent = 10, .startedAt = ago(1s)};
    EXPECT_EQ(shownNow(), cases[std::size(cases) - 1].shown) << "Codex asks them by itself";
    run(20, u"/usr/bin/make"_s, {u"make"_s}).status = {.parent = 11, .startedAt = ago(1s)};
    run(12, codex).status.startedAt = ago(2h);
    EXPECT_EQ(shownNow(), cases[std::size(cases) - 1].shown) << "with two in the folder it may be the other's";
    processes.running.remove(12);
    ProcessCache later(processes, *platform.clock); // as if Brillhaven had been started after the command
    const ScanContext scan(platform, environment, later, caches, ScanScope::Live);
    EXPECT_TRUE(CLIAgentSessions::runningCards(scan).value(0).isBusy());
    processes.running.remove(20);
    EXPECT_EQ(shownNow(), u"busy"_s) << "its output is still to be written";
}

TEST_F(CLIAgentSessionsTest, aQuestionThatEitherOfTwoCodexesMayAskHasOneCardUntilItIsAnswered)
{
    run(10, codex);
    run(11, codex).status.startedAt = ago(30min);
    conversation(1, 1h, 50min);
    conversation(2, 30min, 20min);
    const QString path = conversation(3, 10min, 5s);
    const QByteArray conversationSoFar = Files::firstBytes(path, 1 << 20);
    write(path.mid(home.size() + 1), conversationSoFar + '\n' + R"({"timestamp":")" + ago(5s).toString(Qt::ISODateWithMs).toUtf8()
          + R"x(","payload":{"type":"custom_tool_call","call_id":"c","name":"exec","input":"tools.exec_command({sandbox_permissions: 'require_escalated', justification: 'May I?'})"}})x", 5s);
    const QString shown = u"codex:000a-10 codex:000b-11 codex:%1"_s.arg(id(3));
    EXPECT_EQ(ids(), shown);
    EXPECT_EQ(cards().last().recentMessages.last().text, u"May I?"_s);
    EXPECT_TRUE(cards().last().recentMessages.last().pendingBlockingTool);
    conversation(2, 30min, 1s);
    EXPECT_EQ(ids(), shown) << "now it must be the first, but the user has been told already";
    write(path.mid(home.size() + 1), conversationSoFar, 0s);
    EXPECT_EQ(ids(), u"codex:000a-10 codex:000b-11"_s);
    EXPECT_EQ(this->shown(10), path);
}

TEST_F(CLIAgentSessionsTest, aQuestionThatEitherOfTwoOpenCodesMayAskIsSeenAndNotListedAsEnded)
{
    run(10, u"/x/.opencode/bin/opencode"_s);
    run(11, u"/x/.opencode/bin/opencode"_s).status.startedAt = ago(30min);
    for (const auto &[id, doing, shown] : {std::tuple(u"ses_a"_s, Doing::Resting, QString()), std::tuple(u"ses_b"_s, Doing::Waiting, u" opencode:ses_b"_s)}) {
        platform.time().advance(5s);
        generated.add({.tool = Tool::OpenCode, .id = id, .folder = shop, .lastActive = ago(1s), .doing = doing});
        EXPECT_EQ(ids(), u"opencode:000a-10 opencode:000b-11"_s + shown);
        EXPECT_TRUE(OpencodeScanner::findOpencodeSessionsFromDB(context()).isEmpty());
    }
}

TEST_F(CLIAgentSessionsTest, whatRunsUnattendedIsNoConversationOfATerminal)
{
    run(10, codex);
    const QString own = conversation(1, 1h, 50min);
    open(2, 10min);
    const QString unattended =
        write(u".codex/sessions/2026/01/02/rollout-%1.jsonl"_s.arg(id(2)),
              R"({"type":"session_meta","payload":{"originator":"codex_exec","cwd":"/srv/shop","timestamp":")" + ago(10min).toString(Qt::ISODate).toUtf8() + "\"}}", 1s);
    EXPECT_EQ(shown(10), own);

    run(11, codex, {u"codex"_s, u"resume"_s, id(2)}).status.startedAt = ago(5s);
    EXPECT_EQ(shown(11), unattended) << "unless somebody takes it up there";
}

TEST_F(CLIAgentSessionsTest, ofCodexesThatWereStartedTogetherEachHasTheSessionInItsTitleOrNone)
{
    auto &windows = platform.use<FakeWindows>(platform.windows).windows;
    for (const int pid : {10, 11}) {
        run(pid, codex).status = {.parent = pid + 10, .startedAt = ago(40s)};
        run(pid + 10, u"/usr/bin/xterm"_s);
        windows << DesktopWindow{.id = WindowId(pid), .ownerPid = pid + 10, .title = u"shop"_s};
    }
    const QString first = conversation(1, 20s, 5s), second = conversation(2, 19s, 1s), elsewhere = conversation(3, 24h, 20h);
    EXPECT_EQ(shown(10), QString());
    EXPECT_EQ(shown(11), QString());

    write(u".codex/session_index.jsonl"_s, uR"({"id":"%1","thread_name":"Count the beans in the cellar…"}
{"id":"%2","thread_name":"Count the peas"}
{"id":"%3","thread_name":"Old peas"})"_s.arg(id(1), id(2), id(3)).toUtf8());
    windows[0].title = u"⠼ Count the peas | shop"_s;
    windows[1].title = u"Count the beans in... | shop"_s;
    EXPECT_EQ(shown(10), second);
    EXPECT_EQ(shown(11), first);
    for (const QString &title : {u"Old peas | mill"_s, u"[ ! ] Action Required | Old peas | mill"_s}) {
        windows[0].title = title;
        EXPECT_EQ(shown(10), elsewhere);
    }
    EXPECT_EQ(shown(11), first);

    windows.removeFirst();
    platform.use<FakeTerminals>(platform.terminals).paneTitles[10] = u"⠼ Count the peas | shop"_s;
    EXPECT_EQ(shown(10), second) << "in tmux";
}

TEST_F(CLIAgentSessionsTest, aCodexThatOpensASessionOfAnotherFolderIsCalledAfterTheFolderWhereItWorksThen)
{
    auto &window = platform.use<FakeWindows>(platform.windows).windows.emplaceBack();
    run(10, codex).status.parent = 20;
    run(20, u"/usr/bin/xterm"_s);
    write(u".codex/session_index.jsonl"_s, uR"({"id":"%1","thread_name":"Grind the corn"})"_s.arg(id(1)).toUtf8());
    write(u".codex/sessions/2026/01/01/rollout-%1.jsonl"_s.arg(id(1)),
          R"({"type":"session_meta","payload":{"cwd":"/srv/mill"}}
{"type":"turn_context","payload":{"cwd":"/srv/mill"}})", 20h);
    for (const QString &folder : {u"mill"_s, u"shop"_s}) { // Codex lets the user choose between the two
        window = {.id = 1, .ownerPid = 20, .title = u"Grind the corn | "_s + folder};
        const AgentSession card = cards().value(0);
        EXPECT_EQ(card.projectName + card.cwd, folder + "/srv/"_L1 + folder);
        EXPECT_TRUE(card.transcriptPath);
    }
}

TEST_F(CLIAgentSessionsTest, aCodexWhoseTitleIsStillTheFormerOneLeavesItsConversationAllTheSame)
{
    auto &window = platform.use<FakeWindows>(platform.windows).windows.emplaceBack();
    window = {.id = 1, .ownerPid = 20, .title = u"Count the beans | shop"_s};
    run(10, codex).status.parent = 20;
    run(20, u"/usr/bin/xterm"_s);
    const QString former = conversation(1, 50min, 40min);
    write(u".codex/session_index.jsonl"_s, uR"({"id":"%1","thread_name":"Count the beans"})"_s.arg(id(1)).toUtf8());
    open(2, 1s); // "/new"
    EXPECT_EQ(shown(10), former);
    window.title = u"shop"_s;
    EXPECT_EQ(shown(10), QString());
}

TEST_F(CLIAgentSessionsTest, aSessionKeepsItsLastTurnWhenClosedAndHasItAtOnceWhenResumed)
{
    for (const Tool tool : {Tool::Codex, Tool::Pi}) {
        platform.time().advance(1h);
        const auto start = [&](int pid) { (tool == Tool::Pi ? run(pid, node, {u"pi"_s}) : run(pid, codex)).status.startedAt = ago(2s); };
        MadeUpSession session{.tool = tool, .id = u"01a2b31c-8dbf-7f42-bf48-4b8d7608cb8b"_s, .folder = shop, .lastActive = ago(1s)};
        start(10);
        const QString transcript = generated.add(session);
        cards();
        session.answer = u"The last word."_s;
        generated.add(session);
        GeneratedHome::setModified(transcript, ago(0s));
        processes.running.clear();
        EXPECT_EQ(cards().last().recentMessages.last().text, session.answer);

        platform.time().advance(5s);
        start(11);
        QFile file(transcript);
        ASSERT_TRUE(file.open(QIODevice::Append) && file.setFileTime(session.lastActive, QFile::FileAccessTime));
        EXPECT_FALSE(cards().first().transcriptPath) << "a fresh one takes none";

        if (tool == Tool::Pi)
            file.setFileTime(ago(1s), QFile::FileAccessTime);
        else
            write(u".codex/thread-writer-locks/%1.lock"_s.arg(session.id), {}, 1s);
        ASSERT_EQ(cards().size(), 1);
        EXPECT_EQ(cards().first().recentMessages.last().text, session.answer);
        processes.running.clear();
        cards();
    }
}
