#include "App/Island/IslandState.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Island/IslandHover.h"
#include "App/Mail/MailState.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Platform/KeyFocus.h"
#include "Settings/IslandSettings.h"

#include "FakeField.h"
#include "FakeIslandPanel.h"
#include "FakeScreens.h"
#include "Support.h"
#include "TestPlatform.h"
#include "TestTutorial.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using IslandHoverExpandPolicy::MinimizeReason;
using Opening = IslandState::Opening;

namespace {

struct IslandStateTest : testing::Test
{
    static constexpr QPointF inside{500, 700}, outside{50, 50};

    IslandStateTest()
    {
        platform.screens.reset(screens);
        panel.visualIsland = {200, 400, 600, 400};
        island.setPanel(&panel);
    }

    void pointerEnters() { screens->pointerPlace = inside, island.setHovering(true); }
    void pointerLeaves() { screens->pointerPlace = outside, island.setHovering(false); }
    void pass(Clock::Duration time) { platform.time().advance(time); }

    /// In milliseconds; -1 if it stays as it is.
    int timeUntilItMoves()
    {
        const IslandSurface before = island.surface();
        for (int time = 1; time < 5000; ++time) {
            pass(1ms);
            if (island.surface() != before)
                return time;
        }
        return -1;
    }

    TestPlatform platform;
    FakeScreens *screens = new FakeScreens({});
    FakeIslandPanel panel;
    AppState app;
    IslandState &island = *app.island();
};

} // namespace

TEST_F(IslandStateTest, opensForAPointerThatRestsButNotForOneThatPasses)
{
    pointerEnters();
    pass(79ms);
    pointerLeaves();
    EXPECT_EQ(timeUntilItMoves(), -1);

    pointerEnters();
    EXPECT_EQ(timeUntilItMoves(), 80);
    EXPECT_EQ(panel.syncs, 1);
    EXPECT_EQ(timeUntilItMoves(), -1);
}

TEST_F(IslandStateTest, theFirstClickAfterThePointerHasOpenedItClosesNothing)
{
    const auto clickBar = [this] {
        island.notePress();
        island.toggleSurface();
    };
    for (const auto time : {250ms, 800ms, 60000ms}) {
        pointerEnters();
        pass(time);
        clickBar();
        EXPECT_TRUE(island.isExpanded()) << time.count();
        pass(time);
        clickBar();
        EXPECT_FALSE(island.isExpanded()) << time.count();
        island.setHovering(false);
        pass(1s);
    }

    pointerEnters();
    pass(1s);
    island.notePress(); // on one of the island's buttons
    clickBar();
    EXPECT_FALSE(island.isExpanded());
}

TEST_F(IslandStateTest, theReasonOfACollapseDecidesWhatMayOpenItAgain)
{
    const struct { MinimizeReason reason; int hoverTime; bool opensForNews; } cases[] = {
        {MinimizeReason::UserAction, 480 + 20 + 160, false},
        {MinimizeReason::StopListening, 480 + 20 + 160, false},
        {MinimizeReason::HoverLeave, 80, true},
        {MinimizeReason::OnboardingShown, 80, true},
    };
    BrillhavenSettings::autoExpandOnNotifications.set(true);
    for (const auto &[reason, hoverTime, opensForNews] : cases) {
        island.open(Opening::Doing);
        island.minimizeIsland(reason);
        pointerEnters();
        EXPECT_EQ(timeUntilItMoves(), hoverTime) << int(reason);

        island.minimizeIsland(reason);
        island.open(Opening::News);
        EXPECT_EQ(island.isExpanded(), opensForNews) << int(reason);
    }
}

TEST_F(IslandStateTest, newsOpenItOnlyIfSettingAndTurnAllow)
{
    island.minimizeIsland(MinimizeReason::UserAction); // of a closed island: means nothing
    app.mail()->presentEmailHandoff({.id = u"mail"_s, .expiresAt = platform.time().now().addSecs(180)});
    BrillhavenSettings::autoExpandOnNotifications.set(true);
    island.suppressIslandExpandThisTurn(true);
    island.open(Opening::News);
    EXPECT_FALSE(island.isExpanded());

    island.suppressIslandExpandThisTurn(false);
    island.open(Opening::News);
    EXPECT_TRUE(island.isExpanded());
}

TEST_F(IslandStateTest, aLeaveWaitsUntilTheIslandHasSettled)
{
    for (const auto &[stay, closing] : {std::pair{100ms, 230 + 90}, {1000ms, 90}}) {
        pointerEnters();
        pass(80ms + stay);
        pointerLeaves();
        EXPECT_EQ(timeUntilItMoves(), closing);
    }
}

