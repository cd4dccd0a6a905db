#include "Platform/KeyFocus.h"

#include "FakeField.h"
#include "FakeKeys.h"
#include "FakeWindows.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct KeyFocusTest : testing::Test
{
    /// As the desktop tells it: an overlay of ours is no active window.
    void take(QWindow &overlay)
    {
        keys.take(overlay);
        while (!overlay.isActive())
            QCoreApplication::processEvents();
        desktop.activeWindow = 0;
    }

    TestPlatform platform;
    FakeWindows &desktop = platform.use<FakeWindows>(platform.windows);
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

    const KeyFocus::Place user = keys.place();
    desktop.activeWindow = 3; // brought to the front to get an order
    keys.returnTo(user);
    EXPECT_TRUE(island.isActive());
    desktop.windows = {{.id = 3}, {.id = 7, .isOnScreen = false}};
    keys.comeBackTo(user);
    EXPECT_EQ(desktop.activeWindow, 7U) << "That window was on another workspace";
    platform.time().advance(1s);
    EXPECT_TRUE(island.isActive());
    desktop.windows = {{.id = 7}};
    desktop.activeWindow = 0;
    keys.giveBack(island);
    EXPECT_EQ(desktop.activeWindow, 7U);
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

    keyboard.tap(letterA);
    keyboard.tap(enter);
    EXPECT_TRUE(keys.pauseInTyping({}).isReady());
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

TEST_F(KeyFocusTest, aWindowThatHeHasAskedForMayTakeThemUntilHeDoesSomethingElse)
{
    constexpr KeyCode letterA = 0, enter = 36;
    using enum Windows::KeysStay;
    const auto kept = [this](KeyFocus::Opened opened = KeyFocus::Opened::ForUser) {
        const auto work = keys.stay(opened);
        return desktop.keptHow;
    };
    const FakeField composer(u"composerField"_s);
    keyboard.tap(enter);
    EXPECT_EQ(kept(), WhileWriting);
    EXPECT_EQ(kept(KeyFocus::Opened::ForItself), Always);
    keyboard.tap(letterA);
    EXPECT_EQ(kept(), Always) << "he writes the next message";
    keyboard.tap(enter);
    Q_EMIT keyboard.leftButtonPressed();
    EXPECT_EQ(kept(), Always) << "he is about to write it";
    keys.awaitWindow();
    EXPECT_EQ(kept(), WhileWriting);
    keyboard.tap(letterA);
    keys.open(QUrl(u"https://example.org"_s));
    EXPECT_EQ(desktop.keptHow, WhileWriting);
}

TEST_F(KeyFocusTest, whoHasAskedForAWindowTurnsToItUnlessHeWritesOn)
{
    const FakeField composer(u"composerField"_s);
    const auto kept = [this] {
        const auto work = keys.stay(KeyFocus::Opened::ForUser);
        return desktop.keptHow;
    };
    keys.turnToNext();
    EXPECT_FALSE(desktop.next.expired());
    EXPECT_EQ(kept(), Windows::KeysStay::WhileWriting);
    keyboard.tap(0);
    EXPECT_TRUE(desktop.next.expired());
    EXPECT_EQ(kept(), Windows::KeysStay::Always);
    keys.awaitWindow();
    const auto work = keys.stay(KeyFocus::Opened::ForUser);
    EXPECT_FALSE(desktop.next.expired()) << "he has sent off an order";
    platform.time().advance(1min);
    EXPECT_TRUE(desktop.next.expired());
}

TEST_F(KeyFocusTest, theyStayWhileOurWorkOpensAWindow)
{
    const auto open = [this] {
        auto work = keys.stay(KeyFocus::Opened::ForItself);
        platform.time().advance(1min);
        EXPECT_FALSE(desktop.kept.expired());
        EXPECT_FALSE(desktop.activatedMayTakeThem);
        work.reset();
        EXPECT_TRUE(desktop.activatedMayTakeThem) << "the next he asks for himself";
        platform.time().advance(5s); // its window is late
        EXPECT_FALSE(desktop.kept.expired());
    };
    open();
    desktop.activeWindow = 9;
    Q_EMIT desktop.keysReturned(9, 7);
    EXPECT_EQ(desktop.activeWindow, 7U);
    platform.time().advance(4s);
    EXPECT_TRUE(desktop.kept.expired());

    {
        auto opening = keys.stay(KeyFocus::Opened::ForUser);
        const auto order = keys.stayUntilWriting();
        opening.reset();
        EXPECT_FALSE(desktop.activatedMayTakeThem) << "the agent's window is not for what he writes";
    }

    const auto work = keys.stay(KeyFocus::Opened::ForItself);
    EXPECT_TRUE(keys.pauseInTyping({}).isReady());
    EXPECT_FALSE(desktop.kept.expired()) << "the window that was opened may still be on its way";
    EXPECT_TRUE(desktop.activatedMayTakeThem) << "what waits for a pause needs them elsewhere";
}
