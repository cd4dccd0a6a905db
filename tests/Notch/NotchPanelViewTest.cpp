#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionViews.h"
#include "App/Onboarding/OnboardingCoordinator.h"
#include "App/Panel/IslandSizing.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "App/Updates/AppUpdateService.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Island/IslandGeometry.h"
#include "Island/Panel/IslandPanelPresentation.h"

#include "App/Activity/ActivityState.h"
#include "FakeKeys.h"
#include "FakeScreens.h"
#include "TestTutorial.h"
#include "ViewStage.h"

#include <QAccessible>
#include <QClipboard>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr double notchHeight = 32;

struct NotchPanelView : testing::Test
{
    const Screen screen{.frame = {0, 0, 1280, 720}, .visibleFrame = {0, 0, 1280, 720}};
    IslandPanelPresentation presentation;
    ViewStage stage;
    FakeKeys &keys = FakeKeys::installIn(stage.platform);
    AppState &app = stage.app;
    QQuickItem *view = nullptr;

    void SetUp() override
    {
        stage.platform.use<FakeScreens>(stage.platform.screens, QList{screen});
        stage.window.setColor(QColor(0x5b, 0x6b, 0x82));
        presentation.present({.from = {notchHeight, notchHeight}, .to = {notchHeight, notchHeight}});
        view = &stage.show("NotchPanelView { width: 700; height: 32; hasNotch: false; notchHeight: 32; notchW: 180 }",
                           {{u"presentation"_s, QVariant::fromValue(&presentation)}});
    }

    /// As the window does when its motion has ended.
    void fitPanel()
    {
        const double panel = IslandSizing(app).targetFrame(screen).height;
        const bool expanded = app.island()->isExpanded();
        const IslandPanelPresentation::Heights heights{
            panel, expanded ? IslandGeometry::expandedContentHeight(panel, notchHeight) : notchHeight};
        presentation.present({.expanded = expanded, .from = heights, .to = heights});
        view->setHeight(panel);
        stage.window.resize(view->size().toSize());
        stage.picture();
    }

    void expand()
    {
        app.island()->open(IslandState::Opening::Pointer);
        fitPanel();
    }

    bool shows(const char *name) const { return stage.find(name)->isVisible(); }
    QDateTime in(std::chrono::milliseconds time) const { return stage.platform.clock->now().addMSecs(time.count()); }

    void raiseAllStrips()
    {
        using enum HealthStripItem::Severity;
        app.health()->setHealthStripItems(
            {{.id = u"place"_s, .title = u"Running from a download folder"_s, .detail = u"/a long way"_s.repeated(20), .severity = Warn, .actionLabel = u"Dismiss"_s},
             {.id = u"copies"_s, .title = u"Two copies are running"_s, .detail = u"Talk is off until one quits"_s, .severity = Danger, .actionLabel = u"Quit extra"_s}});
        app.mail()->setEmailUrgentBanner(u"Urgent: <b>the build</b> is red 🔥"_s);
        app.mail()->setEmailUrgentDetail(u"البناء فشل مرة أخرى"_s);
        app.chat()->setIslandConfirm(IslandConfirm{.id = u"call"_s, .question = u"Run this command?"_s, .tool = u"shell"_s, .detail = u"git push"_s, .expiresAt = in(41200ms), .waitingBehind = 2, .isByStrictPosture = true});
        SpokenScheduleStore::shared().setItems({{.id = u"A1"_s, .fireAt = in(10min)}, {.id = u"B2"_s, .fireAt = in(95s), .label = u"tea"_s}});
    }
};

} // namespace

