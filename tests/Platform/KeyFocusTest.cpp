#include "Platform/KeyFocus.h"

#include "FakeField.h"
#include "FakeKeys.h"
#include "FakeWindows.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct OpeningWindows : FakeWindows
{
    QList<WindowId> opened;
    bool isOpenedLast(WindowId id) const override { return opened.contains(id); }
    bool hasKeys(const QWindow &window) const override { return !activeWindow && window.isActive(); }
    void giveKeysTo(QWindow &overlay) override
    {
        FakeWindows::giveKeysTo(overlay);
        activeWindow = 0;
    }
    void bringForward(WindowId id)
    {
        activeWindow = id;
        Q_EMIT activeChanged();
    }
};

struct KeyFocusTest : testing::Test
{
    /// Like a desktop, this does not count an overlay of Brillhaven as the active window.
    void take(QWindow &overlay)
    {
        keys.take(overlay);
        while (!overlay.isActive())
            QCoreApplication::processEvents();
        desktop.activeWindow = 0;
    }

    TestPlatform platform;
    OpeningWindows &desktop = platform.use<OpeningWindows>(platform.windows);
    FakeKeys &keyboard = FakeKeys::installIn(platform);
    KeyFocus &keys = KeyFocus::shared();
    QWindow island, bubble;
};

} // namespace

TEST_F(KeyFocusTest, theKeysGoBackWhereTheUserWas)
{
    island.show();
    bubble.show();
    desktop.windows = {{.id = 3}, {.id = 7}};
    desktop.activeWindow = 7;
    take(bubble);
    take(island);
    keys.giveBack(bubble);
    EXPECT_EQ(desktop.activeWindow, 0U) << "The island has them now";
    keys.noteUser();
    EXPECT_TRUE(keys.isUserElsewhere(7)) << "What he types in the island must not go there";

    const KeyFocus::Place user = keys.place();
    desktop.activeWindow = 3; // a terminal, brought to the front to get an order
    keys.returnTo(user);
    EXPECT_TRUE(island.isActive());
    desktop.windows = {{.id = 7}};
    desktop.activeWindow = 0;
    keys.giveBack(island);
    EXPECT_EQ(desktop.activeWindow, 7U);

    desktop.windows = {{.id = 3, .ownerPid = 1}, {.id = 7, .ownerPid = 1}};
    take(island);
    keys.giveBack(island);
    EXPECT_EQ(desktop.activeWindow, 7U) << "not the one that lies above it";
    take(island);
    desktop.windows.prepend({.id = 9, .ownerPid = 1}); // an answer to the mail in it
    keys.giveBack(island);
    EXPECT_EQ(desktop.activeWindow, 9U);
}

TEST_F(KeyFocusTest, aClickedAnswerLeavesThemWhereTheyWere)
{
    island.show();
    desktop.windows = {{.id = 7}};
    desktop.activeWindow = 7;
    Q_EMIT keyboard.leftButtonPressed(); // on "Yes"
    take(island);
    keys.noteAnswer();
    EXPECT_EQ(desktop.activeWindow, 7U);

    Q_EMIT keyboard.leftButtonPressed(); // in the message field
    take(island);
    platform.time().advance(1s);
    keyboard.tap(48); // to "Yes"
    keys.noteAnswer();
    EXPECT_EQ(desktop.activeWindow, 0U);
    Q_EMIT keyboard.leftButtonPressed();
    keys.take(island);
    keys.noteAnswer();
    EXPECT_EQ(desktop.activeWindow, 0U) << "He was writing there before";
}

TEST_F(KeyFocusTest, theyStayWhereTheUserHasMovedThem)
{
    const auto pressWith = [this](KeyCode modifier) {
        keyboard.press(modifier);
        keyboard.tap(48);
        keyboard.release(modifier);
    };
    const struct { const char *what; std::function<void()> happens; bool hasMoved; } cases[] = {
        {"nothing", [] {}, false},
        {"a click", [this] { Q_EMIT keyboard.leftButtonPressed(); }, true},
        {"Alt+Tab", [&] { pressWith(Key::leftOption); }, true},
        {"a shortcut with Super", [&] { pressWith(Key::leftCommand); }, true},
        {"AltGr for a letter", [&] { pressWith(Key::rightOption); }, false},
    };
    for (const auto &[what, happens, hasMoved] : cases) {
        desktop.activeWindow = 7;
        const KeyFocus::Place user = keys.place();
        desktop.activeWindow = 3;
        keyboard.unread = happens;
        keys.returnTo(user);
        EXPECT_EQ(desktop.activeWindow, hasMoved ? 3U : 7U) << what;
    }
}