TEST_F(IslandStateTest, aFalseNoticeOfLeavingIsLeftToTheWatch)
{
    pointerEnters();
    pass(1s);
    island.setHovering(false);
    pass(90ms);
    screens->pointerPlace = outside;
    EXPECT_EQ(timeUntilItMoves(), 160 + 80);
}

TEST_F(IslandStateTest, theWatchWantsTwoMissesInARow)
{
    pointerEnters();
    pass(80ms);
    screens->pointerPlace = outside;
    pass(330ms);
    screens->pointerPlace = inside;
    pass(80ms);
    screens->pointerPlace = outside;
    pass(80ms);
    DictationController::shared().setIsAwaitingApproval(true);
    pass(80ms);
    DictationController::shared().setIsAwaitingApproval(false);
    EXPECT_EQ(timeUntilItMoves(), 200 + 80);
}

TEST_F(IslandStateTest, talkTypingAndTheDrillHoldItUntilTheyEnd)
{
    const std::function<void(bool)> holds[] = {
        [](bool on) { DictationController::shared().setIsAwaitingApproval(on); },
        [](bool on) { showDrill(on ? TutorialDrill::Sessions : TutorialDrill::HoverMinimize); },
        [this](bool on) { panel.hasKeys = on; },
    };
    for (const auto &hold : holds) {
        pointerEnters();
        pass(1s);
        hold(true);
        pointerLeaves();
        EXPECT_EQ(timeUntilItMoves(), -1);
        hold(false);
        pass(280ms);
        EXPECT_FALSE(island.isExpanded());
    }
}

TEST_F(IslandStateTest, anIslandThatDrawsBackFromThePointerWaitsForItsReturn)
{
    pointerEnters();
    pass(1s);
    panel.visualIsland = {200, 720, 600, 80};
    island.setHovering(false);
    EXPECT_EQ(timeUntilItMoves(), -1);

    island.setHovering(true);
    pointerLeaves();
    EXPECT_EQ(timeUntilItMoves(), 90);
}

TEST_F(IslandStateTest, aToolHoldsItOpenOnlyWhileItHasThePointer)
{
    KeyFocus &focus = KeyFocus::shared();
    focus.noteUser();
    island.open(Opening::Pointer);
    pointerEnters();
    focus.setPointing(true);
    pointerLeaves();
    EXPECT_EQ(timeUntilItMoves(), -1);
    focus.setPointing(false);
    EXPECT_GT(timeUntilItMoves(), 0) << "He may be writing beneath it until the tool gets its turn";
}

TEST_F(IslandStateTest, openedFromAfarItWaitsForThePointer)
{
    screens->pointerPlace = outside;
    island.open(Opening::FromAfar);
    island.hover().armHoverLeaveWatch();
    EXPECT_EQ(timeUntilItMoves(), -1);

    pointerEnters();
    pointerLeaves();
    EXPECT_EQ(timeUntilItMoves(), 90);
    EXPECT_FALSE(island.awaitsPointer());
}

TEST_F(IslandStateTest, openedByItselfItWaitsForThePointerAndThenForTheAnswer)
{
    bool takesKeys = false;
    QObject::connect(&island, &IslandState::keysWanted, [&] { takesKeys = true; });
    screens->pointerPlace = outside;
    island.open(Opening::Result);
    island.hover().armHoverLeaveWatch();
    EXPECT_EQ(timeUntilItMoves(), -1);
    EXPECT_FALSE(takesKeys) << "The user may be typing elsewhere";

    app.chat()->setIslandConfirm(IslandConfirm{.id = u"first"_s});
    pointerEnters();
    pointerLeaves();
    EXPECT_EQ(timeUntilItMoves(), -1);
    app.chat()->setIslandConfirm({});
    EXPECT_GT(timeUntilItMoves(), 0);

    // A question on which the user has closed the island holds it open no more.
    app.chat()->setIslandConfirm(IslandConfirm{.id = u"second"_s});
    island.open(Opening::Result);
    island.minimizeIsland();
    pointerEnters();
    pass(2s);
    ASSERT_TRUE(island.isExpanded());
    pointerLeaves();
    EXPECT_EQ(timeUntilItMoves(), 90);

    // A new question holds it open, also if it comes during a turn that wants the island shut.
    island.suppressIslandExpandThisTurn(true);
    app.chat()->confirmFlow()->askAboutCalls({{.tool = u"shell"_s}}, [](ApproveCardOutcome, const QString &) {});
    EXPECT_FALSE(island.isExpanded());
    island.suppressIslandExpandThisTurn(false);
    island.open(Opening::Question);
    pointerEnters();
    pointerLeaves();
    EXPECT_EQ(timeUntilItMoves(), -1);
    EXPECT_TRUE(island.isExpanded());
}

