#include "Sessions/Agents/Claude/ClaudeScanner.h"

#include "Platform/Storage/Files.h"
#include "Sessions/Agents/Claude/ClaudeProjects.h"
#include "Sessions/Discovery/ScannerTest.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Watching/SessionWatchService.h"

#include "FakeTerminals.h"

struct ClaudeScannerTest : ScannerTest<Tool::ClaudeCode>
{
    QList<AgentSession> cards(ScanScope scope = ScanScope::Live) { return ClaudeScanner::discoverClaudeSessions(context(scope)); }
    void addLive(const MadeUpSession &made, int pid, quint64 startTicks = 77)
    {
        generated.add(made);
        generated.listAsLive(made, pid, startTicks, run(pid).status.startedAt);
    }
};

TEST_F(ClaudeScannerTest, readsACardFromItsTranscript)
{
    const QString path = generated.add(session(u"a"_s, 1200s));
    generated.add(session(u"old"_s, 1201s));
    EXPECT_EQ(ids(cards(ScanScope::Lookup)), u"claude:a claude:old"_s);
    ASSERT_EQ(ids(cards()), u"claude:a"_s);

    const AgentSession card = cards().first();
    EXPECT_EQ(card.cwd, project);
    EXPECT_EQ(card.gitBranch, u"beans"_s);
    EXPECT_EQ(card.model, u"claude-opus-5-6"_s);
    EXPECT_EQ(card.transcriptPath, path);
    EXPECT_EQ(card.lastActivity, ago(1200s));
    EXPECT_EQ(chat(card.recentMessages), u"> How many kinds of beans are in the list?|I will look at the files.|There are seven kinds."_s);
}

TEST_F(ClaudeScannerTest, theLiveListTellsWhichProcessHasWhichSessionAndWhatItDoes)
{
    addLive(session(u"busy"_s, 1h, Doing::Working), 10);
    addLive(session(u"waits"_s, 30s, Doing::Waiting), 11);
    addLive(session(u"rests"_s, 10s), 12);
    addLive(session(u"forgotten"_s, 1h), 13);
    generated.add(session(u"closed"_s));
    generated.listAsLive(session(u"untouched"_s), 14, 77, run(14).status.startedAt);

    const QList<AgentSession> found = cards();
    ASSERT_EQ(ids(found), u"claude:busy@10 claude:closed claude:forgotten@13 claude:rests@12 claude:untouched@14 claude:waits@11"_s);
    EXPECT_EQ(withId(found, u"claude:busy"_s).status, Status::Processing);
    EXPECT_FALSE(withId(found, u"claude:busy"_s).recentMessages.last().pendingBlockingTool);
    EXPECT_EQ(withId(found, u"claude:waits"_s).status, Status::Idle);
    EXPECT_TRUE(withId(found, u"claude:waits"_s).recentMessages.last().pendingBlockingTool);

    generated.listAsLive(session(u"waits"_s, 0s, Doing::Working), 11, 77, ago(1h));
    EXPECT_FALSE(withId(cards(), u"claude:waits"_s).recentMessages.last().pendingBlockingTool);
}

TEST_F(ClaudeScannerTest, aWaitWithoutAWordOfTheAgentStillShows)
{
    const MadeUpSession made = session(u"a"_s, 0s, Doing::Waiting);
    addLive(made, 10);
    GeneratedHome::write(generated.add(made), R"({"type":"user","message":{"content":"Delete it."}})", ago(0s));
    EXPECT_EQ(chat(cards().value(0).recentMessages), u"> Delete it.|? Waiting for your answer."_s);
    EXPECT_EQ(cards().value(0).status, Status::Idle);
    GeneratedHome::write(generated.add(made), R"({"type":"user","message":{"content":"Delete it."}}
{"type":"assistant","message":{"content":[{"type":"tool_use","id":"t","name":"Bash","input":{"command":"rm a"}}]}})", ago(0s));
    EXPECT_EQ(chat(cards().value(0).recentMessages), u"> Delete it.|? Bash\nrm a"_s);
}

TEST_F(ClaudeScannerTest, aQuestionEndsWithTheProcessThatAskedIt)
{
    const MadeUpSession made = session(u"a"_s);
    const QByteArray question = R"({"type":"assistant","message":{"content":[{"type":"tool_use","id":"t","name":"AskUserQuestion",)"
                                R"("input":{"questions":[{"question":"Red?"}]}}]}})";
    GeneratedHome::write(generated.add(made), question, ago(0s));
    for (const auto &[doing, line] : {std::pair(Doing::Waiting, u"? Red?"_s), std::pair(Doing::Resting, u"Red?"_s)}) {
        generated.listAsLive({.tool = made.tool, .id = made.id, .folder = project, .doing = doing}, 10, 77, run(10).status.startedAt);
        EXPECT_EQ(chat(cards().value(0).recentMessages), line);
    }
    GeneratedHome::write(generated.add(made), R"({"type":"user","message":{"content":"Delete it."}})", ago(0s));
    const ScanContext scan = context(); // lists the processes before they end
    processes.running.clear();
    EXPECT_FALSE(ClaudeScanner::discoverClaudeSessions(scan).value(0).isBusy()) << "its terminal was closed in the middle of a turn";
}