TEST_F(KeyFocusTest, aToolGivesThemBackToWhereTheUserWentBeforeItTookThem)
{
    desktop.activeWindow = 7;
    keys.noteUser();
    keyboard.press(Key::leftOption);
    keyboard.tap(48);
    keyboard.release(Key::leftOption);
    desktop.activeWindow = 5;
    for (const WindowId form : {3, 4}) {
        keys.noteUserAgain();
        desktop.activeWindow = form;
    }
    keys.returnToUser();
    EXPECT_EQ(desktop.activeWindow, 5U);
}

TEST_F(KeyFocusTest, whoTypesOnGetsThemBackFromATool)
{
    constexpr KeyCode letterA = 0;
    desktop.activeWindow = 7;
    keys.noteRequest(); // by a click on "Yes"
    keys.noteUser();
    for (int time = 0; time < 2; ++time) { // a browser may take them once more
        desktop.activeWindow = 3;
        EXPECT_EQ(keys.hasUserActed(), time > 0);
        keyboard.tap(letterA);
        QCoreApplication::processEvents();
        EXPECT_EQ(desktop.activeWindow, 7U);
        EXPECT_TRUE(keys.hasUserActed());
    }
    keys.noteUserAgain();
    EXPECT_FALSE(keys.hasUserActed());
}

TEST_F(KeyFocusTest, whatNeedsThemElsewhereWaitsForAPauseInTyping)
{
    constexpr KeyCode letterA = 0, enter = 36;
    keyboard.tap(letterA);
    const auto pause = keys.pauseInTyping({});
    platform.time().advance(1s);
    keyboard.tap(letterA);
    platform.time().advance(1s);
    EXPECT_FALSE(pause.isReady());
    platform.time().advance(1s);
    EXPECT_TRUE(pause.isReady());

    keyboard.tap(enter);
    const auto secondPause = keys.pauseInTyping({});
    EXPECT_FALSE(secondPause.isReady()) << "the next line may follow";
    const FakeField composer(u"composerField"_s);
    keyboard.tap(enter);
    EXPECT_TRUE(keys.pauseInTyping({}).isReady());
    platform.time().advance(2s);
    EXPECT_TRUE(secondPause.isReady());
}

TEST_F(KeyFocusTest, whatAToolHasOpenedKeepsThemForAUserWhoWaits)
{
    for (const bool opens : {false, true}) {
        desktop.activeWindow = 7;
        keys.noteRequest();
        keys.noteUser();
        desktop.activeWindow = 3;
        if (opens)
            keys.noteOpened();
        keys.returnToUser();
        EXPECT_EQ(desktop.activeWindow, opens ? 3U : 7U);
    }
    keys.noteUser(); // for the next tool
    keys.noteOpened();
    keys.returnToUser();
    keyboard.tap(0);
    QCoreApplication::processEvents();
    EXPECT_EQ(desktop.activeWindow, 7U) << "He writes on, and hasn't seen the dialog";
    keys.noteTurnEnd();
    desktop.activeWindow = 3;
    keyboard.tap(0);
    QCoreApplication::processEvents();
    EXPECT_EQ(desktop.activeWindow, 3U) << "By now it is his";
    keys.noteRequest();
    EXPECT_FALSE(keys.hasGoneOn());
    Q_EMIT keyboard.leftButtonPressed();
    EXPECT_TRUE(keys.hasGoneOn());
}

TEST_F(KeyFocusTest, whatTheUserOpensWhileAToolWorksIsHis)
{
    desktop.windows = {{.id = 3, .ownerPid = 1}, {.id = 7, .ownerPid = 2}};
    desktop.activeWindow = 7;
    keys.noteUser();
    const auto isHis = [this](const DesktopWindow &window) {
        desktop.windows.prepend(window);
        desktop.bringForward(window.id);
        return !keys.isUserElsewhere(window.id);
    };
    EXPECT_FALSE(isHis({.id = 4, .ownerPid = 1, .transientFor = 3})) << "The tool has pressed a button there";
    EXPECT_FALSE(isHis({.id = 5, .ownerPid = 1}));
    desktop.bringForward(7);
    EXPECT_TRUE(isHis({.id = 8, .ownerPid = 2, .transientFor = 7})) << "Save as";
    desktop.windows.removeFirst();
    desktop.bringForward(7);
    EXPECT_FALSE(keys.isUserElsewhere(7));
    keys.noteProgram(2);
    EXPECT_FALSE(isHis({.id = 11, .ownerPid = 2, .transientFor = 7})) << "the tool's, as it presses something there";
    desktop.bringForward(7);
    keyboard.press(Key::leftControl);
    keyboard.press(KeyCode(1));
    EXPECT_TRUE(isHis({.id = 12, .ownerPid = 2, .transientFor = 7}));
    desktop.bringForward(7);
    keys.noteProgram(1);
    EXPECT_TRUE(isHis({.id = 9, .ownerPid = 2})) << "a new message";
    EXPECT_TRUE(isHis({.id = 10, .ownerPid = 6})) << "another program";
    desktop.bringForward(3);
    EXPECT_TRUE(keys.isUserElsewhere(3));
}