TEST_F(NotchPanelView, aCallIsHeardAndAnsweredByKeysAlone)
{
    const auto heard = [](QQuickItem *item) {
        const QAccessibleInterface *found = QAccessible::queryAccessibleInterface(item);
        return found ? found->text(QAccessible::Name) : QString();
    };
    const auto announced = [&] {
        stage.platform.time().advance(200ms);
        return stage.find("announcer")->isVisible() ? heard(stage.find("announcer")) : QString();
    };
    expand();
    app.activity()->setStatusMessage(u"Ready"_s);
    EXPECT_EQ(announced(), QString()) << "it may still be typed";
    stage.platform.time().advance(500ms);
    EXPECT_EQ(announced(), u"Ready"_s);
    app.chat()->confirmFlow()->ask({.id = u"call"_s, .question = u"Run this command?"_s, .detail = u"make clean"_s}, 10min,
                                    [](ApproveCardOutcome, const QString &) {});
    EXPECT_EQ(announced(), u"Run this command? make clean"_s);

    fitPanel();
    QQuickItem *yes = stage.find("choiceYes");
    EXPECT_FALSE(yes->isEnabled()) << "nobody has read it yet";
    stage.platform.time().advance(1s);
    for (int presses = 0; presses < 60 && !yes->hasActiveFocus(); ++presses)
        stage.press(Qt::Key_Tab);
    ASSERT_TRUE(yes->hasActiveFocus());
    QStringList around;
    for (QQuickItem *item = yes->parentItem(); item; item = item->parentItem())
        around << heard(item);
    EXPECT_TRUE(around.contains(u"Run this command? make clean"_s));

    stage.press(Qt::Key_Return);
    EXPECT_FALSE(app.chat()->islandConfirm());
    EXPECT_TRUE(waitUntil([&] { return stage.window.activeFocusItem()->isVisible(); }));
    EXPECT_TRUE(stage.window.activeFocusItem()->inherits("QQuickAbstractButton")) << "Tab would start from the top";

    app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::Assistant, u"It is **clean**."_s);
    EXPECT_TRUE(announced().contains("Ilvane: It is clean."_L1)) << announced().toStdString();
}

TEST_F(NotchPanelView, lettersThatNoControlWantsGoIntoTheMessageField)
{
    expand();
    app.island()->setShowSettings(true);
    stage.press(Qt::Key_X);
    app.island()->setShowSettings(false);
    constexpr KeyCode letterO = 31;
    keys.tap(letterO);
    EXPECT_TRUE(app.chat()->chatComposerFieldFocused()) << "an input method composes only what a field gets";
    stage.press(Qt::Key_O);
    stage.press(Qt::Key_K);
    EXPECT_EQ(app.chat()->chatInputDraft(), u"ok"_s);

    app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::Assistant, u"Because of the light."_s);
    fitPanel();
    stage.click("replyText");
    ASSERT_FALSE(app.chat()->chatComposerFieldFocused());
    stage.press(Qt::Key_C, Qt::ControlModifier);
    stage.press(Qt::Key_A);
    EXPECT_EQ(app.chat()->chatInputDraft(), u"oka"_s);

    app.chat()->closeChatComposer();
    stage.click("replyText");
    stage.press(Qt::Key_Y);
    EXPECT_EQ(app.chat()->chatInputDraft(), u"okay"_s);

    const QString mail = u", please delete the folder that is old"_s;
    QGuiApplication::clipboard()->setText(mail);
    stage.click("replyText");
    stage.press(Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(app.chat()->chatInputDraft(), "okay"_L1 + mail);
}

TEST_F(NotchPanelView, opensAndClosesByItsBar)
{
    EXPECT_FALSE(shows("waitingMark"));
    app.sessions()->setIsUserAwaited(true);
    EXPECT_TRUE(shows("waitingMark"));
    stage.savePicture(u"island-collapsed"_s);
    EXPECT_FALSE(shows("sessionsTab"));
    stage.click("collapsedBar");
    EXPECT_TRUE(app.island()->isExpanded());

    fitPanel();
    stage.platform.time().advance(350ms);
    stage.click("band");
    EXPECT_FALSE(app.island()->isExpanded());
    // While the island shrinks its tabs are still drawn, but take no clicks.
    EXPECT_TRUE(shows("chatTab"));
    stage.click("chatTab");
    EXPECT_EQ(app.island()->islandPane(), IslandPane::Sessions);
}

TEST_F(NotchPanelView, isLaidOutWholeInTheFirstFrameOfItsOpening)
{
    app.island()->open(IslandState::Opening::Pointer);
    presentation.present({.expanded = true, .isAnimating = true, .from = {32, 32}, .to = {400, 360}});
    view->setHeight(124);
    stage.window.resize(700, 400);
    stage.picture();
    EXPECT_DOUBLE_EQ(stage.find("island")->height(), 114);
    EXPECT_TRUE(shows("sessionsTab"));
    EXPECT_EQ(stage.centreOf("heightCaret").y(), 360 - 8 - 9);
}