TEST_F(IslandStateTest, whatWaitsForTheUsersTypingIsForgottenOnceItIsOldOrUnwanted)
{
    const struct { Opening why; Clock::Duration typing; std::function<void()> meanwhile; bool opens; } cases[] = {
        {Opening::Result, 20s, [] {}, true},
        {Opening::Result, 31s, [] {}, false},
        {Opening::Result, 20s, [this] { island.open(Opening::Click), island.minimizeIsland(); }, false},
        {Opening::Question, 5min, [] {}, true},
        {Opening::Question, 1s, [this] { app.chat()->setIslandConfirm({}); }, false},
    };
    for (const auto &[why, typing, meanwhile, opens] : cases) {
        SCOPED_TRACE(&why - &cases[0].why);
        app.chat()->setIslandConfirm(IslandConfirm{.id = u"call"_s, .createdAt = platform.time().now()});
        std::optional<FakeField> field(u"setting"_s);
        island.open(why, IslandPane::Chat);
        EXPECT_FALSE(island.isExpanded());
        pass(typing);
        meanwhile();
        field.reset();
        ASSERT_TRUE(waitUntil([] { return !QGuiApplication::focusWindow(); }));
        QCoreApplication::processEvents();
        EXPECT_EQ(island.isExpanded(), opens);
        island.minimizeIsland(MinimizeReason::HoverLeave);
    }
}

TEST_F(IslandStateTest, withoutAPointerPositionTheWindowsNoticesDecide)
{
    island.setHovering(true);
    EXPECT_EQ(timeUntilItMoves(), 80);
    EXPECT_EQ(timeUntilItMoves(), -1);
    island.setHovering(false);
    EXPECT_EQ(timeUntilItMoves(), 90);
}

TEST_F(IslandStateTest, collapsingClosesAllThatWasOpenInIt)
{
    island.openSettings();
    island.setIslandFullHeight(true);
    island.setShowModelPicker(true);
    app.chat()->setShowChatComposer(true);
    app.talk()->setVoicePreviewPlaying(u"nova"_s);
    const std::stop_token refresh = island.expandSessionRefreshTask.token();

    island.minimizeIsland();

    EXPECT_FALSE(island.showSettings() || island.islandFullHeight() || island.showModelPicker());
    EXPECT_FALSE(app.chat()->showChatComposer() || app.talk()->voicePreviewPlaying());
    EXPECT_TRUE(refresh.stop_requested());
    EXPECT_FALSE(island.expandSessionRefreshTask.token().stop_requested());
}

TEST_F(IslandStateTest, fullHeightOpensTheChatOrShowsMoreOfThePresentPane)
{
    island.open(Opening::Pointer);
    island.minimizeIsland();
    panel.syncs = 0;
    island.setIslandFullHeight(false);
    EXPECT_EQ(panel.syncs, 0);
    EXPECT_TRUE(island.userCollapsedIsland());

    island.setIslandFullHeight(true);
    EXPECT_TRUE(island.isExpanded() && island.islandFullHeight() && !island.userCollapsedIsland());
    EXPECT_EQ(island.islandPane(), IslandPane::Chat);
    EXPECT_EQ(island.hover().settlingLeft(), 330ms);
    EXPECT_EQ(panel.syncs, 1);

    island.setIslandFullHeight(false);
    island.chooseIslandPane(IslandPane::Sessions);
    island.setIslandFullHeight(true);
    EXPECT_EQ(island.islandPane(), IslandPane::Sessions);
}

TEST_F(IslandStateTest, panesWrapAndReachingSessionsEndsTheDrill)
{
    showDrill(TutorialDrill::Sessions);
    island.cycleIslandPane(IslandState::Direction::Backward);
    EXPECT_EQ(island.islandPane(), IslandPane::Brain);
    EXPECT_TRUE(island.collapseGuards().sessionsDrillActive);
    island.cycleIslandPane(IslandState::Direction::Forward);
    EXPECT_EQ(island.islandPane(), IslandPane::Sessions);
    EXPECT_FALSE(island.collapseGuards().sessionsDrillActive);
}

TEST(IslandHoverExpandPolicy, thePanelStandsInForAnIslandWithoutSize)
{
    const Frame island{200, 400, 600, 400}, panel{0, 300, 1000, 500};
    const struct { QPointF pointer; Frame island, panel; bool isOver; } cases[] = {
        {{195, 395}, island, panel, true}, {{193, 500}, island, panel, false}, {{500, 393}, island, panel, false},
        {{220, 300}, {}, panel, true}, {{218, 300}, {}, panel, false},
        {{632, 300}, {}, {0, 300, 2000, 500}, false}, {{636, 300}, {}, {0, 300, 2000, 500}, true},
        {{0, 0}, {}, {0, 0, 1, 1}, false},
    };
    for (const auto &row : cases)
        EXPECT_EQ(IslandHoverExpandPolicy::isOverIsland(row.pointer, row.island, row.panel), row.isOver) << row.pointer.x();
}
