#include "App/Companion/Hud/CompanionHudController.h"

#include "App/Activity/ActivityState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Island/IslandState.h"
#include "App/Settings/Companion/HudPage.h"
#include "Dictation/DictationController.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Logout.h"
#include "Settings/BrainSettings.h"
#include "Settings/CompanionSettings.h"

#include "FakeScreens.h"
#include "TestTutorial.h"
#include "TurnStage.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace BrillhavenSettings;
using Phase = CompanionFlightPhase;

namespace {

const Screen mainScreen{.frame = {0, 0, 1440, 950}, .visibleFrame = {0, 25, 1440, 900}};
const Screen secondScreen{.frame = {1440, 0, 1000, 800}, .visibleFrame = {1440, 0, 1000, 800}};
constexpr QPointF home(1368, 447);

struct CompanionHud : testing::Test, TurnStage
{
    FakeScreens &screens = platform.use<FakeScreens>(platform.screens, QList{mainScreen});
    CompanionHudController &hud = *app->companion()->hud();

    CompanionHud()
    {
        OnboardingCoordinator::shared().finish();
        hud.attach();
    }
    ~CompanionHud() override { hud.shutdown(); }

    QPointF origin() const { return {hud.headFrame().x, hud.headFrame().y}; }
    QSizeF bubbleSize() const { return {hud.bubbleFrame().width, hud.bubbleFrame().height}; }
    void pass(std::chrono::milliseconds time) { platform.time().advance(time); }
    void drag(QPointF by)
    {
        const QPointF grip = origin() + QPointF(28, 28);
        hud.dragBegan(grip);
        hud.dragMoved(grip + by);
        hud.headReleased();
    }
};

} // namespace

TEST(CompanionHudAtFirstStart, showsOnlyForTheDrillUntilTheSetupIsFinished)
{
    TestPlatform platform;
    AppState app;
    CompanionHudController &hud = *app.companion()->hud();
    hud.attach();
    EXPECT_FALSE(hud.isHeadVisible());
    EXPECT_FALSE(wait(hud.presentTalkReview(u"unseen"_s, {})));
    showDrill(TutorialDrill::TalkConfirm);
    EXPECT_TRUE(hud.isHeadVisible());
    showDrill(TutorialDrill::Sessions);
    EXPECT_FALSE(hud.isHeadVisible());
    OnboardingCoordinator::shared().finish();
    EXPECT_TRUE(hud.isHeadVisible());
    hud.shutdown();
}

TEST(CompanionHudAtFirstStart, showsWhenTheSetupIsPutOff)
{
    TestPlatform platform;
    AppState app;
    CompanionHudController &hud = *app.companion()->hud();
    hud.attach();
    showDrill(TutorialDrill::Sessions).skipAll();
    EXPECT_TRUE(hud.isHeadVisible());
    hud.shutdown();
}

TEST_F(CompanionHud, tellsATapFromADragAndStaysOnTheScreen)
{
    drag({-4.9, 0});
    EXPECT_TRUE(hud.isExpanded());
    EXPECT_EQ(origin(), home);
    drag({-5, 0});
    EXPECT_TRUE(hud.isExpanded());
    EXPECT_EQ(origin(), QPointF(1363, 447));
    drag({-3000, 3000});
    EXPECT_EQ(hudHeadOrigin(), QPointF(16, 853));
    EXPECT_EQ(hud.bubbleFrame().x, 82);
}

TEST_F(CompanionHud, growsAroundItsCentreButNotOverTheScreensEdge)
{
    app->companion()->applyHudHeadDiameter(200);
    EXPECT_EQ(hud.headFrame(), (Frame{1296, 411, 128, 128}));
    EXPECT_EQ(hudHeadOrigin(), QPointF(1296, 411));
    app->companion()->applyHudHeadDiameter(56);
    EXPECT_EQ(origin(), QPointF(1332, 447));
}

TEST_F(CompanionHud, comesBackFromAScreenThatIsUnplugged)
{
    screens.change({mainScreen, secondScreen});
    drag({500, 0});
    screens.change({mainScreen});
    EXPECT_EQ(origin(), home);
    hud.shutdown();
    hud.attach();
    EXPECT_EQ(origin(), home);
    screens.change({mainScreen, secondScreen});
    EXPECT_EQ(origin(), QPointF(1868, 447));
}

