#include "Sessions/Launch/TerminalWindowTiler.h"

#include "Platform/Linux/X11/X11Windows.h"
#include "Windows/Tiling/TilingLayout.h"

#include "DesktopTest.h"
#include "FakeWindows.h"
#include "TestPlatform.h"

#include <QProcess>

using namespace Qt::StringLiterals;

namespace {

struct MovableWindows : FakeWindows
{
    QMap<WindowId, QRectF> places;
    QMap<WindowId, int> moreTabs;
    QSet<WindowId> refusing;

    void add(const QString &program, const QString &title, int pid = 50)
    {
        windows << DesktopWindow{.id = WindowId(windows.size() + 1), .ownerPid = pid, .ownerName = program, .title = title};
    }
    bool place(WindowId id, const QRectF &frame) override
    {
        places[id] = frame;
        return !refusing.contains(id);
    }
    bool hasSeveralTabs(const DesktopWindow &window) const override { return moreTabs.value(window.id) > 0; }
    bool moveTabOut(const DesktopWindow &window) override
    {
        if (refusing.contains(window.id))
            return false;
        --moreTabs[window.id];
        add(window.ownerName, u"tab"_s);
        return true;
    }
};

/// The second screen stands above the main one, and has the pointer.
struct TwoScreens : Screens
{
    QList<Screen> all() const override
    {
        return {{u"below"_s, {0, 0, 1000, 600}, {0, 0, 1000, 600}}, {{}, {0, 600, 824, 500}, {0, 600, 824, 480}}};
    }
    std::optional<QPointF> pointer() const override { return place; }
    QPointF place{5, 700};
};

struct Tiling : testing::Test
{
    static QString arrange(TerminalWindowTiler::Request request) { return wait(TerminalWindowTiler::arrangeReport(std::move(request))).chatSummary(); }

    TestPlatform platform;
    TwoScreens &screens = platform.use<TwoScreens>(platform.screens);
    MovableWindows &desktop = platform.use<MovableWindows>(platform.windows);
};

using RealTiling = DesktopTest;

} // namespace

TEST(TilingLayout, fillsTheAreaFromTheTopLeft)
{
    const struct { const char *word; int count; QList<QRectF> firstAndLast; } cases[] = {
        {" Side-By-Side ", 4, {{0, 0, 244, 608}, {756, 0, 244, 608}}},
        {"stack", 2, {{0, 0, 1000, 300}, {0, 308, 1000, 300}}},
        {"side by side", 3, {{0, 0, 546, 608}, {554, 308, 446, 300}}},
        {"master", 2, {{0, 0, 496, 608}, {504, 0, 496, 608}}},
        {"", 5, {{0, 0, 328, 300}, {336, 308, 328, 300}}},
        {"grid", 1, {{0, 0, 1000, 608}, {0, 0, 1000, 608}}},
    };
    for (const auto &[word, count, firstAndLast] : cases) {
        const TilingLayout layout = TilingLayouts::resolved(TilingLayouts::parse(QLatin1String(word)), count);
        const QList<QRectF> places = TilingLayouts::tileRects(count, {0, 0, 1000, 608}, layout);
        EXPECT_EQ((QList{places.first(), places.last()}), firstAndLast) << word;
    }
}

TEST_F(Tiling, takesTheSessionsWindowsToTheScreenUnderThePointer)
{
    desktop.add(u"XTerm"_s, u"mail"_s);
    desktop.add(u"kitty"_s, u"~/my-app"_s);
    desktop.add(u"Chromium"_s, u"my-app"_s);
    desktop.add(u"konsole"_s, u"zsh"_s, 77);
    desktop.add(u"XTerm"_s, u"my-app, minimised"_s);
    desktop.windows.last().isOnScreen = false;
    AgentSession session;
    session.projectName = u"My App"_s;
    session.cliPid = 77;

    EXPECT_EQ(arrange({.sessions = {session}}),
              u"OK — terminals arranged.\nApps: Konsole, Kitty\nLayout: split (auto) · scope active · display 824×500\nTiled: 2/2 windows\n"
              "Tab-detach not supported for: Kitty (open as separate windows, then arrange).\n• Konsole: zsh\n• Kitty: ~/my-app"_s);
    EXPECT_EQ(desktop.places, (QMap<WindowId, QRectF>{{4, {8, -472, 400, 464}}, {2, {416, -472, 400, 464}}}));
    screens.place = {5, 100};
    EXPECT_TRUE(arrange({.scope = u"everything"_s, .sessions = {session}}).contains("Tiled: 3/3"_L1));
    EXPECT_EQ(desktop.places[4].top(), 8);
}

TEST_F(Tiling, saysWhatDidNotMove)
{
    EXPECT_TRUE(arrange({}).startsWith("Could not fully arrange terminals."_L1));

    desktop.add(u"konsole"_s, u"a"_s);
    EXPECT_TRUE(arrange({}).startsWith("OK"_L1)) << "the only window";
    EXPECT_EQ(arrange({.detachTabs = true}).section(u'\n', 0, 0), u"Partial success — some steps finished; see details. Only one window tiled. If sessions are still tabs, say “separate my tabs into different windows”."_s);
    desktop.add(u"konsole"_s, u"b"_s);
    desktop.moreTabs = {{1, 1}, {2, 11}};
    desktop.refusing = {1};
    const QString summary = arrange({.layout = u"quad"_s});
    for (const QString &line : {u"Partial success"_s, u"Konsole: could not move tabs (1 multi-tab window(s) remain after 11 move(s))"_s,
                                u"Layout: grid (requested quad)"_s, u"Tiled: 11/12 windows (capped)\nFailed to move: Konsole\n"_s, u"• … +5 more"_s})
        EXPECT_TRUE(summary.contains(line)) << summary.toStdString();
}

TEST_F(RealTiling, movesAMaximisedTerminalAndKnowsWhenItIsGone)
{
    X11Windows windows(1);
    QProcess terminal;
    terminal.start(u"xterm"_s, {u"-maximized"_s, u"-T"_s, u"to be tiled"_s, u"-e"_s, u"sleep 60"_s});
    const auto shown = [&windows] {
        const QList<DesktopWindow> all = windows.all();
        const auto found = std::ranges::find(all, u"to be tiled"_s, &DesktopWindow::title);
        return found == all.end() ? DesktopWindow() : *found;
    };
    ASSERT_TRUE(waitUntil([&] { return shown().size.width() > 1000; }));
    const WindowId id = shown().id;

    EXPECT_TRUE(windows.place(id, {100, 80, 500, 400}));
    EXPECT_EQ(shown().position, QPointF(100, 80));
    EXPECT_NEAR(shown().size.width(), 500, 10);
    terminal.terminate();
    terminal.waitForFinished();
    ASSERT_TRUE(waitUntil([&] { return shown().id == 0; }));
    EXPECT_FALSE(windows.place(id, {0, 0, 500, 400}));
}
