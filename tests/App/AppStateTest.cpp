#include "App/AppState.h"

#include "App/Brain/BrainState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Island/IslandState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Quotas/QuotaState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Storage/Files.h"
#include "Settings/BrainSettings.h"

#include "App/Activity/ActivityState.h"
#include "FakeIslandPanel.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Role = OrchestratorChatMessage::Role;

TEST(AppState, beginsWithTheModelOfTheChosenProvider)
{
    const TestPlatform platform;
    BrillhavenSettings::llmGrokModel.set(u"grok-test"_s);
    EXPECT_EQ(AppState().brain()->llmModelSlug(), u"apple-foundation"_s);
    BrillhavenSettings::llmProvider.set(BrillhavenSettings::LLMProvider::Grok);
    EXPECT_EQ(AppState().brain()->llmSelectedModel(), u"grok-test"_s);
}

TEST(AppState, theUsersSwitchesAreThereAtTheNextStart)
{
    const TestPlatform platform;
    AppState first;
    EXPECT_TRUE(platform.preferences->standard().entries().empty());
    first.presentation()->setIslandTheme(IslandTheme::MacGlass);
    first.presentation()->toggleSpokenReplies();
    first.companion()->toggleCompanionPortrait();
    first.companion()->applyShowFloatingVessa(false);
    first.quotas()->setPinQuotaWindows(true);
    first.sessions()->setSessionGroupingMode(u" cli\n"_s);

    const AppState next;
    EXPECT_EQ(next.presentation()->islandTheme(), IslandTheme::MacGlass);
    EXPECT_FALSE(next.presentation()->spokenRepliesEnabled());
    EXPECT_FALSE(next.companion()->showCompanionPortrait() || next.companion()->showFloatingVessa());
    EXPECT_TRUE(next.quotas()->pinQuotaWindows());
    EXPECT_EQ(next.sessions()->sessionGroupingMode(), u"cli"_s);

    next.sessions()->setSessionGroupingMode(u"project"_s);
    EXPECT_EQ(platform.preferences->standard().text(u"bh.sessionGroupingMode"), u"all"_s);
}

TEST(AppState, aSwitchClearsItsOwnStatusLineOnly)
{
    TestPlatform platform;
    const AppState app;
    app.companion()->toggleCompanionPortrait();
    EXPECT_EQ(app.activity()->statusMessage(), u"Face hidden"_s);
    app.presentation()->toggleSpokenReplies();
    platform.time().advance(1999ms);
    EXPECT_EQ(app.activity()->statusMessage(), u"Spoken replies off"_s);
    platform.time().advance(1ms);
    EXPECT_EQ(app.activity()->statusMessage(), QString());
}

TEST(AppState, usageWindowsMoveThePanelOnlyWhenItShows)
{
    const TestPlatform platform;
    FakeIslandPanel panel;
    const AppState app;
    app.island()->setPanel(&panel);
    app.quotas()->setPinQuotaWindows(false);
    app.quotas()->setUsageWindowsHovered(true);
    app.island()->setSurface(IslandSurface::Expanded);
    app.quotas()->setUsageWindowsHovered(true);
    EXPECT_EQ(panel.syncs, 0);
    app.quotas()->setUsageWindowsHovered(false);
    app.quotas()->setPinQuotaWindows(true);
    EXPECT_EQ(panel.syncs, 2);
}

TEST(AppState, feedAndChatKeepTheirNewestLines)
{
    const TestPlatform platform;
    const AppState app;
    for (int line = 1; line <= 81; ++line) {
        app.activity()->pushActivity(ActivityKind::Tool, QString::number(line));
        app.chat()->appendOrchestratorChat(Role::User, QString::number(line));
    }
    ASSERT_EQ(app.activity()->activityLines().size(), 24);
    EXPECT_EQ(app.activity()->activityLines().first().title, u"81"_s);
    EXPECT_EQ(app.activity()->activityLines().last().title, u"58"_s);
    EXPECT_EQ(app.chat()->orchestratorChatModel()->count(), 80);
    EXPECT_EQ(app.chat()->orchestratorChat().first().text, u"2"_s);
    EXPECT_EQ(app.chat()->chatRevision(), 81);
}

TEST(AppState, theChatDropsEmptyLinesAndQuickRepeats)
{
    TestPlatform platform;
    const QString image = platform.folders.home + u"/shot.png"_s, gone = image + u".gone"_s;
    ASSERT_TRUE(Files::replace(image, "x"));
    const struct { Clock::Duration later; Role role; QString text; QStringList images; ChatTurnOrigin origin; bool isAdded; } steps[] = {
        {0ms, Role::User, u" \n"_s, {gone, {}}, ChatTurnOrigin::Unknown, false},
        {0ms, Role::User, u"Hi"_s, {}, ChatTurnOrigin::Unknown, true},
        {2499ms, Role::User, u" Hi\n"_s, {gone}, ChatTurnOrigin::Unknown, false},
        {1ms, Role::User, u"Hi"_s, {}, ChatTurnOrigin::Unknown, true},
        {0ms, Role::Assistant, u"Hi"_s, {}, ChatTurnOrigin::Unknown, true},
        {0ms, Role::Assistant, u"Hi"_s, {}, ChatTurnOrigin::Remote, true},
        {0ms, Role::Assistant, u"Hi"_s, {image}, ChatTurnOrigin::Remote, true},
        {0ms, Role::Assistant, u"Hi"_s, {}, ChatTurnOrigin::Remote, true},
        {0ms, Role::Assistant, u" "_s, {gone, image}, ChatTurnOrigin::Remote, true},
    };
    const AppState app;
    const auto &lines = app.chat()->orchestratorChat();
    for (const auto &step : steps) {
        const qsizetype before = lines.size();
        platform.time().advance(step.later);
        app.chat()->appendOrchestratorChat(step.role, step.text, step.images, step.origin);
        EXPECT_EQ(lines.size() > before, step.isAdded) << &step - steps;
    }
    EXPECT_EQ(lines.last().imagePaths, QStringList{image});
}