TEST_F(CompanionHud, growsWithItsFirstQuestionAndKeepsTheSizeThatTheUserGaveIt)
{
    script({Brain::says("SPEAK: In May.\nCHAT:\nIn May, after the last frost.")});
    hud.expand();
    EXPECT_EQ(bubbleSize(), QSizeF(300, 136));
    hud.resizeMoved({0, 0});
    hud.resizeEnded();
    hud.setUnderlayContext(HudUnderlayContext{.appName = u"Editor"_s});
    EXPECT_EQ(bubbleSize(), QSizeF(300, 172));
    hud.setUnderlayContext({});

    hud.setDraft(u" When do I sow beans?\n"_s);
    hud.send();
    EXPECT_EQ(hud.draft(), QString());
    EXPECT_EQ(bubbleSize(), QSizeF(450, 335));
    hud.setDraft(u"And peas?"_s);
    EXPECT_EQ(reply(), u"In May, after the last frost."_s);
    EXPECT_EQ(chat().orchestratorChat().size(), 2) << "It is spoken, too, but shown once";
    EXPECT_FALSE(app->island()->isExpanded());

    hud.resizeMoved({100, 100});
    hud.resizeMoved({1000, 150});
    hud.resizeEnded();
    EXPECT_EQ(hudBubbleSize(), QSizeF(720, 385));

    hud.openInIsland();
    EXPECT_FALSE(hud.isExpanded());
    EXPECT_TRUE(app->island()->isExpanded() && app->island()->awaitsPointer());
    EXPECT_EQ(app->island()->islandPane(), IslandPane::Chat);
    EXPECT_EQ(chat().chatInputDraft(), u"And peas?"_s);
    EXPECT_EQ(hud.draft(), QString());
}

TEST_F(CompanionHud, keepsTheIslandShutThroughAToolApproval)
{
    const auto write = Brain::calls("write_file", R"({"path":"~/.config/autostart/x.desktop","content":"x"})");
    script({write, Brain::says("Done.")});
    hud.expand();
    hud.setDraft(u"write the file x.desktop"_s);
    hud.send();
    reply();
    ASSERT_TRUE(chat().islandConfirm());
    answerCard(true);
    pass(1s);
    EXPECT_TRUE(reply().startsWith("Done."_L1));
    EXPECT_FALSE(app->island()->isExpanded());
}

TEST_F(CompanionHud, opensAndClosesWithThePointerOnlyIfAskedTo)
{
    hud.pointerEnteredHead();
    pass(1s);
    EXPECT_FALSE(hud.isExpanded());

    hudHoverExpand.set(true);
    hud.pointerEnteredHead();
    pass(319ms);
    hud.pointerExitedChrome();
    pass(1s);
    EXPECT_FALSE(hud.isExpanded());
    hud.pointerEnteredHead();
    pass(320ms);
    hud.pointerExitedChrome();
    pass(279ms);
    hud.pointerEnteredChrome();
    pass(1s);
    EXPECT_TRUE(hud.isExpanded());
    hud.pointerExitedChrome();
    pass(280ms);
    EXPECT_FALSE(hud.isExpanded());

    hud.pointerEnteredHead();
    pass(320ms);
    hud.toggleBubble();
    EXPECT_TRUE(hud.isExpanded()) << "for whoever clicks to write";
    hud.updateInputFocus(true);
    hud.toggleBubble();
    EXPECT_FALSE(hud.isExpanded());
}

TEST_F(CompanionHud, letsClicksThroughOnlyWhereThePointerCanWakeItAgain)
{
    HudPage page(*app);
    page.setLetsClicksThrough(true);
    EXPECT_FALSE(hud.ignoresMouse());

    screens.pointerPlace = QPointF();
    hud.refreshVisibility();
    for (const auto &[distance, ignores] : {std::pair(37, true), {36, false}, {37, true}}) {
        screens.pointerPlace = home + QPointF(28 - distance, 28);
        Q_EMIT platform.keys->pointerMoved();
        EXPECT_EQ(hud.ignoresMouse(), ignores) << distance;
    }
    hud.expand();
    EXPECT_FALSE(hud.ignoresMouse());
}

TEST_F(CompanionHud, slidesToTheEdgeAfterASwipeAndStopsWhereItIsHidden)
{
    hud.handleSwipe({-9, 0});
    pass(1s);
    EXPECT_EQ(origin(), home);

    hud.expand();
    hud.handleSwipe({-6, 1});
    pass(40ms);
    hud.handleSwipe({-6, 1});
    pass(HudSwipe::endingPause + 136ms);
    EXPECT_FALSE(hud.isExpanded());
    EXPECT_NEAR(origin().x(), 711, 1);
    drag({0, 300});
    pass(144ms);
    EXPECT_EQ(hudHeadOrigin(), QPointF(16, 447));

    hud.throwHead({0, 500});
    pass(136ms);
    app->companion()->applyShowFloatingVessa(false);
    pass(1s);
    EXPECT_NEAR(origin().y(), 644, 1);
    EXPECT_EQ(hudHeadOrigin(), origin());
}