TEST_F(KeyFocusTest, dictatingCountsAsTyping)
{
    desktop.activeWindow = 7;
    keys.noteRequest();
    keys.noteUser();
    desktop.activeWindow = 3;
    keys.setDictating(true);
    EXPECT_EQ(desktop.activeWindow, 7U);
    desktop.activeWindow = 3; // by a click of the tool's that was under way
    const auto isBack = keys.untilHeWritesOn({});
    EXPECT_EQ(desktop.activeWindow, 7U);

    const auto pause = keys.pauseInTyping({});
    platform.time().advance(10s);
    EXPECT_FALSE(pause.isReady());
    EXPECT_TRUE(keys.pauseInKeys({}).isReady()) << "the text itself would wait for ever";
    keys.setDictating(false);
    platform.time().advance(1s);
    EXPECT_FALSE(pause.isReady()) << "the next sentence may follow";
    platform.time().advance(1s);
    EXPECT_TRUE(pause.isReady());
}

TEST_F(KeyFocusTest, whatIsTypedStandsInTheWindowInFront)
{
    desktop.activeWindow = 7;
    keyboard.tap(0);
    keyboard.tap(0);
    desktop.activeWindow = 8;
    keyboard.tap(36);
    EXPECT_TRUE(keys.unsentText().stands(7));
    EXPECT_FALSE(keys.unsentText().stands(8));
}

TEST_F(KeyFocusTest, aWindowMayHaveThemIfTheUserHasAskedForItAndDoesNotWriteOn)
{
    constexpr KeyCode letterA = 0, enter = 36;
    using enum KeyFocus::Opening;
    const FakeField composer(u"composerField"_s);
    /// When the user asked for a window, as the window manager is told.
    const auto askedAt = [&](KeyFocus::Opening why) {
        keys.beforeOpening(why);
        return OpeningMark::Time(OpeningMark::make().section("_TIME"_L1, 1).toLongLong());
    };
    const OpeningMark::Time start = OpeningMark::now();
    keyboard.tap(letterA);
    EXPECT_EQ(askedAt(ForRequest), OpeningMark::longAgo) << "of a phone, while he writes a message";
    keyboard.tap(enter);
    const OpeningMark::Time sent = askedAt(ForRequest);
    EXPECT_GE(sent, start);
    EXPECT_EQ(askedAt(ByItself), OpeningMark::longAgo);
    EXPECT_EQ(askedAt(ForRequest), sent) << "the window manager knows whether he writes elsewhere since";
    keyboard.tap(letterA);
    EXPECT_EQ(askedAt(ForRequest), OpeningMark::longAgo) << "he writes the next message";
    EXPECT_GE(askedAt(ForPress), sent);
    Q_EMIT keyboard.leftButtonPressed();
    EXPECT_EQ(askedAt(ForRequest), OpeningMark::longAgo) << "he is about to write it";
}

TEST_F(KeyFocusTest, aWindowThatOpensTakesThemUnlessTheUserWritesOn)
{
    constexpr KeyCode letterA = 0, enter = 36;
    FakeField composer(u"composerField"_s);
    const auto openWindow = [] {
        {
            QWindow other;
            other.show();
            other.requestActivate();
            while (!other.isActive())
                QCoreApplication::processEvents();
        } // as if it were another program's
        Q_EMIT qGuiApp->focusWindowChanged(nullptr);
        QCoreApplication::processEvents();
    };
    take(composer);
    keyboard.tap(enter);
    keys.beforeOpening(KeyFocus::Opening::ForRequest);
    openWindow();
    EXPECT_FALSE(composer.isActive());

    take(composer);
    keyboard.tap(enter);
    keys.beforeOpening(KeyFocus::Opening::ForRequest);
    keyboard.tap(letterA);
    openWindow();
    EXPECT_TRUE(composer.isActive());

    keys.beforeOpening(KeyFocus::Opening::ByItself);
    keyboard.press(Key::leftOption);
    keyboard.tap(48);
    keyboard.release(Key::leftOption); // only now the window manager goes to the next window
    openWindow();
    EXPECT_FALSE(composer.isActive());
}

