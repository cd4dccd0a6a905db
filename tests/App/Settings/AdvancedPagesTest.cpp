#include "Agent/Approval/ToolApprovalGate.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Island/IslandState.h"
#include "App/Settings/Advanced/BrowserControlPage.h"
#include "App/Settings/Advanced/ConnectorsPage.h"
#include "App/Settings/Advanced/GuardrailsPage.h"
#include "App/Settings/Advanced/ModulesPage.h"
#include "Desktop/Connectors/ConnectorToolPolicy.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Files.h"
#include "Settings/ToolSettings.h"
#include "Voice/Talk/VoiceThreadStore.h"

#include "BackgroundWork.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

struct AdvancedPages : testing::Test
{
    TestPlatform platform;
    AppState app;
};

TEST_F(AdvancedPages, aGrantLastsAsLongAsWasStoredAndLockingForgetsTheWaitingCall)
{
    GuardrailsPage page(app);
    BrillhavenSettings::toolApprovalGrantMinutes.set(45);
    page.selectPosture(u"strict"_s);
    page.selectPosture(u"loose"_s);
    EXPECT_EQ(page.toolGrantStatusLabel(), u"Locked · Strict (ask first)"_s);

    page.allowTools();
    platform.time().advance(44min);
    EXPECT_EQ(page.toolGrantStatusLabel(), u"Unlocked · temporary grant active"_s);
    QString shown;
    QObject::connect(&page, &SettingsPage::changed, [&] { shown = page.toolGrantStatusLabel(); });
    platform.time().advance(2min);
    EXPECT_EQ(shown, u"Locked · Strict (ask first)"_s);

    app.chat()->confirmFlow()->askAboutCalls({{.tool = u"write_file"_s, .reason = u"it writes"_s, .target = {.question = u"Write this file?"_s}}},
                                             [](ApproveCardOutcome, const QString &) {});
    EXPECT_EQ(page.waitingLine(), u"Waiting: Write this file?"_s);
    page.lockTools();
    EXPECT_EQ(page.waitingLine(), QString());
    EXPECT_FALSE(app.chat()->islandConfirm());
    EXPECT_EQ(app.chat()->orchestratorChat().constLast().text, u"Not done: Write this file?"_s);
}

TEST_F(AdvancedPages, theSwitchOfTheFaceFollowsAtOnce)
{
    ModulesPage page(app);
    bool isOn = page.showsPortrait();
    QObject::connect(&page, &SettingsPage::changed, [&] { isOn = page.showsPortrait(); });
    page.switchPortrait(false);
    EXPECT_FALSE(isOn);
    page.switchPortrait(true);
    EXPECT_TRUE(isOn);
}

TEST_F(AdvancedPages, aHistoryThatCouldNotBeClearedIsNotCalledCleared)
{
    GuardrailsPage page(app);
    const QString folder = BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven"_L1;
    ASSERT_TRUE(Files::replace(folder, "in the folder's place"));
    page.clearDictationHistory();
    EXPECT_TRUE(waitUntil([&] { return app.activity()->statusMessage() == "Couldn't clear dictation history"_L1; }));

    QFile::remove(folder);
    page.clearDictationHistory();
    EXPECT_TRUE(waitUntil([&] { return app.activity()->statusMessage() == "Dictation history cleared"_L1; }));
}

TEST_F(AdvancedPages, clearingTheChatDropsAScreenshotThatWaitsAndWhatTheNextStartWouldRecall)
{
    VoiceThreadStore::shared().record(u"user"_s, u"the word is mango"_s, platform.clock->now());
    app.activity()->pushActivity(ActivityKind::Voice, u"You"_s, u"the word is mango"_s);
    app.chat()->setLastFullAssistantOutput(u"Mango it is."_s);
    const QString picture = platform.folders.temporary + "/region.png"_L1;
    ASSERT_TRUE(Files::replace(picture, "picture"));
    app.chat()->ingestRegionScreenshot(picture);
    ASSERT_FALSE(app.island()->dropBag().isEmpty());
    GuardrailsPage(app).clearIslandChat();
    EXPECT_TRUE(app.island()->dropBag().isEmpty());
    EXPECT_TRUE(VoiceThreadStore::shared().currentThread().turns.isEmpty());
    EXPECT_TRUE(app.chat()->lastFullAssistantOutput().isEmpty());
    EXPECT_EQ(std::ranges::count(app.activity()->activityLines(), u"You"_s, &ActivityLine::title), 0);
}

TEST_F(AdvancedPages, anAnswerThatIsStillToComeGoesWithTheClearedChat)
{
    for (const ChatTurnOrigin origin : {ChatTurnOrigin::LocalVoice, ChatTurnOrigin::Remote}) {
        OpenAnswer answer = app.chat()->openAnswer(origin);
        GuardrailsPage(app).clearIslandChat();
        answer.finish({u"Mango it is."_s});
        EXPECT_TRUE(app.chat()->orchestratorChat().isEmpty());
        EXPECT_FALSE(app.chat()->isChatBusy());
    }
}

TEST_F(AdvancedPages, aToolReachesTheBrainOnlyByItsOwnSwitchAndItsConnectors)
{
    ConnectorsPage page(app);
    EXPECT_TRUE(page.blenderTools().isEmpty());
    page.switchConnector(u"blender_mcp"_s, true);
    page.switchConnector(u"desktop_harness"_s, true);
    EXPECT_EQ(page.blenderTools().size(), 4);
    EXPECT_EQ(ConnectorToolPolicy::enabledToolNames(), QSet{u"desktop_task"_s});

    page.switchTool(u"desktop_task"_s, false);
    page.switchTool(u"blender_list_objects"_s, true);
    page.switchConnector(u"desktop_harness"_s, false);
    page.switchConnector(u"desktop_harness"_s, true);
    EXPECT_EQ(ConnectorToolPolicy::enabledToolNames(), QSet{u"blender_list_objects"_s});
}

TEST_F(AdvancedPages, skillsAreListedUpToTwoDozenAndFoundAgainOnRequest)
{
    ConnectorsPage page(app);
    ASSERT_TRUE(waitUntil([&] { return page.skillsFooter() == "No skills found yet."_L1; }));
    for (int number = 0; number < 30; ++number)
        ASSERT_TRUE(Files::replace(platform.folders.home + u"/.agents/skills/s%1/SKILL.md"_s.arg(number), "description: Sows."));
    page.refreshSkills();
    ASSERT_TRUE(waitUntil([&] { return app.activity()->statusMessage() == u"Skills · 30"; }));
    EXPECT_EQ(page.skills().size(), 24);
    EXPECT_EQ(page.skillsFooter(), u"+6 more"_s);
}

TEST_F(AdvancedPages, browserControlComesOnOnlyWithItsTerms)
{
    BrowserControlPage page(app);
    bool showsTerms = false;
    QObject::connect(&page, &BrowserControlPage::termsNeeded, [&] { showsTerms = true; });
    page.switchEnabled(true);
    EXPECT_TRUE(showsTerms);
    EXPECT_FALSE(BrillhavenSettings::browserHarnessEnabled());
    EXPECT_NE(app.activity()->statusMessage(), u"Browser control on"_s);
    ConnectorsPage(app).switchConnector(u"browser_harness"_s, true);
    EXPECT_FALSE(BrillhavenSettings::browserHarnessEnabled());

    page.acceptTerms();
    finishBackgroundWork(app);
    EXPECT_TRUE(page.statusLine().startsWith("Enabled but browser-harness CLI not found."_L1));
    page.switchEnabled(false);
    EXPECT_FALSE(page.isAccepted());
}
