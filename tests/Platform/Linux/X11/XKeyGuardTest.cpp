#include "Platform/Linux/X11/XKeyGuard.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Children/OpeningMark.h"
#include "Platform/Linux/X11/XProperty.h"

#include "DesktopTest.h"

#include <QProcess>

#include <xcb/xtest.h>

#include <atomic>
#include <csignal>
#include <latch>
#include <mutex>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr quint8 letterA = 38, letterB = 56, letterC = 54, returnKey = 36, escape = 9, alt = 64, tab = 23, wheelDown = 5;

/// `x` is the other programs, whose windows end with it.
struct XKeyGuardTest : DesktopTest
{
    void SetUp() override
    {
        DesktopTest::SetUp();
        if (IsSkipped())
            return;
        x.listen(&listening, [this](const xcb_generic_event_t &event) {
            const auto &press = reinterpret_cast<const xcb_key_press_event_t &>(event);
            if (event.response_type == XCB_KEY_PRESS)
                typed[press.event] << press.detail;
        });
        editor = show();
        ASSERT_TRUE(waitUntil([this] { return x.focus() == editor; }));
    }

    QList<quint32> windows() { return XProperty(x, x.root(), x.ewmh()->_NET_CLIENT_LIST).numbers(); }

    WindowId active() { return XProperty(x, x.root(), x.ewmh()->_NET_ACTIVE_WINDOW).numbers().value(0); }

    int shownOnScreen() const
    {
        const auto tree = x.reply(xcb_query_tree_reply, xcb_query_tree(x.xcb(), x.root()));
        int count = 0;
        for (int index = 0; tree && index < xcb_query_tree_children_length(tree.get()); ++index) {
            const auto child = x.reply(xcb_get_window_attributes_reply,
                                       xcb_get_window_attributes(x.xcb(), xcb_query_tree_children(tree.get())[index]));
            count += child && child->map_state == XCB_MAP_STATE_VIEWABLE;
        }
        return count;
    }

    xcb_window_t show(const QString &startupId = {})
    {
        const xcb_window_t window = make(x, startupId);
        map(x, window);
        return window;
    }