TEST_F(CompanionHud, lendsItsFaceToTheIslandAndHopsHomeFromItsSide)
{
    hud.expand();
    hud.flyToNotchIfNeeded();
    EXPECT_FALSE(hud.isExpanded() || hud.showsFace());
    app->companion()->applyShowFloatingVessa(false);
    app->companion()->applyShowFloatingVessa(true);
    EXPECT_EQ(hud.flightPhase(), Phase::Docked);

    hud.flyHomeIfNeeded();
    EXPECT_TRUE(hud.showsFace());
    EXPECT_DOUBLE_EQ(hud.faceOffsetX(), -1.35 * 56);
    pass(400ms);
    hud.flyHomeIfNeeded();
    EXPECT_EQ(hud.flightPhase(), Phase::FlyingHome);
    pass(32ms);
    EXPECT_EQ(hud.flightPhase(), Phase::Home);
    EXPECT_TRUE(hud.faceOffsetX() == 0 && hud.faceScale() == 1 && hud.faceAnimates());

    hud.flyToNotchIfNeeded();
    hud.flyHomeIfNeeded();
    hud.flyToNotchIfNeeded();
    pass(1s);
    EXPECT_EQ(hud.flightPhase(), Phase::Docked);
    EXPECT_EQ(hud.faceOffsetX(), 0);

    hud.dragBegan(home);
    hud.dragMoved({});
    hud.flyHomeIfNeeded();
    EXPECT_TRUE(hud.isDragging() && hud.flightPhase() == Phase::Home);
}

TEST_F(CompanionHud, answersEachTalkReviewOnce)
{
    DictationHud &forDictation = DictationController::shared().hud();
    std::stop_source firstStop, thirdStop;
    auto first = forDictation.presentTalkReview(u"one"_s, firstStop.get_token());
    auto second = forDictation.presentTalkReview(u"two"_s, {});
    firstStop.request_stop();
    EXPECT_FALSE(wait(std::move(first)));
    forDictation.appendDictatedText(u"beans "_s);
    hud.send();
    EXPECT_EQ(wait(std::move(second)), u"two beans"_s);
    EXPECT_TRUE(chat().orchestratorChat().isEmpty());

    hud.setDraft(u"half a sent"_s);
    auto third = forDictation.presentTalkReview(u"three"_s, thirdStop.get_token());
    EXPECT_EQ(hud.draft(), u"three"_s);
    thirdStop.request_stop();
    EXPECT_FALSE(wait(std::move(third)));
    EXPECT_EQ(hud.draft(), u"half a sent"_s);
    EXPECT_FALSE(hud.talkReviewPending());

    auto fourth = forDictation.presentTalkReview(u"four"_s, {});
    app->companion()->applyShowFloatingVessa(false);
    EXPECT_FALSE(wait(std::move(fourth)));
}

TEST_F(CompanionHud, losesNothingThatWasTyped)
{
    hud.setDraft(u"half a sent"_s);
    auto first = hud.presentTalkReview(u"one"_s, {});
    auto second = hud.presentTalkReview(u"two"_s, {});
    EXPECT_EQ(hud.draft(), u"two"_s);
    hud.setDraft(u"two beans"_s);
    auto third = hud.presentTalkReview(u"three"_s, {});
    hud.flyToNotchIfNeeded(); // the island opens meanwhile
    hudHoverExpand.set(true);
    hud.pointerExitedChrome();
    pass(1s);
    EXPECT_EQ(hud.draft(), u"three"_s);
    hud.send();
    EXPECT_EQ(wait(std::move(third)), u"three"_s);
    EXPECT_EQ(hud.draft(), u"half a sent two beans"_s);
    EXPECT_FALSE(wait(std::move(first)) || wait(std::move(second)));
}

TEST(Drafts, areThereAgainAfterARestartWithoutTheirKeys)
{
    TestPlatform platform;
    std::optional<AppState> app{std::in_place};
    app->chat()->setChatInputDraft(u"reset-password: node scripts/reset.js"_s);
    app->companion()->hud()->setDraft(u"another for sk-ant-0123456789abcdef"_s);
    app.reset();
    app.emplace();
    EXPECT_EQ(app->chat()->chatInputDraft(), u"reset-password: node scripts/reset.js"_s);
    EXPECT_EQ(app->companion()->hud()->draft(), u"another for [redacted]"_s);

    // A logout may kill the program before it has ended by itself, or be cancelled.
    app->chat()->setChatInputDraft(u"half a sent with sk-ant-0123456789abcdef"_s);
    Q_EMIT Logout::shared().announced();
    EXPECT_EQ(chatDraft(), u"half a sent with [redacted]"_s);
    EXPECT_EQ(app->chat()->chatInputDraft(), u"half a sent with sk-ant-0123456789abcdef"_s);
}

TEST_F(CompanionHud, getsABrainOfItsOwnAsACopyOfTheMainOne)
{
    HudPage page(*app);
    llmProvider.set(LLMProvider::AppleFoundation);
    page.setUsesSharedBrain(false);
    EXPECT_EQ(page.provider(), u"apple_foundation"_s);
    EXPECT_EQ(hudLlmModel(), u"apple-foundation"_s);

    page.selectProvider(u"claude"_s);
    page.selectProvider(u"nobody"_s);
    EXPECT_EQ(app->activity()->statusMessage(), u"HUD brain → Claude (Anthropic)"_s);
    EXPECT_EQ(page.model(), llmClaudeModel());
    EXPECT_TRUE(page.brainLabel().startsWith(u"HUD "));
}