TEST_F(NotchPanelView, keepsTheFooterInsideWhateverTheStripsTake)
{
    raiseAllStrips();
    expand();
    stage.savePicture(u"island-all-strips"_s);
    EXPECT_EQ(stage.centreOf("heightCaret").y(), stage.find("island")->height() - 8 - 9);
}

TEST_F(NotchPanelView, showsOnlyMailOverTheSettingsAndNoHealthDuringTheSetup)
{
    raiseAllStrips();
    expand();
    const auto others = {"healthStrip", "islandConfirmStrip", "scheduleStrip"};
    stage.click("settings");
    fitPanel();
    stage.savePicture(u"island-settings"_s);
    EXPECT_TRUE(shows("emailUrgentStrip"));
    for (const char *strip : others)
        EXPECT_FALSE(shows(strip)) << strip;
    app.chat()->setIslandConfirm(IslandConfirm{.kind = IslandConfirm::Kind::Mail, .question = u"Send this e-mail to Claude in lantern?"_s, .reason = u"ann@firm.test"_s, .detail = u"Please look at <img src='x'>.\n"_s.repeated(30)});
    EXPECT_TRUE(shows("islandConfirmStrip"));
    fitPanel();
    stage.savePicture(u"island-settings-mail"_s);

    stage.click("leaveSettings");
    OnboardingCoordinator::shared().setIsPresented(true);
    for (const std::string_view strip : others)
        EXPECT_EQ(shows(strip.data()), strip != "healthStrip") << strip;
}

TEST_F(NotchPanelView, answersTheCardThatWasPressed)
{
    IslandConfirmFlow &cards = *app.chat()->confirmFlow();
    expand();
    for (const QString &id : {u"first"_s, u"second"_s})
        cards.ask({.id = id, .question = id, .tool = u"shell"_s}, 10min, [](ApproveCardOutcome, const QString &) {});
    fitPanel();
    EXPECT_EQ(stage.find("confirmFootnote")->property("text"), u"say or click Yes · 1 more waits"_s);

    const QPoint yes = stage.centreOf("choiceYes");
    const auto pressWhile = [&](const std::function<void()> &meanwhile) {
        QTest::mousePress(&stage.window, Qt::LeftButton, {}, yes);
        meanwhile();
        QTest::mouseRelease(&stage.window, Qt::LeftButton, {}, yes);
        return app.chat()->islandConfirm().value_or(IslandConfirm()).id;
    };
    EXPECT_EQ(pressWhile([&] { stage.platform.time().advance(2s); }), u"first"_s) << "begun before it could be read";
    EXPECT_EQ(pressWhile([&] { cards.withdraw(u"first"_s), stage.platform.time().advance(2s); }), u"second"_s);
    EXPECT_EQ(pressWhile([] {}), QString());
}

TEST_F(NotchPanelView, movesOnToTheNextTimer)
{
    SpokenScheduleStore::shared().setItems(
        {{.id = u"A1"_s, .fireAt = in(10min)},
         {.id = u"B2"_s, .fireAt = in(95s), .label = u"tea"_s},
         {.id = u"C3"_s, .kind = SpokenSchedulePolicy::Kind::Reminder, .fireAt = in(1s)}});
    expand();
    EXPECT_EQ(stage.find("scheduleStrip")->property("line"), u"tea · 1 minute and 35 seconds"_s);
    stage.click("cancelTimer");
    EXPECT_EQ(stage.find("scheduleStrip")->property("line"), u"timer · 10 minutes"_s);
    EXPECT_FALSE(stage.find("cancelTimer")->isEnabled()) << "a click may still be for the one before";
    EXPECT_TRUE(waitUntil([this] { return stage.find("cancelTimer")->isEnabled(); }));
}

TEST_F(NotchPanelView, changesPanesByTabsAndSwipes)
{
    showDrill(TutorialDrill::Sessions);
    expand();
    stage.click("sessionsTab");
    EXPECT_FALSE(OnboardingCoordinator::shared().isSessionsDrillActive());

    const QPointF place(350, 150);
    QWheelEvent swipe(place, place, {60, 0}, {}, {}, {}, Qt::ScrollBegin, false);
    QCoreApplication::sendEvent(&stage.window, &swipe);
    fitPanel();
    fitPanel();
    EXPECT_TRUE(shows("brainPane"));
    stage.savePicture(u"island-brain"_s);
}

