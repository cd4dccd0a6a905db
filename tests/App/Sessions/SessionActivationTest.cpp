#include "App/Sessions/SessionActivation.h"

#include "TestAgents.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct SessionActivationTest : testing::Test, TestAgents
{
    AgentSession closed(const QString &source, const QString &project)
    {
        return {.id = source + u":3039-12345"_s, .source = source, .cwd = home.addProject(project), .projectName = project,
                .transcriptPath = u"/s/x_01a2b323-1752-7091-9ac1-99804c907a41.jsonl"_s};
    }

    void click(const AgentSession &card)
    {
        terminals.fronted.clear();
        terminals.opened.clear();
        sessions.activateSessionCard(card);
        pass(9s);
    }
};

} // namespace

TEST_F(SessionActivationTest, raisesARunningAgentAndSaysSoOnlyIfItIsInFront)
{
    add(Tool::ClaudeCode, u"lantern"_s, 41);
    const QString id = u"claude:"_s + add(Tool::ClaudeCode, u"lantern"_s, 42).id;
    refresh();
    click(card(id));
    EXPECT_EQ(terminals.fronted, QList{42});
    EXPECT_EQ(status(), u"Focused Claude · lantern"_s);

    for (const AgentSession &standsForIt : {AgentSession{.id = u"vessa:hand:0001"_s, .source = u"vessa"_s, .cliPid = 42},
                                            AgentSession{.id = id + u":sub:1"_s, .source = u"claude"_s, .parentSessionId = id}}) {
        click(standsForIt);
        EXPECT_EQ(terminals.fronted, QList{42});
    }

    terminals.front.isTabShown = false;
    click(card(id));
    EXPECT_EQ(terminals.fronted, (QList{42, 42}));
    EXPECT_EQ(status(), u"The window of Claude in lantern is in front, but may show another tab."_s);
    terminals.front.isInFront = false;
    click(card(id));
    EXPECT_EQ(status(), u"Couldn't raise window — try clicking the card again"_s);
    terminals.front.window = 0;
    click(card(id));
    EXPECT_EQ(status(), u"Claude in lantern has no window that can be brought to the front."_s) << "however often the user clicks";
    EXPECT_TRUE(terminals.opened.isEmpty());
}

TEST_F(SessionActivationTest, resumesAClosedSessionOnceBesideItsNeighbours)
{
    add(Tool::Pi, u"lantern"_s, 41);
    add(Tool::Pi, u"harbor"_s, 42);
    windows.windows = {{.id = 7, .ownerPid = 9, .ownerName = u"xterm"_s, .title = u"pi - lantern"_s},
                       {.id = 8, .ownerPid = 9, .ownerName = u"konsole"_s, .title = u"lantern : bash — Konsole"_s}};
    refresh();
    const AgentSession pi = closed(u"pi"_s, u"lantern"_s);
    sessions.activateSessionCard(pi);
    click(pi);
    ASSERT_EQ(terminals.opened.size(), 1);
    EXPECT_EQ(terminals.opened[0].folder, pi.cwd);
    EXPECT_TRUE(terminals.opened[0].line.contains(u"--session '01a2b323-1752-7091-9ac1-99804c907a41'"));
    EXPECT_EQ(status(), u"Resumed Pi · lantern"_s);
    EXPECT_EQ(terminals.fronted.count(41) + terminals.fronted.count(42), 0);

    processes.running.clear(); // the agent has ended, and its window is left over
    refresh();
    click(pi);
    EXPECT_EQ(windows.activeWindow, 7u);
    EXPECT_TRUE(terminals.opened.isEmpty());
}

TEST_F(SessionActivationTest, saysWhatCameOfReopening)
{
    const std::pair<AgentSession, QString> cases[] = {
        {closed(u"codex"_s, u"quay"_s), u"Resumed Codex · quay"_s},
        {closed(u"vaviru"_s, u"quay"_s), u"Couldn't reopen Vaviru · quay: Vaviru CLI not found. Install Vaviru and ensure `vaviru` is on PATH."_s},
        {{.id = u"pi:1"_s, .source = u"pi"_s, .projectName = u"quay"_s}, u"Opened a terminal for Pi · quay"_s},
        {{.id = u"pi:1"_s, .source = u"pi"_s, .projectName = u"quay"_s, .transcriptPath = u"/x"_s}, u"Couldn't reopen Pi · quay"_s},
        {{.id = u"odd:1"_s, .source = u"odd"_s}, u"Odd isn’t running — no path to reopen"_s},
        {{.id = u"app:crewhall"_s, .source = u"crewhall"_s, .projectName = u"Crewhall"_s}, u"Opening Crewhall…"_s},
    };
    int notices = 0;
    QObject::connect(&sessions, &SessionsState::sessionActivationFailed, [&notices] { ++notices; });
    for (const auto &[card, expected] : cases) {
        click(card);
        EXPECT_EQ(status(), expected);
    }
    EXPECT_EQ(notices, 3);
    EXPECT_EQ(opener.opened.size(), 1) << "Crewhall; an agent in a terminal needs no file manager beside it";

    // "No conversation found with session ID": the agent ends as soon as it was seen.
    sessions.activateSessionCard(closed(u"pi"_s, u"lantern"_s));
    pass(1s);
    ASSERT_TRUE(processes.running.removeIf([](const auto &process) { return process.key() > 900; }));
    pass(8s);
    EXPECT_EQ(status(), u"Pi · lantern was not seen to start — its window says why"_s);
}