TEST_F(KeyFocusTest, whatOpensLeavesThemToWhoeverWritesElsewhere)
{
    constexpr WindowId letter = 7, other = 8, terminal = 3;
    using enum KeyFocus::Opening;
    const auto click = [this] { Q_EMIT keyboard.leftButtonPressed(); };
    const auto write = [this] { keyboard.tap(0); };
    const struct { const char *what; KeyFocus::Opening why; std::function<void()> meanwhile; QList<WindowId> opened; WindowId end; } cases[] = {
        {"an agent's terminal", ByItself, [] {}, {terminal}, letter},
        {"after a click into the letter", ByItself, click, {terminal}, letter},
        {"after a turn to another window", ByItself, [&] { click(), desktop.bringForward(other); }, {terminal}, other},
        {"the letter's own dialog", ByItself, [] {}, {}, terminal},
        {"what the user waits for", ForRequest, [] {}, {terminal}, terminal},
        {"what he no longer waits for", ForRequest, write, {terminal}, letter},
        {"what he no longer waits for, as he begins a capital", ForRequest, [&] { write(), keyboard.press(Key::leftShift); }, {terminal}, letter},
        {"another window of what he has waited for", ForRequest, [&] { desktop.bringForward(other), write(); }, {other, terminal}, terminal},
        {"a terminal that was there when he clicked", ByItself, [&] { desktop.windows << DesktopWindow{.id = terminal}, click(); }, {terminal}, terminal},
    };
    for (const auto &[what, why, meanwhile, opened, end] : cases) {
        desktop.windows = {{.id = letter}, {.id = other}};
        desktop.bringForward(letter);
        desktop.opened = opened;
        keys.noteRequest();
        keys.beforeOpening(why);
        meanwhile();
        desktop.bringForward(terminal);
        EXPECT_EQ(desktop.activeWindow, end) << what;
        desktop.bringForward(terminal);
        EXPECT_EQ(desktop.activeWindow, terminal) << what << ": only once";
        keyboard.release(Key::leftShift);
    }
    desktop.windows = {{.id = letter, .ownerPid = 1}, {.id = other, .ownerPid = 2}};
    desktop.bringForward(letter);
    keys.noteRequest();
    keys.beforeOpening(ForRequest);
    write();
    desktop.bringForward(other);
    EXPECT_EQ(desktop.activeWindow, letter) << "from an editor that has a window already";

    for (const bool isHisOwn : {false, true}) {
        desktop.windows = {{.id = letter, .ownerPid = 1}};
        desktop.bringForward(letter);
        keys.noteRequest();
        keys.beforeOpening(ForRequest);
        platform.time().advance(1ms);
        write();
        if (isHisOwn)
            click();
        desktop.windows << DesktopWindow{.id = other, .ownerPid = 1};
        desktop.bringForward(other);
        platform.time().advance(1s);
        EXPECT_EQ(desktop.activeWindow, isHisOwn ? other : letter) << "a new window of the office in which he writes";
        platform.time().advance(1s);
    }
}

TEST_F(KeyFocusTest, whoHasJustLeftTheMessageFieldForHisLetterStaysThere)
{
    constexpr WindowId letter = 7, terminal = 3;
    FakeField composer(u"composerField"_s);
    take(composer);
    keys.beforeOpening(KeyFocus::Opening::ByItself);
    Q_EMIT keyboard.leftButtonPressed();
    desktop.bringForward(letter);
    ASSERT_TRUE(composer.isActive()) << "Qt tells late that it has lost them";
    desktop.opened = {terminal};
    desktop.bringForward(terminal);
    EXPECT_EQ(desktop.activeWindow, letter);

    take(composer);
    keys.beforeOpening(KeyFocus::Opening::ByItself);
    desktop.opened.clear();
    desktop.bringForward(terminal); // of a program that was running
    EXPECT_EQ(desktop.activeWindow, 0U) << "Who writes there doesn't wait for Qt either";
}