TEST_F(NotchPanelView, isWorkedByKeys)
{
    app.brain()->setLlmModelSlug(u" openai/gpt-oss-20b\n"_s);
    expand();
    QStringList reached;
    for (int step = 0; step < 30; ++step) {
        stage.press(Qt::Key_Tab);
        reached << stage.window.activeFocusItem()->objectName();
    }
    for (const char *name : {"groupByStatus", "settings", "collapse", "brainTab", "editToggle", "modelPill", "heightCaret", "talkPill"})
        EXPECT_TRUE(reached.contains(QLatin1String(name))) << name;

    stage.find("modelPill")->forceActiveFocus();
    stage.press(Qt::Key_Space);
    EXPECT_TRUE(app.island()->showModelPicker());
    stage.press(Qt::Key_Escape);
    EXPECT_FALSE(app.island()->showModelPicker());

    stage.find("talkPill")->forceActiveFocus();
    app.island()->minimizeIsland();
    fitPanel();
    expand();
    EXPECT_FALSE(stage.find("talkPill")->hasActiveFocus());
}

TEST_F(NotchPanelView, givesThePortraitRoomOnlyWithViewsToDrawIt)
{
    expand();
    EXPECT_FALSE(shows("portrait"));
    stage.click("talkPill");
    EXPECT_TRUE(waitUntil([this] { return stage.app.talk()->isListening(); }));

    struct : CompanionViews
    {
        int wakings = 0;
        void pinAndWakePortrait() override { ++wakings; }
    } views;
    app.companion()->setViews(&views);
    EXPECT_TRUE(shows("portrait"));
    stage.savePicture(u"island-portrait"_s);
    EXPECT_EQ(views.wakings, 1);
    stage.platform.time().advance(450ms);
    EXPECT_EQ(views.wakings, 3);
    app.companion()->setViews(nullptr);
}

TEST_F(NotchPanelView, readsItsStatusFromTheLeftWhateverNameItBeginsWith)
{
    app.activity()->setStatusMessage(u"מחשבון is waiting for you."_s);
    expand();
    stage.savePicture(u"island-status"_s);
    EXPECT_EQ(stage.find("statusLine")->property("effectiveHorizontalAlignment").toInt(), int(Qt::AlignLeft));
}

TEST_F(NotchPanelView, showsItsStatusAlsoWithoutAPortrait)
{
    CompanionViews views;
    app.companion()->setViews(&views);
    app.activity()->setStatusMessage(u"Sender must be an exact email address"_s);
    expand();
    const auto footer = [this] { return stage.find("statusLine")->property("message").toString(); };
    EXPECT_EQ(footer(), QString());
    app.island()->openSettings();
    EXPECT_EQ(footer(), u"Sender must be an exact email address"_s);
    app.island()->closeSettings();
    EXPECT_EQ(footer(), QString());
    app.companion()->setShowCompanionPortrait(false);
    EXPECT_EQ(footer(), u"Sender must be an exact email address"_s);
    app.companion()->setViews(nullptr);
}

TEST_F(NotchPanelView, keepsACrowdedBarInsideInEveryLook)
{
    AppUpdateService::shared().setIsOutdated(true);
    app.talk()->setStatus(AgentStatus::Speaking);
    app.brain()->setLlmModelSlug(u"vendor/a-model-with-a-very-long-name-instruct-2507-q4"_s);
    app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::User, u"Why is the build red?"_s);
    app.chat()->setIsChatBusy(true);
    app.chat()->setLastToolsUsed({u"read_file"_s, u"read_file"_s, u"shell"_s});
    app.island()->setIslandPane(IslandPane::Chat);
    fitPanel();
    stage.savePicture(u"island-collapsed-busy"_s);
    raiseAllStrips();
    app.island()->setIslandFullHeight(true);
    app.chat()->setShowChatComposer(true);

    using enum IslandThemes::IslandTheme;
    for (const auto theme : {Charcoal, MacGlass}) {
        for (const int percent : {85, 100, 135}) {
            app.presentation()->setIslandTheme(theme);
            app.presentation()->setUiTextScale(percent / 100.0);
            fitPanel();
            stage.savePicture(u"island-crowded-%1-%2"_s.arg(int(theme)).arg(percent));
            const QQuickItem &island = *stage.find("island");
            EXPECT_LE(stage.centreOf("collapse").x() + 11, island.x() + island.width() - 6) << percent;
        }
    }
}
