#include "App/Sessions/NotificationDelegate.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Facilities/ScreenLock.h"

#include "FakeApplications.h"
#include "FakeNotifications.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static Notification waiting(const QString &sessionId)
{
    return {.category = u"bh.agent-wait"_s, .userInfo = {{u"bh.agentWait.sessionId"_s, sessionId}}};
}

TEST(NotificationDelegate, inFrontOnlyAWaitingAgentIsAnnounced)
{
    TestPlatform platform;
    auto &applications = platform.use<FakeApplications>(platform.applications);
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    AppState app;
    const NotificationDelegate delegate(app);

    notifications.post({.title = u"behind"_s});
    applications.isInFront = true;
    notifications.post({.title = u"closed"_s});
    app.island()->open(IslandState::Opening::Pointer);
    notifications.post({.title = u"in front"_s});
    notifications.post(waiting(u"claude:1"_s));

    ASSERT_EQ(notifications.shown.size(), 3);
    EXPECT_EQ(notifications.shown[0].title, u"behind"_s);
    EXPECT_EQ(notifications.shown[1].title, u"closed"_s);
    EXPECT_EQ(notifications.shown[2].category, u"bh.agent-wait"_s);
}

TEST(NotificationDelegate, aLockedScreenShowsNoWordsUntilItIsUnlocked)
{
    TestPlatform platform;
    platform.use<FakeApplications>(platform.applications).isInFront = true;
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    AppState app;
    const NotificationDelegate delegate(app);
    app.island()->open(IslandState::Opening::Pointer);
    const auto shown = [&notifications] {
        QStringList texts;
        for (const Notification &notification : std::exchange(notifications.shown, {}))
            texts << notification.title + u'|' + notification.body;
        return texts.join(u", ");
    };

    ScreenLock::shared().setIsOn(true);
    notifications.post({.title = u"Timer"_s, .body = u"Take the pills"_s});
    notifications.post({.title = u"Brillhaven · Doctor"_s, .body = u"Results"_s});
    EXPECT_EQ(shown(), u"Timer|, Brillhaven, Timer|"_s);
    ScreenLock::shared().setIsOn(false);
    EXPECT_EQ(shown(), u"Brillhaven, Timer|Brillhaven · Doctor: Results\nTimer: Take the pills"_s);
    ScreenLock::shared().setIsOn(true);
    ScreenLock::shared().setIsOn(false);
    EXPECT_EQ(shown(), QString());
}

TEST(NotificationDelegate, whatTheUserHasReadInTheChatNeedsNoMoreClick)
{
    TestPlatform platform;
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    AppState app;
    const NotificationDelegate delegate(app);
    IslandState &island = *app.island();
    const struct
    {
        IslandPane pane;
        Clock::Duration visit;
        bool isRead;
    } cases[] = {{IslandPane::Sessions, 5s, false}, {IslandPane::Chat, 1s, false}, {IslandPane::Chat, 5s, true}};
    for (const auto &[pane, visit, isRead] : cases) {
        notifications.clear();
        notifications.post({.title = u"Timer"_s, .body = u"Timer done: tea."_s, .isLasting = true});
        platform.time().advance(1min);
        island.open(IslandState::Opening::Pointer, pane);
        platform.time().advance(visit);
        island.minimizeIsland();
        notifications.post({.title = u"Reminder"_s, .body = u"Reminder: call."_s, .isLasting = true});
        EXPECT_EQ(notifications.shown.last().body == u"Reminder: call.", isRead) << int(pane) << ' ' << visit.count();
    }
}

TEST(NotificationDelegate, whatTheChatMayNotHaveStaysAndSoDoesWhatCameToALockedScreen)
{
    TestPlatform platform;
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    AppState app;
    const NotificationDelegate delegate(app);
    IslandState &island = *app.island();
    island.open(IslandState::Opening::Pointer, IslandPane::Chat);
    ScreenLock::shared().setIsOn(true);
    notifications.post({.title = u"Timer"_s, .body = u"Timer done: tea."_s, .isLasting = true});
    notifications.post({.title = u"Telegram has stopped"_s, .body = u"Start it again."_s});
    platform.time().advance(1h);
    ScreenLock::shared().setIsOn(false);
    const QString both = notifications.shown.last().body;
    island.minimizeIsland(); // before the user can have read anything
    EXPECT_EQ(notifications.shown.last().body, both);

    island.open(IslandState::Opening::Pointer, IslandPane::Chat);
    platform.time().advance(5s);
    island.minimizeIsland();
    EXPECT_EQ(notifications.shown.last().body, u"Start it again."_s);
}

TEST(NotificationDelegate, aClickOpensTheWaitingSessionOrTheChat)
{
    TestPlatform platform;
    AppState app;
    const NotificationDelegate delegate(app);
    AgentSession card;
    card.id = u"claude:1"_s;
    card.source = u"claude"_s;
    card.projectName = u"Desktop-seed-list"_s;
    app.sessions()->setAgentSessions({card});

    Q_EMIT platform.notifications->clicked({.title = u"Answered"_s});
    EXPECT_TRUE(app.island()->isExpanded());
    EXPECT_EQ(app.island()->islandPane(), IslandPane::Chat);
    app.island()->minimizeIsland();

    Q_EMIT platform.notifications->clicked(waiting(u" "_s));
    EXPECT_TRUE(app.island()->isExpanded());
    EXPECT_TRUE(app.island()->collapseGuards().holdUntilEngaged) << "the pointer is on the banner";
    EXPECT_EQ(app.sessions()->agentWaitFocusSessionId(), std::nullopt);

    app.island()->setIslandPane(IslandPane::Chat);
    app.island()->openSettings();
    Q_EMIT platform.notifications->clicked(waiting(u" claude:1\n"_s));
    EXPECT_FALSE(app.island()->showSettings());
    EXPECT_EQ(app.island()->islandPane(), IslandPane::Sessions);
    EXPECT_EQ(app.sessions()->agentWaitFocusSessionId(), card.id);
    EXPECT_EQ(app.sessions()->agentWaitFocusToken(), 2);
    EXPECT_EQ(app.activity()->statusMessage(), card.sourceLabel() + u" on seed-list is waiting for you."_s);
}

TEST(NotificationDelegate, withoutAServerTheIslandSaysIt)
{
    TestPlatform platform;
    AppState app;
    const NotificationDelegate delegate(app);

    platform.notifications->post({.title = u"Reminder"_s, .body = u"Water the seeds"_s});
    EXPECT_EQ(app.activity()->statusMessage(), u"Water the seeds"_s);
    EXPECT_FALSE(app.island()->isExpanded());
    platform.notifications->post({.title = u"Reminder"_s, .body = u"Water the seeds"_s, .isLasting = true});
    EXPECT_TRUE(app.island()->isExpanded());
}