TEST_F(ClaudeScannerTest, aSessionThatIsTakenUpAgainNoLongerWaitsAfterItsError)
{
    const MadeUpSession made = session(u"a"_s);
    addLive(made, 10);
    GeneratedHome::write(generated.add(made), R"({"type":"assistant","isApiErrorMessage":true,"message":{"content":"Limit reached"}})", ago(0s));
    const AgentSession failed = cards().value(0);
    EXPECT_TRUE(SessionWatchService::isWaitingForUser(failed, ago(0s)));
    const QString list = platform.folders.home + u"/.claude/sessions/10.json"_s;
    GeneratedHome::write(list, Files::read(list).value_or(QByteArray()).replace("promptedAt", "startedAgainAt"), ago(0s));
    EXPECT_FALSE(SessionWatchService::isWaitingForUser(cards().value(0), ago(0s)));
    EXPECT_NE(cards().value(0), failed) << "or its old card would stay";
}

TEST_F(ClaudeScannerTest, aProcessThatShowsItsFirstQuestionWaits)
{
    auto &terminals = platform.use<FakeTerminals>(platform.terminals);
    run(10);
    write(u".claude/sessions/10.5f3a.key"_s, "{}", 4s);
    EXPECT_EQ(ids(cards()), u""_s) << "it may only be starting";
    write(u".claude/sessions/10.5f3a.key"_s, "{}", 5s);
    ASSERT_EQ(ids(cards()), u"claude:000a-10@10"_s);
    EXPECT_EQ(cards().first().cwd, project);
    EXPECT_EQ(chat(cards().first().recentMessages), u"? Waiting for your answer."_s);
    EXPECT_EQ(ids(cards(ScanScope::Lookup)), u""_s) << "it has no history";

    terminals.states[10] = Listening::NoTerminal;
    EXPECT_EQ(ids(cards()), u""_s) << "it serves an editor";
    terminals.states.clear();
    generated.listAsLive(session(u"a"_s), 10, 77, ago(1h));
    EXPECT_EQ(ids(cards()), u"claude:a@10"_s);
}

TEST_F(ClaudeScannerTest, aSessionInTheBackgroundHasTheTerminalThatShowsIt)
{
    platform.use<FakeTerminals>(platform.terminals);
    generated.add(session(u"former"_s, 4min));
    run(10);
    write(u".claude/sessions/10.json"_s, R"({"sessionId":"former","procStart":"77","kind":"interactive","parkedJobId":"4f","status":"idle"})");
    const auto look = [&](const char *rest) {
        write(u".claude/sessions/11.json"_s, R"({"sessionId":"moved","procStart":"77","kind":"bg","jobId":"4f","status":"waiting")"_ba + rest + '}');
        return ids(cards());
    };
    EXPECT_EQ(ids(cards()), u"claude:former"_s) << "on its way there";
    run(11).arguments = {u"claude bg-spare"_s, u"--bg-spare"_s};
    EXPECT_EQ(look(R"(,"unwatched":true)"), u"claude:moved@11"_s);
    EXPECT_TRUE(cards()[0].transcriptPathText().endsWith("/former.jsonl"_L1)) << "it writes nothing down until the next prompt";
    generated.add(session(u"moved"_s, 3min, Doing::Waiting));
    EXPECT_EQ(look(""), u"claude:moved@10"_s);
    EXPECT_EQ(look(R"(,"unwatched":true)"), u"claude:moved@11"_s) << "that terminal shows the list of agents";
    run(12).arguments = {u"claude"_s, u"attach"_s, u"4f"_s};
    EXPECT_EQ(look(""), u"claude:moved@12"_s);
}

TEST_F(ClaudeScannerTest, entriesThatACrashLeftOrThatLeadElsewhereDoNotCount)
{
    addLive(session(u"reused"_s, 0s, Doing::Working), 10, 5);
    processes.running[10].executable = u"/usr/bin/vim"_s;
    addLive(session(u"gone"_s), 11);
    processes.running.remove(11);
    write(u"secret.jsonl"_s, "{}");
    generated.listAsLive(session(u"../../../secret"_s), 12, 77, ago(1h));
    run(12).executable = u"/usr/bin/vim"_s;
    write(u".claude/sessions/13.json"_s, "{\"pid\":");
    run(13).folder.clear();
    processes.running[13].status.startTicks = 78;
    EXPECT_EQ(ids(cards()), u"claude:gone claude:reused"_s);
}

