#include "Sessions/Terminals/TerminalWindowLiveness.h"

#include "FakeWindows.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace TerminalWindowLiveness;

static const QString home = u"/home/wren"_s;

static AgentSession inLantern(const QString &id, int activeAt, std::optional<int> pid = {})
{
    return {.id = id, .source = u"cursor"_s, .cwd = u"/work/lantern"_s, .projectName = u"lantern"_s,
            .lastActivity = QDateTime::fromSecsSinceEpoch(activeAt), .cliPid = pid};
}

TEST(TerminalWindowLiveness, seesOrdinaryTerminalWindowsAndKeepsThemTwoSeconds)
{
    TestPlatform platform;
    auto &desktop = platform.use<FakeWindows>(platform.windows);
    desktop.windows = {{.ownerPid = 7, .ownerName = u"XTerm"_s, .title = u" Lantern — Claude\n"_s},
                       {.ownerPid = 8, .ownerName = u"Gnome-terminal"_s},
                       {.ownerPid = 9, .ownerName = u"kitty"_s, .title = u"menu"_s, .layer = 1},
                       {.ownerPid = 10, .ownerName = u"kitty"_s, .title = u"minimised"_s, .isOnScreen = false},
                       {.ownerPid = 11, .ownerName = u"Browser"_s, .title = u"lantern - claude"_s}};
    const Scan expected{{u"lantern — claude"_s}, {7, 8}};
    EXPECT_EQ(scan(), expected);
    desktop.windows.clear();
    platform.time().advance(1999ms);
    EXPECT_EQ(scan(), expected);
    platform.time().advance(1ms);
    EXPECT_TRUE(scan().isEmpty());
}

TEST(TerminalWindowLiveness, wantsTheProjectAndASignOfAnAgentInOneTitle)
{
    const struct { QString title, project, cwd, source; bool matches; } cases[] = {
        {u"my-app · zsh"_s, u"My App"_s, u"/x"_s, u"claude"_s, true},
        {u"my app claude"_s, u"my-app"_s, u"/x"_s, u"codex"_s, true},
        {u"my-app"_s, u"My App"_s, u"/x"_s, u"claude"_s, false},
        {u"ferry ▸ build"_s, u"Timetables"_s, u"/work/Ferry"_s, u"claude"_s, true},
        {u"lantern-web · claude"_s, u"lantern"_s, u"/lantern"_s, u"claude"_s, false},
        {u"web for lantern · claude"_s, u"lantern"_s, u"/lantern"_s, u"claude"_s, true},
        {u"ui · claude"_s, u"ui"_s, u"/ui"_s, u"claude"_s, false},
        {u"notes api"_s, u"notes"_s, u"/x"_s, u"pi"_s, true},
        {u"notes api"_s, u"notes"_s, u"/x"_s, u"codex"_s, false},
        {u"documents · claude"_s, u"claude"_s, u"~/Documents"_s, u"claude"_s, false},
        {u"notes · claude"_s, u"notes"_s, u"~"_s, u"claude"_s, false},
        {u"notes · claude"_s, u"notes"_s, u"/mnt/Wren/"_s, u"claude"_s, false},
        {u"notes · grok"_s, u"Grok · notes"_s, u"/notes"_s, u"grok"_s, false},
    };
    for (const auto &row : cases) {
        const AgentSession card{.source = row.source, .cwd = row.cwd, .projectName = row.project};
        EXPECT_EQ(titleScanMatches({row.title}, card, home) && !isWeakWindowMatchIdentity(card, home), row.matches)
            << row.title.toStdString() << " in " << row.cwd.toStdString();
    }
}

TEST(TerminalWindowLiveness, aProcessWithoutAnyTerminalIsLiveButNoMatch)
{
    const Evidence evidence{.runningPids = {5}, .home = home};
    EXPECT_FALSE(matches(inLantern(u"a"_s, 1, 5), evidence));
    EXPECT_EQ(liveIDs({inLantern(u"a"_s, 1, 5), inLantern(u"b"_s, 1, 6)}, evidence), QSet{u"a"_s});
}

TEST(TerminalWindowLiveness, anAgentThatHasEndedIsNotOpenByATitle)
{
    const Evidence evidence{.scan = {.titles = {u"lantern — claude"_s}}, .home = home};
    AgentSession card = inLantern(u"a"_s, 1);
    EXPECT_TRUE(isLive(card, evidence));
    card.source = u"claude"_s;
    EXPECT_FALSE(isLive(card, evidence));
    card.cliPid = 5; // which has ended since the scan
    EXPECT_FALSE(isLive(card, evidence));
}

TEST(TerminalWindowLiveness, eachFreeWindowLetsInTheNewestSession)
{
    const AgentSession running = inLantern(u"running"_s, 1, 5), old = inLantern(u"old"_s, 2);
    const QList<AgentSession> saved{inLantern(u"older"_s, 1), inLantern(u"new"_s, 3, 6), inLantern(u"running"_s, 9),
                                    inLantern(u"before its first prompt"_s, 4, 5)};
    const struct { QList<AgentSession> live; int windows; QString expected; } cases[] = {
        {{running, old}, 0, u"old running"_s},
        {{running, old}, 1, u"running"_s},
        {{running, old}, 2, u"new+ running"_s},
        {{running, old}, 3, u"new+ old+ running"_s},
        {{}, 1, u"running+"_s},
    };
    for (const auto &[live, windows, expected] : cases) {
        const Evidence evidence{{.titles = QStringList(windows, u"lantern claude"_s)}, {5}, home};
        QStringList found;
        for (const AgentSession &card : promoteOpenWindowSessions(live, saved, evidence)) {
            found << card.id + (card.subtitle == u"open window · Cursor"_s ? u"+"_s : u""_s);
            EXPECT_NE(card.cliPid, 6);
        }
        EXPECT_EQ(found.join(u' '), expected);
    }
}
