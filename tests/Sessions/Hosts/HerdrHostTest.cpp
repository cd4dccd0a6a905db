#include "Sessions/Hosts/HerdrHost.h"

#include "App/Delegation/DelegationState.h"
#include "Platform/Storage/Files.h"
#include "Sessions/Watching/SessionWatchService.h"

#include "TestAgents.h"

#include <QProcessEnvironment>

using namespace Qt::StringLiterals;

namespace {

/// Stands in for Herdr's tool: it notes its calls, and prints the file named after the first two arguments.
struct HerdrHostTest : testing::Test, TestAgents
{
    const QString folder = platform.folders.home;
    const TestVariable settings{"XDG_CONFIG_HOME"}, socket{"HERDR_SOCKET_PATH"}, binary{"HERDR_BIN_PATH"};

    HerdrHostTest()
    {
        const QString tool = folder + u"/.cargo/bin/herdr"_s;
        GeneratedHome::write(tool, "#!/bin/sh\ncd '" + folder.toUtf8() + "'; printf '%s;' \"$*\" >>calls; cat \"$1 $2\" >&2\n");
        QFile::setPermissions(tool, QFile::ReadOwner | QFile::ExeOwner);
    }

    void startServer() const { GeneratedHome::write(folder + u"/.config/herdr/herdr.sock"_s, {}); }
    void answer(const QString &command, const QByteArray &output) const { GeneratedHome::write(folder + u'/' + command, output); }

    QByteArray takeCalls() const
    {
        const QByteArray calls = Files::read(folder + u"/calls"_s).value_or(QByteArray());
        QFile::remove(folder + u"/calls"_s);
        return calls;
    }

    QString scanned() const
    {
        QStringList all;
        for (const AgentSession &card : HerdrHost::scan(QProcessEnvironment::systemEnvironment(), folder, {}))
            all << QStringList{card.id, card.source, card.projectName, card.statusText(), card.subtitleText()}.join(u'|');
        return all.join(u'\n');
    }

    QString click(const QString &id)
    {
        takeCalls();
        sessions.activateSessionCard(card(id));
        waitUntil([this] { return !status().startsWith(u"Focusing"); });
        return status();
    }
};

} // namespace

TEST_F(HerdrHostTest, asksForPanesOnlyWhenThereIsNoListOfAgents)
{
    EXPECT_EQ(scanned(), u""_s);
    EXPECT_EQ(takeCalls(), "");

    startServer();
    answer(u"pane list"_s, R"({"panes":[{"pane_id":"shell"},{"pane_id":"p","display_agent":"Robo","agent_status":""}]})");
    const QString pane = u"herdr:p|herdr-pane|Robo|idle|Robo · unknown · p"_s;
    const struct { QByteArray agents; QString cards; } cases[] = {
        {R"({"result":{"agents":[]}})", {}},
        {R"({"error":{"code":1},"agents":[{"pane_id":"x"}]})", pane},
        {"usage: herdr", pane},
        {R"({"agent":{"pane_id":"a","agent":"pi","title":" ","label":"api server","agent_status":"blocked"}})",
         u"herdr:a|pi|api server|idle|pi · blocked · a"_s},
        {R"({"agents":[{},{"pane_id":7,"agent":"Claude Code","title":"Zsh","cwd":"/a/b","foreground_cwd":"/a/proj",
             "agent_status":"Working "},{"pane_id":" 7 "}]})", u"herdr:7|claude|proj|running|Claude Code · working  · 7"_s},
    };
    for (const auto &[agents, cards] : cases) {
        answer(u"agent list"_s, agents);
        EXPECT_EQ(scanned(), cards);
        EXPECT_EQ(takeCalls(), cards == pane ? "agent list;pane list;" : "agent list;");
    }
}

TEST_F(HerdrHostTest, aPaneTakesThePlaceOfItsProcessAndAClickOrAnOrderFocusesIt)
{
    const MadeUpSession inPane = add(Tool::Codex, u"lantern"_s, 42);
    add(Tool::ClaudeCode, u"lantern"_s, 43);
    processes.running[50] = {.executable = u"/bin/herdr"_s, .arguments = QStringList{u"herdr"_s}};
    processes.running[51] = {.executable = u"/bin/herdr"_s, .arguments = QStringList{u"herdr"_s, u"server"_s}};
    startServer();
    answer(u"agent list"_s, R"({"agents":[{"pane_id":"w1:p1","agent":"codex","agent_status":"working","cwd":")" + inPane.folder.toUtf8()
               + R"(/"},{"pane_id":"w1:p2","agent":"pi","agent_status":"blocked"}]})");
    refresh();
    const QList<AgentSession> cards = sessions.agentSessions();
    EXPECT_EQ(std::ranges::count(cards, 42, &AgentSession::cliPidOrZero), 0);
    EXPECT_EQ(std::ranges::count(cards, 43, &AgentSession::cliPidOrZero), 1);

    const QDateTime now = platform.clock->now();
    EXPECT_TRUE(SessionWatchService::isWaitingForUser(card(u"herdr:w1:p2"_s), now));
    EXPECT_FALSE(SessionWatchService::isWaitingForUser(card(u"app:herdr"_s), now)) << "it would count twice";

    answer(u"agent focus"_s, R"({"ok":true})");
    EXPECT_EQ(click(u"herdr:w1:p1"_s), u"Couldn't focus Herdr pane — is the server running?"_s);
    EXPECT_EQ(terminals.fronted, QList{50});
    answer(u"agent focus"_s, R"({"result":{}})");
    EXPECT_EQ(click(u"herdr:w1:p1"_s), u"Focused Herdr · lantern"_s);
    EXPECT_EQ(click(u"app:herdr"_s), u"Focused Herdr"_s);
    EXPECT_TRUE(takeCalls().contains("agent focus w1:p2;"));

    const QString line = textOf(wait(give(app.delegation(), u"codex lantern"_s, u"mend it"_s, u"paste"_s)));
    EXPECT_TRUE(line.startsWith(u"OK: continue_session — OK: herdr_focus — Focused Herdr w1:p1 [")) << line.toStdString();
    EXPECT_TRUE(terminals.sent.isEmpty() && terminals.opened.isEmpty());
    EXPECT_TRUE(line.contains(u"was not typed"));
}