TEST_F(ClaudeScannerTest, ofSeveralInContainersThatShareAnEntryNoneTakesAConversation)
{
    platform.use<FakeTerminals>(platform.terminals);
    const auto begin = [&](const QString &id, int pid) {
        generated.add(session(id));
        run(pid).status.startTicks = quint64(pid);
        write(u".claude/sessions/1.%1.key"_s.arg(id), R"({"procStart":")" + QByteArray::number(pid) + "\"}");
        generated.listAsLive(session(id), 1, quint64(pid), ago(1h));
    };
    begin(u"beans"_s, 20);
    EXPECT_EQ(ids(cards()), u"claude:beans@20"_s);
    begin(u"peas"_s, 21);
    EXPECT_EQ(ids(cards()), u"claude:0014-20@20 claude:0015-21@21"_s);
}

TEST_F(ClaudeScannerTest, anUnlistedProcessGetsTheNewestTranscriptSinceItsStartUnlessItMayBeAnothers)
{
    platform.use<FakeTerminals>(platform.terminals);
    generated.add(session(u"older"_s, 100s));
    generated.add(session(u"a"_s, 60s));
    run(10, 49s);
    EXPECT_EQ(ids(cards()), u"claude:000a-10@10 claude:a claude:older"_s);
    processes.running.clear();
    run(11, 51s).executable = u"/opt/npm/@anthropic-ai/claude-code/bin/claude.exe"_s;
    run(12).status.parent = 11;
    EXPECT_EQ(ids(cards()), u"claude:a@11 claude:older"_s);
    run(12);
    EXPECT_EQ(ids(cards()), u"claude:000b-11@11 claude:000c-12@12"_s);

    MadeUpSession helper = session(u"helper"_s);
    helper.folder = run(13).folder = project + u"/.claude/worktrees/agent-3"_s;
    generated.add(helper);
    EXPECT_FALSE(withId(cards(), u"claude:helper"_s).cliPid);
}

TEST_F(ClaudeScannerTest, findsTheFolderThatTheProjectIsNamedAfter)
{
    environment.insert(u"CLAUDE_CONFIG_DIR"_s, u"~/elsewhere"_s);
    const QString deep = u"/srv/"_s + QString(220, u'x');
    const auto add = [&](const QString &name, const QString &id, const QString &cwd) {
        write(u"elsewhere/projects/%1/%2.jsonl"_s.arg(name, id), R"({"type":"user","cwd":")" + cwd.toUtf8() + "\"}\n");
    };
    add(u"-srv-my-app"_s, u"below"_s, u"/srv/my-app/src"_s);
    add(u"-srv-a.b"_s, u"dots"_s, u"/srv/a.b"_s);
    add(Transcripts::strictlyEncoded(deep).first(200) + u"-1x2y"_s, u"long"_s, deep);
    add(u"-nowhere-x"_s, u"unknown"_s, u"/other"_s);
    add(u"-srv-former"_s, u"renamed"_s, u"/srv/former\"}\n{\"type\":\"user\",\"cwd\":\""_s + project);
    const QList<AgentSession> found = cards();
    EXPECT_EQ(withId(found, u"claude:below"_s).cwd, u"/srv/my-app"_s);
    EXPECT_EQ(withId(found, u"claude:dots"_s).cwd, u"/srv/a.b"_s);
    EXPECT_EQ(withId(found, u"claude:long"_s).cwd, deep);
    EXPECT_EQ(withId(found, u"claude:unknown"_s).cwd, u"-nowhere-x"_s);
    EXPECT_EQ(withId(found, u"claude:renamed"_s).cwd, project);
    EXPECT_EQ(ClaudeProjects::decodeClaudeProjectPath(u"-home-me-my-app"_s, u"/home/me"_s), u"/home/me/my/app"_s);
}

TEST_F(ClaudeScannerTest, damageCostsOnlyItsOwnLines)
{
    for (const int shift : {0, 1, 2}) {
        damage(generated.add(session(u"a"_s)), shift);
        EXPECT_EQ(cards().value(0).recentMessages.size(), 3);
        EXPECT_EQ(cards().value(0).cwd, project);
    }
}

TEST_F(ClaudeScannerTest, findsTheConversationBehindLongBookkeeping)
{
    const QByteArray bookkeeping = R"({"type":"attachment","attachment":{"type":"skill_listing","content":")" + QByteArray(70'000, 'x') + "\"}}\n";
    GeneratedHome::write(generated.add(session(u"a"_s)),
        R"({"type":"user","message":{"role":"user","content":"Fix <pasted_content id=\"1\">\nthis\n</pasted_content id=\"1\">"}})" "\n" + bookkeeping
        + R"({"type":"api-request-blob","message":{"role":"user","content":"<system-reminder>Be good"}})" "\n"
        + R"({"type":"attachment","attachment":{"type":"queued_command","prompt":"And that."}})" "\n"
        + R"({"type":"assistant","message":{"role":"assistant","model":"opus","content":"Done."}})" "\n" + bookkeeping, ago(0s));
    EXPECT_EQ(chat(cards().value(0).recentMessages), u"> Fix\nthis|> And that.|Done."_s);
    EXPECT_EQ(cards().value(0).model, u"opus"_s);
}