    static xcb_window_t make(XConnection &program, const QString &startupId = {})
    {
        const xcb_window_t id = xcb_generate_id(program.xcb());
        const uint32_t events = XCB_EVENT_MASK_KEY_PRESS;
        xcb_create_window(program.xcb(), XCB_COPY_FROM_PARENT, id, program.root(), 0, 0, 400, 300, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
        if (!startupId.isEmpty())
            xcb_change_property(program.xcb(), XCB_PROP_MODE_REPLACE, id, program.atom("_NET_STARTUP_ID"),
                                program.ewmh()->UTF8_STRING, 8, uint32_t(startupId.size()),
                                startupId.toLatin1().constData());
        return id;
    }

    static void map(XConnection &program, xcb_window_t window)
    {
        xcb_map_window(program.xcb(), window);
        program.catchUp();
    }

    /// Not every program or window manager lets a window open without the keys.
    xcb_window_t showInsistently(const QString &startupId)
    {
        const xcb_window_t window = show(startupId);
        EXPECT_TRUE(waitUntil([&] { return windows().contains(window); }));
        xcb_set_input_focus(x.xcb(), XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
        xcb_flush(x.xcb());
        return window;
    }

    void activate(xcb_window_t window)
    {
        xcb_ewmh_request_change_active_window(x.ewmh(), x.screen(), window, XCB_EWMH_CLIENT_SOURCE_TYPE_OTHER,
                                              XCB_CURRENT_TIME, XCB_NONE);
        xcb_flush(x.xcb());
    }

    void turnTo(xcb_window_t window)
    {
        activate(window);
        ASSERT_TRUE(waitUntil([&] { return x.focus() == window; }));
    }

    /// As the program does: the window manager may not know of it, and offer another window or insist on its own.
    void confirmReturn(xcb_window_t former)
    {
        activate(former);
        int looks = 0;
        EXPECT_TRUE(waitUntil([&] {
            looks = active() == former && x.focus() == former ? looks + 1 : 0;
            return looks >= 100;
        })) << "the window manager has come to rest";
    }

    void send(quint8 stroke, quint8 xKey)
    {
        xcb_test_fake_input(x.xcb(), stroke, xKey, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
        x.catchUp();
    }

    void press(quint8 xKey)
    {
        send(XCB_KEY_PRESS, xKey);
        send(XCB_KEY_RELEASE, xKey);
    }

    void clickInto(xcb_window_t window, quint8 button = 1)
    {
        xcb_warp_pointer(x.xcb(), XCB_NONE, window, 0, 0, 0, 0, 50, 50);
        send(XCB_BUTTON_PRESS, button);
        send(XCB_BUTTON_RELEASE, button);
    }

    XConnection x;
    QObject listening;
    QHash<xcb_window_t, QList<quint8>> typed;
    xcb_window_t editor = XCB_NONE;
};

} // namespace

TEST_F(XKeyGuardTest, whoWritesLosesNoLetterToAWindowThatComesToTheFront)
{
    const xcb_window_t browser = show();
    ASSERT_TRUE(waitUntil([&] { return x.focus() == browser; }));
    turnTo(editor);

    std::atomic<WindowId> taker = 0, former = 0;
    const auto returned = [&](WindowId by, WindowId from) {
        former = from;
        taker = by;
    };
    // He writes without a pause, however slow the machine is.
    XKeyGuard guard(Windows::KeysStay::WhileWriting, returned, [] { return 1s; });
    QList<quint8> sentence;
    const auto write = [&](quint8 letter) {
        press(letter);
        sentence << letter;
    };
    write(letterA);
    for (const bool isNew : {true, false}) {
        const xcb_window_t other = isNew ? make(x) : browser;
        x.catchUp();
        guard.leaveOut(0); // returns once the guard knows
        isNew ? map(x, other) : activate(other);
        EXPECT_TRUE(waitUntil([&] {
            write(letterB);
            return taker == other;
        }));
        write(letterC);
        EXPECT_TRUE(waitUntil([&] { return typed[editor] == sentence; }));
        EXPECT_TRUE(typed[other].isEmpty());
        EXPECT_EQ(former, editor);
    }
}

TEST_F(XKeyGuardTest, aWindowThatTheUserWaitedForOrTurnsToIsHis)
{
    // Each look at the clock is a second after the one before, so he has always had the time to see the window.
    const auto slowly = [time = 0s]() mutable { return time += 1s; };
    {
        const XKeyGuard guard(Windows::KeysStay::WhileWriting, [](WindowId, WindowId) {}, slowly);
        const xcb_window_t terminal = show();
        ASSERT_TRUE(waitUntil([&] { return x.focus() == terminal; }));
        press(letterB);
        EXPECT_TRUE(waitUntil([&] { return typed[terminal] == QList{letterB}; }));
    }

    const xcb_window_t before = x.focus();
    std::atomic<std::chrono::seconds> now = 1s;
    std::atomic<WindowId> taker = 0;
    const XKeyGuard guard(
        Windows::KeysStay::WhileWriting, [&](WindowId by, WindowId) { taker = by; }, [&] { return now.load(); });
    const xcb_window_t terminal = show();
    EXPECT_TRUE(waitUntil([&] {
        press(letterA);
        return taker == terminal;
    }));
    confirmReturn(before);
    const int shown = shownOnScreen();
    now = 2s;
    send(XCB_KEY_PRESS, alt);
    press(tab);
    EXPECT_TRUE(waitUntil([&] { return shownOnScreen() > shown; })) << "the window manager's list";
    now = 8s;
    send(XCB_KEY_RELEASE, alt);
    EXPECT_TRUE(waitUntil([&] { return x.focus() == terminal; }));
    typed.clear();
    EXPECT_TRUE(waitUntil([&] {
        press(letterB); // the window manager may still have the keyboard for its list
        return typed[terminal].contains(letterB);
    }));
    EXPECT_TRUE(typed[before].isEmpty());
}

TEST_F(XKeyGuardTest, whatHeStartsIsHisAlsoIfAProgramShowsItThatRunsAlready)
{
    std::atomic<std::chrono::seconds> now = 1s;
    std::atomic<WindowId> taker = 0;
    XKeyGuard guard(
        Windows::KeysStay::Always, [&](WindowId by, WindowId) { taker = by; }, [&] { return now.load(); });
    const xcb_window_t ours = showInsistently(OpeningMark::make());
    EXPECT_TRUE(waitUntil([&] { return taker == ours; }));
    confirmReturn(editor);
    press(letterA);
    press(returnKey);
    const xcb_window_t shown = show();
    EXPECT_TRUE(waitUntil([&] { return x.focus() == shown; }));
    guard.leaveOut(0); // returns once the guard knows
    now = 2s;
    press(letterB);
    EXPECT_TRUE(waitUntil([&] { return typed[shown] == QList{letterB}; }));
    EXPECT_EQ(typed[editor], (QList{letterA, returnKey}));
}

TEST_F(XKeyGuardTest, aProgramOfHisIsHisPlaceOnceHeHasSeenIt)
{
    std::atomic<WindowId> taker = 0, former = 0;
    std::atomic<std::chrono::seconds> now = 1s;
    const auto returned = [&](WindowId by, WindowId from) {
        former = from;
        taker = by;
    };
    XKeyGuard guard(Windows::KeysStay::Always, returned, [&] { return now.load(); });
    press(letterA);
    guard.leaveOut(0); // returns once the guard knows
    now = 3s;
    qint64 terminal = 0;
    ASSERT_TRUE(QProcess::startDetached(u"xterm"_s, {u"-e"_s, u"sleep"_s, u"60"_s}, {}, &terminal));
    EXPECT_TRUE(waitUntil([&] { return x.connectedProcess(x.focus()) == terminal; }));
    guard.leaveOut(0);
    now = 5s;
    const xcb_window_t ours = showInsistently(OpeningMark::make());
    EXPECT_TRUE(waitUntil([&] { return taker == ours; }));
    EXPECT_EQ(x.connectedProcess(xcb_window_t(former)), terminal);
    ::kill(pid_t(terminal), SIGKILL);
}

TEST_F(XKeyGuardTest, aClickOpensWindowsForTheUserButNoneOfThoseThatWeStart)
{
    std::atomic<WindowId> taker = 0;
    std::atomic<std::chrono::seconds> now = 1s;
    XKeyGuard guard(
        Windows::KeysStay::Always, [&](WindowId by, WindowId) { taker = by; }, [&] { return now.load(); });
    clickInto(editor);
    const xcb_window_t opened = show();
    ASSERT_TRUE(waitUntil([&] { return x.focus() == opened; }));
    guard.leaveOut(0); // returns once the guard knows
    now = 2s;

    ASSERT_TRUE(ChildProcess::startDetached(u"/usr/bin/xterm"_s, {u"-e"_s, u"sleep"_s, u"60"_s}));
    ASSERT_TRUE(waitUntil([&] { return windows().size() == 3; }));
    const xcb_window_t ours = windows().constLast();
    const int terminal = x.connectedProcess(ours);
    EXPECT_TRUE(waitUntil([&] {
        return XProperty(x, ours, x.ewmh()->_NET_WM_USER_TIME).numbers() == QList<quint32>{0};
    })) << "it has to open without the keys";
    const QString opening = OpeningMark::make();
    const xcb_window_t ofRunningProgram = showInsistently(opening);
    EXPECT_TRUE(waitUntil([&] { return taker == ofRunningProgram; }));
    press(letterB);
    EXPECT_TRUE(waitUntil([&] { return typed[opened] == QList{letterB}; }));

    guard.leaveOut(0);
    now = 6s;
    clickInto(opened);
    const xcb_window_t next = show(opening);
    EXPECT_TRUE(waitUntil([&] { return x.focus() == next; }));
    guard.leaveOut(0);
    now = 7s;
    press(letterC);
    EXPECT_TRUE(waitUntil([&] { return typed[next] == QList{letterC}; })) << "he has long seen what we opened";
    ASSERT_GT(terminal, 1);
    ::kill(terminal, SIGKILL);
}

TEST_F(XKeyGuardTest, whatAProgramOfOursShowsAsSoonAsItHasMadeItLeavesTheKeys)
{
    XConnection program; // another one than the editor's
    const QString mark = OpeningMark::make();
    const auto opensWithoutKeys = [&](xcb_window_t window) {
        program.catchUp();
        return waitUntil([&] { return XProperty(x, window, x.ewmh()->_NET_WM_USER_TIME).numbers() == QList<quint32>{0}; });
    };
    const auto returned = [this](WindowId, WindowId former) { activate(xcb_window_t(former)); };
    std::mutex machine;
    const XKeyGuard guard(Windows::KeysStay::Always, returned, [&] {
        const std::scoped_lock turn(machine);
        return 1s;
    });
    press(letterA);
    ASSERT_TRUE(opensWithoutKeys(make(program, mark))) << "it is never seen";
    EXPECT_TRUE(opensWithoutKeys(make(program))) << "there is no time to ask whose it is";

    std::unique_lock isBusy(machine);
    const xcb_window_t shown = make(program, mark);
    map(program, shown);
    ASSERT_TRUE(waitUntil([&] { return x.focus() == shown; }));
    isBusy.unlock();
    EXPECT_TRUE(waitUntil([&] { return x.focus() == editor; })) << "it had them before the guard knew it";
}

TEST_F(XKeyGuardTest, whoClicksIntoHisOwnWindowWaitsForOursNoLongerButForWhatTheClickOpens)
{
    std::atomic<std::chrono::seconds> now = 1s;
    std::atomic<WindowId> taker = 0;
    XKeyGuard guard(
        Windows::KeysStay::WhileWriting, [&](WindowId by, WindowId) { taker = by; }, [&] { return now.load(); });
    clickInto(editor);
    const xcb_window_t ours = showInsistently(OpeningMark::make());
    EXPECT_TRUE(waitUntil([&] { return taker == ours; }));
    confirmReturn(editor);
    clickInto(editor);
    const xcb_window_t page = show();
    EXPECT_TRUE(waitUntil([&] { return x.focus() == page; }));
    guard.leaveOut(0); // returns once the guard knows
    now = 2s;
    press(letterB);
    EXPECT_TRUE(waitUntil([&] { return typed[page] == QList{letterB}; }));
}

TEST_F(XKeyGuardTest, whoScrollsInAnotherWindowStillWritesWhereHeDidAndWaitsForOurs)
{
    const xcb_window_t page = show();
    ASSERT_TRUE(waitUntil([&] { return x.focus() == page; }));
    turnTo(editor);
    const auto scrollIn = [this](xcb_window_t window) {
        xcb_ewmh_request_restack_window(x.ewmh(), x.screen(), window, XCB_NONE, XCB_STACK_MODE_ABOVE);
        clickInto(window, wheelDown);
    };
    std::atomic<WindowId> taker = 0, former = 0;
    const auto returned = [&](WindowId by, WindowId from) {
        former = from;
        taker = by;
    };
    {
        XKeyGuard guard(Windows::KeysStay::Always, returned, [] { return 1s; });
        scrollIn(page);
        const xcb_window_t ours = showInsistently(OpeningMark::make());
        EXPECT_TRUE(waitUntil([&] { return taker == ours; }));
        EXPECT_EQ(former, editor);
        confirmReturn(editor);
    }
    taker = 0;
    XKeyGuard guard(Windows::KeysStay::WhileWriting, returned, [] { return 1s; });
    scrollIn(page);
    const xcb_window_t ours = showInsistently(OpeningMark::make());
    EXPECT_TRUE(waitUntil([&] { return x.focus() == ours; }));
    guard.leaveOut(0); // returns once the guard knows
    EXPECT_EQ(taker, 0U);
}

TEST_F(XKeyGuardTest, whatARunningProgramStartsForUsIsNotHisAfterAClick)
{
    const XKeyGuard guard(Windows::KeysStay::Always, [](WindowId, WindowId) {}, [] { return 1s; });
    QProcess fileManager;
    fileManager.start(u"sh"_s, {u"-c"_s, u"read -r line; xterm -e sleep 60 & wait"_s});
    ASSERT_TRUE(fileManager.waitForStarted());
    OpeningMark::makeFor(int(fileManager.processId()));
    clickInto(editor);
    fileManager.write("\n");
    ASSERT_TRUE(waitUntil([&] { return windows().size() == 2; }));
    const xcb_window_t shown = windows().constLast();
    EXPECT_TRUE(waitUntil([&] {
        return XProperty(x, shown, x.ewmh()->_NET_WM_USER_TIME).numbers() == QList<quint32>{0};
    })) << "it has to open without the keys";
    ::kill(x.connectedProcess(shown), SIGKILL);
    fileManager.waitForFinished();
}

TEST_F(XKeyGuardTest, whereOurWorkTypesIsNotWhereAnEarlierOrdersWindowIs)
{
    const xcb_window_t agent = show();
    ASSERT_TRUE(waitUntil([&] { return x.focus() == agent; }));
    turnTo(editor);
    std::atomic<WindowId> taker = 0, former = 0;
    XKeyGuard guard(Windows::KeysStay::Always, [&](WindowId by, WindowId from) {
        former = from;
        taker = by;
    });
    const QString earlier = OpeningMark::make();
    guard.endWork();
    guard.turnTo(agent);
    turnTo(agent);
    const xcb_window_t late = showInsistently(earlier);
    EXPECT_TRUE(waitUntil([&] { return taker == late && x.focus() == agent; }));
    EXPECT_EQ(former, agent);
}

TEST_F(XKeyGuardTest, whatHeAsksUsForDuringOrAfterTheWorkIsHisButNoneOfItsLateWindows)
{
    const XConnection program; // ours, with an overlay
    const xcb_window_t island = xcb_generate_id(program.xcb());
    const uint32_t isOverlay = true;
    xcb_create_window(program.xcb(), XCB_COPY_FROM_PARENT, island, x.root(), 800, 500, 100, 100, 0,
                      XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT, &isOverlay);
    xcb_map_window(program.xcb(), island);
    xcb_flush(program.xcb());
    ASSERT_TRUE(waitUntil([&] { return x.isInView(island); }));
    for (const bool isOver : {true, false}) {
        std::atomic<WindowId> taker = 0;
        XKeyGuard guard(
            Windows::KeysStay::WhileWriting, [&](WindowId by, WindowId) { taker = by; }, [] { return 1s; }, island);
        const QString work = OpeningMark::make();
        isOver ? guard.endWork() : guard.turnToNext();
        EXPECT_TRUE(waitUntil([now = OpeningMark::now()] { return OpeningMark::now() > now; }));
        clickInto(island);
        const xcb_window_t page = show(OpeningMark::make());
        EXPECT_TRUE(waitUntil([&] { return x.focus() == page; }));
        const xcb_window_t late = showInsistently(work);
        EXPECT_TRUE(waitUntil([&] { return taker == late && x.focus() == page; }));
        press(letterB);
        EXPECT_TRUE(waitUntil([&] { return typed[page] == QList{letterB}; }));
        confirmReturn(page);

        guard.turnTo(editor); // he clicks its card
        turnTo(editor);
        const xcb_window_t later = showInsistently(work);
        EXPECT_TRUE(waitUntil([&] { return taker == later && x.focus() == editor; }));
        confirmReturn(editor);
    }

    for (const bool isByEscape : {false, true}) {
        turnTo(editor);
        if (isByEscape)
            xcb_set_input_focus(x.xcb(), XCB_INPUT_FOCUS_PARENT, island, XCB_CURRENT_TIME);
        x.catchUp();
        std::atomic<std::chrono::seconds> now = 1s;
        XKeyGuard guard(Windows::KeysStay::WhileWriting, [](WindowId, WindowId) {}, [&] { return now.load(); }, island);
        const QString link = OpeningMark::make();
        guard.endWork();
        isByEscape ? press(escape) : clickInto(island); // which closes
        guard.passTo(editor);
        turnTo(editor);
        now = 5s;
        const xcb_window_t page = showInsistently(link);
        EXPECT_TRUE(waitUntil([&] { return x.focus() == page; }));
        guard.leaveOut(0); // returns once the guard knows
        now = 6s;
        press(letterB);
        EXPECT_TRUE(waitUntil([&] { return typed[page] == QList{letterB}; })) << "he has waited for it";
    }
}

TEST_F(XKeyGuardTest, ourOwnStrokesGetInWithoutTheUsersNextLetter)
{
    const xcb_window_t agent = show();
    ASSERT_TRUE(waitUntil([&] { return x.focus() == agent; }));
    turnTo(editor);
    XKeyGuard guard(Windows::KeysStay::UntilWriting, [](WindowId, WindowId) {});
    turnTo(agent);
    for (int time = 0; time < 2; ++time) {
        guard.leaveOut(agent);
        xcb_set_input_focus(x.xcb(), XCB_INPUT_FOCUS_PARENT, agent, XCB_CURRENT_TIME);
        press(letterA);
        guard.leaveOut(0);
        press(letterB);
    }
    EXPECT_TRUE(waitUntil([&] { return typed[editor] == QList{letterB, letterB}; }));
    EXPECT_EQ(typed[agent], (QList{letterA, letterA}));
}

TEST_F(XKeyGuardTest, atTheEndOnlyANewWindowKeepsWhatItGotByItself)
{
    const xcb_window_t agent = show();
    ASSERT_TRUE(waitUntil([&] { return x.focus() == agent; }));
    turnTo(editor);
    QList<WindowId> returned; // the window manager may have to be told, too
    const auto note = [&](WindowId taker, WindowId) { returned << taker; };
    auto guard = std::make_unique<XKeyGuard>(Windows::KeysStay::UntilWriting, note);
    turnTo(agent);
    guard.reset();
    EXPECT_EQ(returned, QList<WindowId>{agent});

    guard = std::make_unique<XKeyGuard>(Windows::KeysStay::UntilWriting, note);
    const xcb_window_t browser = show();
    ASSERT_TRUE(waitUntil([&] { return x.focus() == browser; }));
    guard.reset();
    EXPECT_EQ(returned, QList<WindowId>{agent});
}

TEST_F(XKeyGuardTest, aProgramThatStandsStillHoldsNobodysKeyboard)
{
    const xcb_window_t browser = show();
    ASSERT_TRUE(waitUntil([&] { return x.focus() == browser; }));
    turnTo(editor);

    std::atomic<bool> isStanding = false;
    std::latch goesOn(1);
    const XKeyGuard guard(Windows::KeysStay::Always, [&](WindowId, WindowId) {
        isStanding = true;
        goesOn.wait();
    });
    activate(browser);
    EXPECT_TRUE(waitUntil([&] { return isStanding.load(); }));
    EXPECT_TRUE(waitUntil([&] {
        xcb_set_input_focus(x.xcb(), XCB_INPUT_FOCUS_PARENT, browser, XCB_CURRENT_TIME); // its manager may be late
        press(letterB);
        return !typed[browser].isEmpty();
    }));
    goesOn.count_down();
}
