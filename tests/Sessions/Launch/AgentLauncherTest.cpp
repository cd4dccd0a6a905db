#include "Sessions/Launch/AgentLauncher.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Storage/Files.h"
#include "Sessions/AgentSession.h"
#include "Sessions/SessionResumePolicy.h"

#include "FakeTerminals.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using enum LiveAgentKind;

namespace {

struct AgentLauncherTest : testing::Test
{
    /// A program that notes its arguments.
    void install(const QString &name) const
    {
        EXPECT_TRUE(Files::replace(bin + u'/' + name, "#!/bin/sh\nprintf '%s|' \"$@\" >\"${0%/*}/noted\""));
        QFile::setPermissions(bin + u'/' + name, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    QString noted() const { return Files::tail(bin + u"/noted"_s, 999).value_or(QString()); }

    static QString open(LiveAgentKind kind, const QString &cwd, const QString &order = {})
    {
        const auto yes = [](LiveAgentKind) { return true; };
        return wait(MacAppLauncher::openAgentCLI(kind, cwd, {}, AgentRoutingPolicy::PreflightEnvironment{yes, yes}, order)).toolLine();
    }

    TestPlatform platform;
    const QString home = platform.folders.home;
    const QString bin = home + u"/.local/bin"_s;
    FakeTerminals &terminals = platform.use<FakeTerminals>(platform.terminals);
};

} // namespace

TEST_F(AgentLauncherTest, anOrderIsOnePlainArgumentAndStaysOutOfTheResult)
{
    const struct { LiveAgentKind kind; QString order, arguments; } cases[] = {
        {Claude, u"ask grok: it's \"$HOME\" `id` %1 \\'\nnow\x1b[2J"_s, u"ask grok: it's \"$HOME\" `id` %1 \\'\nnow [2J|"_s},
        {Claude, u"--dangerously-skip-permissions x"_s, u"Task: --dangerously-skip-permissions x|"_s},
        {Codex, u"logout"_s, u"Task: logout|"_s},
        {OpenCode, u"!rm -r x"_s, u"--prompt|Task: !rm -r x|"_s},
    };
    for (const auto &[kind, order, arguments] : cases) {
        install(LiveAgentKinds::sessionSource(kind));
        const QString line = open(kind, home, order);
        EXPECT_TRUE(line.startsWith("OK: open_agent"_L1) && !line.contains(order.first(3))) << line.toStdString();

        QProcessEnvironment environment;
        environment.insert(u"PATH"_s, bin);
        EXPECT_TRUE(ChildProcess::runBlocking({u"/bin/sh"_s, {u"-c"_s, terminals.opened.last().line}, home, environment}));
        EXPECT_EQ(noted(), arguments);
    }
}

TEST_F(AgentLauncherTest, theAnswerNamesAgentAndProjectAndNoCommand)
{
    install(u"opencode"_s);
    QDir(home).mkpath(u"code/lantern"_s);
    for (const auto &[cwd, place] : {std::pair(u"~/code/lantern"_s, u" in lantern"_s), {u"~"_s, u""_s}, {u""_s, u""_s}}) {
        const QString line = open(OpenCode, cwd);
        EXPECT_TRUE(line.startsWith(u"OK: open_agent — Opened OpenCode%1. ["_s.arg(place))) << line.toStdString();
        EXPECT_FALSE(line.contains("exec"_L1)) << line.toStdString();
    }
}

TEST_F(AgentLauncherTest, aSessionIsTakenUpInTheFolderThatHasIt)
{
    install(u"claude"_s);
    const auto yes = [](LiveAgentKind) { return true; };
    const auto startOf = [&](const QString &transcript) {
        const QString folder = SessionResumePolicy::agentFolder({.transcriptPath = transcript});
        wait(MacAppLauncher::openAgentCLI(Claude, home, {SessionResumeMode::SessionId, u"a"_s}, AgentRoutingPolicy::PreflightEnvironment{yes, yes}, {}, folder));
        return terminals.opened.last().line.section(u';', 0, 0);
    };
    EXPECT_EQ(startOf(u"/srv/my own/projects/-srv-shop/a.jsonl"_s), u"export CLAUDE_CONFIG_DIR='/srv/my own'"_s);
    EXPECT_FALSE(startOf(home + u"/.claude/projects/-srv-shop/a.jsonl"_s).contains(u"CONFIG_DIR"));
}

TEST_F(AgentLauncherTest, onlyAFreshPiWithThatSignInIsGivenItsModel)
{
    install(u"pi"_s);
    const auto arguments = [&](const SessionResumeMode &resume) {
        QProcessEnvironment environment;
        environment.insert(u"PATH"_s, bin + u":/usr/bin:/bin"_s);
        environment.insert(u"HOME"_s, home);
        const QString line = *LiveAgentKinds::openCLICommand(Pi, home, resume, home, u"fix it"_s);
        EXPECT_TRUE(ChildProcess::runBlocking({u"/bin/sh"_s, {u"-c"_s, line}, home, environment}));
        return noted();
    };
    EXPECT_EQ(arguments({}), u"fix it|"_s);
    ASSERT_TRUE(Files::replace(home + u"/.pi/agent/auth.json"_s, R"({"anthropic": {}})"));
    EXPECT_EQ(arguments({}), u"fix it|"_s);
    ASSERT_TRUE(Files::replace(home + u"/.pi/agent/auth.json"_s, R"({"openai-codex": {"type": "oauth"}})"));
    EXPECT_EQ(arguments({}), u"--provider|openai-codex|--model|gpt-5.6-luna|fix it|"_s);
    EXPECT_EQ(arguments({SessionResumeMode::MostRecentForCwd}), u"--continue|fix it|"_s);
}

TEST_F(AgentLauncherTest, whatWasNotStartedIsAFailure)
{
    EXPECT_TRUE(open(Other, home).startsWith(u"FAILED: open_agent — Unknown agent"_s));
    EXPECT_TRUE(open(Grok, home, u"fix it"_s).startsWith("FAILED:"_L1));
    EXPECT_TRUE(terminals.opened.isEmpty());
    EXPECT_EQ(open(Codex, home + u"/gone"_s), u"FAILED: open_agent — There is no folder “gone”. [path=%1/gone]"_s.arg(home));
    EXPECT_TRUE(terminals.opened.isEmpty());
    terminals.openFailure = TerminalNotOpened::DidNotStart;
    EXPECT_TRUE(open(Codex, home, u"fix it"_s).startsWith("FAILED:"_L1));
}

TEST_F(AgentLauncherTest, cursorOpensTheFolderOfAFileOrOfAProjectsName)
{
    install(u"cursor"_s);
    const QString project = home + u"/Desktop/lantern"_s;
    ASSERT_TRUE(Files::replace(project + u"/a.txt"_s, {}));
    for (const QString &path : QStringList{project + u"/a.txt"_s, u"/moved/lantern"_s}) {
        QFile::remove(bin + u"/noted"_s);
        EXPECT_TRUE(open(Cursor, path).startsWith(u"OK: open_cursor — Opened %1 in Cursor."_s.arg(project)));
        EXPECT_TRUE(waitUntil([&] { return noted() == u"--reuse-window|%1|"_s.arg(project); }));
    }
    EXPECT_EQ(open(Cursor, u"/no/where"_s),
              u"FAILED: open_cursor — Folder not found: /no/where (also no match for leaf under Desktop/PROJECTS/…) "
              "[leaf=where path=/no/where]"_s);
}
