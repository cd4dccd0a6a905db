#include "App/Panel/PanelFrameDriver.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Island/IslandState.h"
#include "App/Mail/MailState.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Panel/PanelSubscriptions.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Island/Panel/PanelFrameMotion.h"

#include "FakeScreens.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// The open panel is 424 high on the sessions pane, and 384 on the brain pane.
class PanelFrames : public testing::Test
{
protected:
    PanelFrames() { driver.applyFrameIfNeeded(IslandPanel::Animated::No); }

    double heightAfter(Clock::Duration time)
    {
        platform.time().advance(time);
        return driver.frame().height;
    }

    TestPlatform platform;
    static Screen screen(double panel) { return {.frame = {0, 0, 1512, 900}, .visibleFrame = {0, 0, 1512, 900 - panel}}; }
    FakeScreens screens{{screen(32)}};
    AppState app;
    IslandState &island = *app.island();
    PanelFrameDriver driver{app, screens, platform.time()};
    PanelSubscriptions subscriptions{app, driver, platform.time()};
    const IslandPanelPresentation &presentation = driver.presentation();
};

TEST(PanelFrameMotion, followsItsCurves)
{
    using enum PanelFrameMotion::Timing;
    EXPECT_NEAR(PanelFrameMotion::unitProgress(0.25, EaseInOut), 0.1292, 1e-4);
    EXPECT_NEAR(PanelFrameMotion::unitProgress(0.5, EaseOut), 0.6846, 1e-4);
    EXPECT_EQ(PanelFrameMotion::unitProgress(1.3, EaseOut), 1);
}

TEST_F(PanelFrames, theIslandIsDrawnOpenFromTheFirstStepToTheLast)
{
    island.open(IslandState::Opening::Pointer);
    EXPECT_EQ(heightAfter(0ms), 32);
    EXPECT_TRUE(presentation.expanded() && presentation.isAnimating());
    EXPECT_EQ(presentation.revealHeight(32, 32), 32);
    EXPECT_EQ(presentation.revealHeight(228, 32), 208);
    EXPECT_NEAR(heightAfter(128ms), 236, 1);
    EXPECT_EQ(driver.frame().maxY(), 900);
    EXPECT_EQ(heightAfter(128ms), 424);
    EXPECT_FALSE(presentation.isAnimating());
    EXPECT_EQ(driver.sharedVisualIslandFrame(), (Frame{446, 516, 620, 384}));

    island.minimizeIsland();
    EXPECT_GT(heightAfter(112ms), 32);
    EXPECT_TRUE(presentation.expanded());
    EXPECT_EQ(heightAfter(8ms), 32);
    EXPECT_FALSE(presentation.expanded());
}

TEST_F(PanelFrames, changesDuringAMotionBecomeOneMoreMotion)
{
    island.open(IslandState::Opening::Pointer);
    heightAfter(100ms);
    app.chat()->setIsChatBusy(true); // asks for no animation
    island.setIslandPane(IslandPane::Brain);
    EXPECT_EQ(heightAfter(156ms), 424);
    EXPECT_TRUE(presentation.isAnimating());
    EXPECT_EQ(heightAfter(256ms), 384);
    EXPECT_FALSE(presentation.isAnimating());

    island.setIslandPane(IslandPane::Sessions);
    EXPECT_EQ(heightAfter(0ms), 424) << "at once while the chat is busy";
}

TEST_F(PanelFrames, aMotionTurnsRoundWhereItIs)
{
    island.open(IslandState::Opening::Pointer);
    const double reached = heightAfter(128ms);
    const double revealed = presentation.revealHeight(reached, 32);
    island.minimizeIsland();
    EXPECT_EQ(heightAfter(0ms), reached);
    EXPECT_EQ(presentation.revealHeight(reached, 32), revealed);
    EXPECT_EQ(heightAfter(120ms), 32);
    EXPECT_EQ(heightAfter(1s), 32);
}

TEST_F(PanelFrames, stripsAndTheGlowGetTheirRoom)
{
    app.talk()->setStatus(AgentStatus::Thinking);
    EXPECT_EQ(heightAfter(1s), 64);
    EXPECT_EQ(driver.sharedVisualIslandFrame().height, 32);

    island.setIslandPane(IslandPane::Brain);
    island.open(IslandState::Opening::Pointer);
    EXPECT_EQ(heightAfter(1s), 384);
    app.mail()->setEmailUrgentBanner(u"Urgent"_s);
    EXPECT_EQ(heightAfter(1s), 384 + 48);
    island.setStripsHeight(80); // its text has more lines than usual
    EXPECT_EQ(heightAfter(1s), 384 + 88);
}

TEST_F(PanelFrames, aboveWindowsItIsAStripUnlessTheUserSpeaks)
{
    screens.change({screen(0)});
    driver.applyFrameIfNeeded(IslandPanel::Animated::No);
    EXPECT_EQ(driver.frame().height, 4);
    app.talk()->setStatus(AgentStatus::Thinking);
    EXPECT_EQ(heightAfter(1s), 4) << "nobody sees the room for a glow, but it would take clicks";
    DictationController::shared().setPhase(DictationPhase::Recording);
    EXPECT_EQ(heightAfter(1s), 64);
    EXPECT_EQ(driver.sharedVisualIslandFrame().height, 32);
    DictationController::shared().setPhase(DictationPhase::Idle);
    EXPECT_EQ(heightAfter(1s), 4);

    island.open(IslandState::Opening::Pointer);
    EXPECT_EQ(heightAfter(1s), 424);
    island.minimizeIsland();
    EXPECT_EQ(heightAfter(1s), 4);
}

TEST_F(PanelFrames, theSetupEndsWithTheIslandOpen)
{
    OnboardingCoordinator::shared().setIsPresented(true);
    EXPECT_LT(heightAfter(1s), 100);
    OnboardingCoordinator::shared().setIsPresented(false);
    EXPECT_GT(heightAfter(1s), 100);
    EXPECT_EQ(island.islandPane(), IslandPane::Chat);
}
