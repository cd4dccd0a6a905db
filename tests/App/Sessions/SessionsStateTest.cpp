#include "App/Sessions/SessionsState.h"

#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionFeedModel.h"
#include "App/Talk/TalkState.h"
#include "App/Turn/TurnBriefs.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/StorageNews.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/SessionListing.h"
#include "Sessions/Stores/SessionIslandStore.h"
#include "Sessions/Watching/AgentWaitClickBack.h"
#include "Sessions/Watching/SessionWatchService.h"
#include "Settings/IslandSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Realtime/GPTRealtimeSession.h"
#include "Voice/Speaking/AnnouncementSpeaker.h"

#include "App/Activity/ActivityState.h"
#include "BackgroundWork.h"
#include "FakeApplications.h"
#include "FakeMicrophone.h"
#include "FakeNotifications.h"
#include "FakeProcesses.h"
#include "FakeSpeaker.h"
#include "FakeTerminals.h"
#include "FakeWindows.h"
#include "Home/GeneratedHome.h"
#include "RealtimeServer.h"
#include "SpeechServer.h"
#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QFile>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Doing = MadeUpSession::Doing;

struct SessionsStateTest : testing::Test
{
    TestPlatform platform;
    FakeProcesses &processes = platform.use<FakeProcesses>(platform.processes);
    FakeNotifications &notifications = platform.use<FakeNotifications>(platform.notifications);
    GeneratedHome home{platform.folders.home};
    AppState app;
    SessionsState &sessions = *app.sessions();

    MadeUpSession add(const QString &project, std::chrono::seconds age, Doing doing = Doing::Resting)
    {
        const MadeUpSession session{.id = project, .folder = home.addProject(project),
                                    .lastActive = platform.clock->now().addSecs(-age.count()), .doing = doing};
        home.add(session);
        return session;
    }

    /// Changes nothing but the tool's list of live sessions.
    void run(MadeUpSession session, Doing doing)
    {
        session.doing = doing;
        processes.running[41] = {.executable = home.executable(session.tool), .folder = session.folder, .status = {.startTicks = 9}};
        home.listAsLive(session, 41, 9, session.lastActive);
    }

    void settle() const { finishBackgroundWork(sessions); }

    void refresh()
    {
        sessions.refreshSessions();
        settle();
    }

    void beat()
    {
        platform.time().advance(2s);
        sessions.refreshLiveAgentStatuses();
        settle();
    }

    bool showsAWait() const { return !SessionWatchService::waitingIDs(sessions.agentSessions(), platform.clock->now()).isEmpty(); }
    QString status() const { return app.activity()->statusMessage(); }
};

TEST_F(SessionsStateTest, aWaitIsShownAndAnnouncedOnceByTheNextBeat)
{
    const MadeUpSession session = add(u"lantern"_s, 1s, Doing::Working);
    run(session, Doing::Working);
    refresh();
    EXPECT_EQ(sessions.activeThinkingAgentIDs(), QStringList{u"claude:lantern"_s});
    const QDateTime scannedAt = SessionDiscovery::shared().lastScanMetrics().at;
    beat();
    EXPECT_EQ(SessionDiscovery::shared().lastScanMetrics().at, scannedAt);

    run(session, Doing::Waiting);
    beat();
    EXPECT_TRUE(showsAWait());
    EXPECT_EQ(status(), u"lantern is waiting for you."_s);
    ASSERT_EQ(notifications.shown.size(), 1);
    EXPECT_EQ(notifications.shown[0].body, u"Claude on lantern is waiting for you.\nBash\ngrep -rn line ."_s);
    EXPECT_EQ(AgentWaitClickBack::sessionId(notifications.shown[0].userInfo), u"claude:lantern"_s);

    platform.time().advance(70s);
    refresh();
    run(session, Doing::Working);
    beat();
    EXPECT_FALSE(showsAWait());
    EXPECT_EQ(status(), QString());
    EXPECT_EQ(notifications.shown.size(), 1);
    EXPECT_EQ(notifications.withdrawn, QStringList{notifications.shown[0].identifier});
    EXPECT_EQ(app.activity()->activityLines().size(), 1);

    run(session, Doing::Waiting);
    beat();
    EXPECT_EQ(notifications.shown.size(), 2);
    EXPECT_EQ(status(), u"lantern is waiting for you."_s);
}

TEST_F(SessionsStateTest, whoHasJustTypedIntoAnAgentIsToldThatItWaitsOnceHeIsElsewhereOrStill)
{
    auto &windows = platform.use<FakeWindows>(platform.windows);
    auto &terminals = platform.use<FakeTerminals>(platform.terminals);
    windows.windows = {{.id = 7}, {.id = 8}};
    terminals.places = {{41, 7}, {42, 7}};
    processes.running[42] = {};
    const MadeUpSession session = add(u"lantern"_s, 1s, Doing::Working);
    enum { AnotherWindow, AnotherTab, Nowhere };
    for (const auto turnsTo : {AnotherWindow, AnotherTab, Nowhere}) {
        notifications.shown.clear();
        run(session, Doing::Working);
        beat();
        platform.time().advance(70s);
        windows.activeWindow = 7;
        terminals.lastTyped[41] = platform.clock->now();
        run(session, Doing::Waiting);
        beat();
        refresh();
        EXPECT_TRUE(showsAWait());
        EXPECT_NE(status(), u"lantern is waiting for you."_s);
        EXPECT_TRUE(notifications.shown.isEmpty());

        if (turnsTo == AnotherWindow)
            windows.activeWindow = 8;
        else if (turnsTo == AnotherTab)
            terminals.lastTyped[42] = platform.clock->now();
        else
            platform.time().advance(30s);
        beat();
        EXPECT_EQ(status(), u"lantern is waiting for you."_s);
        EXPECT_EQ(notifications.shown.size(), 1);
    }
}

TEST_F(SessionsStateTest, aQuestionStaysAmongTheNotificationsUntilItIsAnswered)
{
    const MadeUpSession session{.id = u"lantern"_s, .folder = home.addProject(u"lantern"_s),
                                .lastActive = platform.clock->now(), .answer = u"Shall I sort them too?"_s};
    home.add(session);
    run(session, Doing::Resting);
    refresh();
    ASSERT_EQ(notifications.shown.size(), 1);

    platform.time().advance(1h);
    refresh();
    EXPECT_FALSE(showsAWait());
    EXPECT_TRUE(notifications.withdrawn.isEmpty());

    run(session, Doing::Working);
    refresh();
    EXPECT_EQ(notifications.withdrawn, QStringList{notifications.shown[0].identifier});
}

TEST_F(SessionsStateTest, aWaitIsSpokenNeitherIntoAConversationNorOverAnAnnouncement)
{
    const TestVariable key{"OPENAI_API_KEY", "sk-test"};
    platform.use<FakeMicrophone>(platform.microphone);
    platform.use<FakeSpeaker>(platform.speaker).isHeld = true;
    const SpeechServer speech;
    const RealtimeServer server;
    server.takeOpenAIsPlace();
    BrillhavenSettings::sessionWatchVoice.set(true);
    TalkState &talk = *app.talk();
    QStringList spoken;
    talk.announcer().onAssistantTranscript = [&spoken](const QString &line) { spoken << line; };
    const auto waits = [this](const QString &name) {
        run(add(name, 1s, Doing::Working), Doing::Waiting);
        refresh();
        EXPECT_EQ(status(), name + u" is waiting for you."_s);
    };

    talk.realtime().start(GPTRealtimeSession::ConversationMode::PushToTalk);
    waits(u"ferry"_s);
    talk.realtime().stop();
    talk.speakAnnouncement(u"Time is up."_s);
    waits(u"harbour"_s);
    talk.announcer().cancel();
    waits(u"lantern"_s);
    talk.announcer().cancel();
    EXPECT_EQ(spoken, (QStringList{u"Time is up."_s, u"lantern is waiting for you."_s}));
}

TEST_F(SessionsStateTest, aWaitCountsFromItsBeginningHoweverOldTheTranscript)
{
    run(add(u"lantern"_s, 15min, Doing::Working), Doing::Working);
    refresh();
    const auto ask = [this] {
        GeneratedHome::write(platform.folders.home + u"/.claude/sessions/41.json"_s,
                             R"({"sessionId":"lantern","procStart":"9","status":"waiting","statusUpdatedAt":)"
                                 + QByteArray::number(platform.clock->now().toMSecsSinceEpoch()) + '}');
        beat();
    };
    ask();
    EXPECT_EQ(notifications.shown.size(), 1);
    ask(); // within two seconds the first command was allowed and done, and the agent asks again
    EXPECT_EQ(app.activity()->activityLines().size(), 2);
}

TEST_F(SessionsStateTest, aBeatWithoutNewsNeitherWakesTheMainThreadNorReadsWhatNoAgentRuns)
{
    run(add(u"lantern"_s, 1s, Doing::Working), Doing::Waiting);
    add(u"ferry"_s, 100s);
    refresh();
    EXPECT_EQ(SessionDiscovery::shared().glance().cards.size(), 1);

    struct Calls : QObject
    {
        int count = 0;
        bool eventFilter(QObject *, QEvent *event) override
        {
            count += event->type() == QEvent::MetaCall;
            return false;
        }
    } calls;
    sessions.findChild<QThreadPool *>()->parent()->installEventFilter(&calls);
    beat();
    EXPECT_EQ(calls.count, 0);
    processes.running.clear();
    beat();
    EXPECT_GT(calls.count, 0);
    EXPECT_FALSE(showsAWait());
}

TEST_F(SessionsStateTest, withoutAnAgentEveryThirdBeatLooksForOne)
{
    beat();
    const MadeUpSession session = add(u"lantern"_s, 1s, Doing::Working);
    run(session, Doing::Waiting);
    for (const bool isSeen : {false, false, true}) {
        beat();
        EXPECT_EQ(showsAWait(), isSeen);
    }
    run(session, Doing::Working);
    beat();
    EXPECT_FALSE(showsAWait());
}

TEST_F(SessionsStateTest, anUnchangedListIsSavedAgainOnlyIfItsFileIsGone)
{
    add(u"lantern"_s, 100s);
    const QString path = BrillhavenAppSupport::applicationSupportDirectory() + u"/Brillhaven/island-sessions.json"_s;
    const auto saved = [&] {
        refresh();
        EXPECT_EQ(SessionIslandStore::shared().loadSeed().size(), 1);
        return FileStamp::of(path);
    };
    EXPECT_TRUE(saved() == saved());
    ASSERT_TRUE(QFile::remove(path));
    EXPECT_TRUE(saved());
}

TEST_F(SessionsStateTest, aWaitIsNotPostedWhileItIsOnScreenOrUnwanted)
{
    platform.use<FakeApplications>(platform.applications).isInFront = true;
    run(add(u"lantern"_s, 1s, Doing::Working), Doing::Waiting);
    app.island()->open(IslandState::Opening::Pointer);
    beat();
    EXPECT_TRUE(showsAWait());
    app.island()->setIslandPane(IslandPane::Chat);
    BrillhavenSettings::sessionWatchWaitNotifications.set(false);
    refresh();
    EXPECT_TRUE(notifications.shown.isEmpty());
    BrillhavenSettings::sessionWatchWaitNotifications.set(true);
    refresh();
    EXPECT_EQ(notifications.shown.size(), 1);
}

TEST_F(SessionsStateTest, oneChangedCardTouchesOneRowAndIsSaved)
{
    add(u"ferry"_s, 200s);
    MadeUpSession changed = add(u"lantern"_s, 100s);
    refresh();
    SessionFeedModel feed;
    feed.setApp(&app);
    feed.setIsShown(true);
    int publications = 0, rows = 0;
    QObject::connect(&sessions, &SessionsState::agentSessionsChanged, &sessions, [&] { ++publications; });
    QObject::connect(&feed, &KeyedListModel::dataChanged, &sessions, [&] { ++rows; });
    refresh();
    beat();
    EXPECT_EQ(publications, 0);

    changed.answer = u"There are eight kinds now."_s;
    home.add(changed);
    refresh();
    EXPECT_EQ(rows, 1);
    EXPECT_EQ(SessionIslandStore::shared().loadSeed().value(0).recentMessages.last().text, changed.answer);
}

TEST_F(SessionsStateTest, aRowWaitsFromAQuestionUntilThatIsTooOld)
{
    MadeUpSession session = add(u"lantern"_s, 200s);
    run(session, Doing::Resting);
    refresh();
    SessionFeedModel feed;
    feed.setApp(&app);
    feed.setIsShown(true);
    const auto rowWaits = [&feed] {
        const QVariant row = feed.index(feed.rowOfSession(u"claude:lantern"_s)).data(KeyedListModel::ItemRole);
        return row.value<SessionFeedRow>().content.value<SessionCard>().waitingForUser;
    };
    EXPECT_FALSE(rowWaits());

    session.answer = u"Which one do you prefer?"_s;
    home.add(session);
    refresh();
    EXPECT_TRUE(rowWaits());

    platform.time().advance(10min);
    EXPECT_FALSE(rowWaits());
    settle();
}

TEST_F(SessionsStateTest, aWaitIsShownForAsLongAsItLasts)
{
    app.island()->setIslandPane(IslandPane::Chat);
    const MadeUpSession session = add(u"lantern"_s, 20s);
    run(session, Doing::Waiting);
    refresh();
    EXPECT_EQ(app.island()->islandPane(), IslandPane::Sessions);

    sessions.openAgentWaitNotification(u"claude:lantern"_s);
    refresh();
    EXPECT_EQ(sessions.agentWaitFocusSessionId(), u"claude:lantern"_s);
    EXPECT_EQ(app.activity()->statusMessage(), u"Claude on lantern is waiting for you."_s);
    run(session, Doing::Working);
    refresh();
    EXPECT_EQ(sessions.agentWaitFocusSessionId(), std::nullopt);
    EXPECT_EQ(app.activity()->statusMessage(), QString());
}

TEST_F(SessionsStateTest, anAwaitedRefreshReusesAScanOfAMomentAgo)
{
    add(u"lantern"_s, 100s);
    refresh();
    refresh(); // now the last scan is a live one
    add(u"ferry"_s, 50s);
    platform.time().advance(3999ms);
    wait(sessions.refreshSessionsAndWait(Force::No));
    EXPECT_EQ(sessions.agentSessions().size(), 1);
    wait(sessions.refreshSessionsAndWait(Force::Yes));
    EXPECT_EQ(sessions.agentSessions().size(), 2);
    settle();
}

TEST_F(SessionsStateTest, openingTheIslandRefreshesOnceItHasSettled)
{
    add(u"lantern"_s, 100s);
    for (const bool staysOpen : {false, true}) {
        app.island()->open(IslandState::Opening::Pointer);
        sessions.refreshSessionsOnIslandExpand();
        if (!staysOpen)
            app.island()->minimizeIsland();
        platform.time().advance(1s);
        settle();
        EXPECT_EQ(sessions.agentSessions().size(), staysOpen ? 1 : 0);
    }
}

TEST_F(SessionsStateTest, historyComesInPagesOfFiveAndFoldsAway)
{
    const auto press = [&] {
        sessions.refreshSessions(); // its result comes too late to count
        sessions.loadMoreSessionHistory();
        sessions.loadMoreSessionHistory();
        settle();
        return status();
    };
    EXPECT_EQ(press(), u"No older sessions found"_s);
    EXPECT_FALSE(sessions.sessionHistoryExpanded());
    for (int day = 3; day < 13; ++day)
        add(u"project-%1"_s.arg(day), std::chrono::days(day));
    EXPECT_EQ(press(), u"Showing 8 sessions · load more for next 5"_s);
    EXPECT_EQ(press(), u"All known sessions loaded (10)"_s);
    EXPECT_EQ(press(), u"Recent sessions"_s);
    EXPECT_EQ(sessions.agentSessions().size(), 3);
    add(u"lantern"_s, 10s);
    refresh();
    EXPECT_EQ(sessions.agentSessions().value(0).id, u"claude:lantern"_s);
}

TEST_F(SessionsStateTest, uncommittedWorkMovesUpTheContinueStack)
{
    add(u"ferry"_s, 2h);
    const QString folder = add(u"lantern"_s, 2h + 1s).folder;
    GeneratedHome::write(folder + u"/notes"_s, "new");
    ASSERT_TRUE(ChildProcess::runBlocking({u"/usr/bin/git"_s, {u"add"_s, u"notes"_s}, folder}));
    QStringList picks;
    QObject::connect(&sessions, &SessionsState::continueStackPickIDChanged, &sessions,
                     [&] { picks << sessions.continueStackPickID().value_or(QString()); });
    refresh();
    EXPECT_EQ(picks.join(u' '), u"claude:ferry claude:lantern"_s);

    sessions.refreshContinueStack(sessions.agentSessions());
    sessions.refreshContinueStack({});
    settle();
    EXPECT_FALSE(sessions.continueStackPickID());
    EXPECT_EQ(sessions.primarySessionIDs().size(), 2);
}

TEST_F(SessionsStateTest, thePrimaryCardsStayThoseOfTheContinueStack)
{
    for (const int minutes : {70, 71, 72})
        add(u"project-%1"_s.arg(minutes), std::chrono::minutes(minutes));
    const QString folder = add(u"lantern"_s, 2h).folder;
    GeneratedHome::write(folder + u"/notes"_s, "new");
    ASSERT_TRUE(ChildProcess::runBlocking({u"/usr/bin/git"_s, {u"add"_s, u"notes"_s}, folder}));
    refresh();
    EXPECT_TRUE(sessions.primarySessionIDs().contains(u"claude:lantern"_s));

    int changes = 0;
    QObject::connect(&sessions, &SessionsState::primarySessionIDsChanged, &sessions, [&] { ++changes; });
    refresh();
    sessions.refreshContinueStack(sessions.agentSessions());
    settle();
    EXPECT_EQ(changes, 0);
}

TEST_F(SessionsStateTest, withAKeyTheRankingServiceHasTheLastWord)
{
    const TestServer server("200 OK", R"({"answers":{"best_session":{"choice":"claude_lantern","confidence":0.9}}})");
    const TestVariable key("QUENNET_API_KEY", "made-up-key");
    TextSetting{BrillhavenSettings::quennetBaseURL.key}.set(server.url().toString());
    add(u"ferry"_s, 1h);
    add(u"lantern"_s, 2h);
    sessions.refreshSessions();
    EXPECT_TRUE(waitUntil([&] { return sessions.continueStackPickID() == u"claude:lantern"_s; }));
    EXPECT_EQ(server.requests().size(), 1);
}

TEST_F(SessionsStateTest, finishedRunsLeaveAfterTwentyMinutes)
{
    const auto run = [&](const QString &id, int age, SessionAgentStatus status) {
        return AgentSession{.id = id, .source = u"vessa"_s, .status = status, .lastActivity = platform.clock->now().addSecs(-age)};
    };
    app.delegation()->orchestratorCards = {run(u"busy"_s, 9000, SessionAgentStatus::Running),
                                           run(u"old"_s, 1201, SessionAgentStatus::Idle),
                                           run(u"done"_s, 1200, SessionAgentStatus::Idle)};
    sessions.applyLiveAndHistory({});
    ASSERT_EQ(sessions.agentSessions().size(), 2);
    EXPECT_EQ(sessions.agentSessions()[0].id, u"done"_s);
}

TEST_F(SessionsStateTest, aRecapHasAlsoWhatTheIslandDoesNotListButNothingHidden)
{
    add(u"lantern"_s, 1s);
    for (const QString &name : {u"dock"_s, u"keel"_s, u"mast"_s}) { // the island lists only the newest sessions of a project
        home.add({.id = name, .folder = home.addProject(u"ferry"_s), .lastActive = platform.clock->now().addDays(-1), .prompt = name});
    }
    refresh();
    EXPECT_LT(sessions.agentSessions().size(), 4);
    sessions.hideSessions({u"claude:keel"_s});
    const QString recap = wait(TurnBriefs::dayRecapBriefNow(&app, 1, 1));
    EXPECT_TRUE(recap.contains("user: dock"_L1) && recap.contains("user: mast"_L1)) << recap.toStdString();
    EXPECT_FALSE(recap.contains("keel"_L1) || recap.contains("lantern"_L1)) << recap.toStdString();
}

TEST_F(SessionsStateTest, aRecapTellsOpencodesDaysApart)
{
    const QDateTime midnight = platform.clock->now().toLocalTime().date().startOfDay();
    home.add({.tool = MadeUpSession::Tool::OpenCode, .id = u"ses_a"_s, .folder = home.addProject(u"ferry"_s),
              .lastActive = midnight.addSecs(30), .prompt = u"count"_s, .bytes = 10'000});
    refresh();
    EXPECT_EQ(wait(TurnBriefs::dayRecapBriefNow(&app, 0, 1)).count("user: count"_L1), 1);
    EXPECT_TRUE(wait(TurnBriefs::dayRecapBriefNow(&app, 1, 1)).contains("user: count"_L1));
}

TEST_F(SessionsStateTest, cardsAreHiddenShownAgainAndRenamed)
{
    add(u"ferry"_s, 100s);
    add(u"lantern"_s, 200s);
    refresh();
    const AgentSession ferry = sessions.agentSessions().value(0), lantern = sessions.agentSessions().value(1);
    sessions.beginSessionListEditing();
    sessions.selectAllVisibleSessions();
    sessions.hideSessions({ferry.id, QString()});
    EXPECT_EQ(status(), u"Hid 1 session"_s);
    EXPECT_EQ(sessions.sessionListSelection(), QSet{lantern.id});
    sessions.hideSessionProject(lantern);
    EXPECT_TRUE(sessions.visibleAgentSessions().isEmpty());
    EXPECT_EQ(sessions.hiddenAgentSessions(), QList{ferry});
    sessions.unhideSessions({lantern.id});
    EXPECT_EQ(status(), u"Unhid 0 sessions"_s);
    sessions.unhideSessions({ferry.id});
    EXPECT_EQ(sessions.visibleAgentSessions(), QList{ferry});
    sessions.unhideSessions({lantern.projectFolder});
    EXPECT_EQ(sessions.visibleAgentSessions().size(), 2);

    app.island()->minimizeIsland();
    sessions.beginSessionRename(ferry);
    EXPECT_TRUE(app.island()->isExpanded());
    sessions.setSessionRenameDraft(u" Night boat\n"_s);
    sessions.commitSessionRename();
    EXPECT_EQ(status(), u"Renamed → Night boat"_s);
    sessions.beginSessionRename(ferry);
    EXPECT_EQ(sessions.sessionRenameDraft(), u"Night boat"_s);
    sessions.setSessionRenameDraft(u"  "_s);
    sessions.commitSessionRename();
    EXPECT_EQ(status(), u"Reset session name"_s);
    EXPECT_FALSE(sessions.sessionRenameTargetId());
}

TEST_F(SessionsStateTest, aHiddenProjectIsNeitherAnnouncedNorContinued)
{
    const MadeUpSession session = add(u"lantern"_s, 1s, Doing::Working);
    run(session, Doing::Working);
    add(u"ferry"_s, 2h);
    refresh();
    EXPECT_EQ(sessions.continueStackPickID(), u"claude:lantern"_s);
    sessions.hideSessionProject(sessions.agentSessions().first());
    settle();
    EXPECT_EQ(sessions.continueStackPickID(), u"claude:ferry"_s);

    app.island()->minimizeIsland();
    run(session, Doing::Waiting);
    beat();
    EXPECT_TRUE(showsAWait());
    EXPECT_TRUE(notifications.shown.isEmpty());
    EXPECT_FALSE(app.island()->isExpanded());
}

TEST_F(SessionsStateTest, anEditThatCanNotBeSavedSaysSo)
{
    QString told;
    QObject reader;
    StorageNews::listen(&reader, [&told](const QString &sentence, StorageNews::News) { told += sentence; });
    GeneratedHome::write(BrillhavenAppSupport::applicationSupportDirectory() + u"/Brillhaven"_s, "in the folder's place");
    sessions.hideSessions({u"claude:lantern"_s});
    EXPECT_TRUE(waitUntil([&told] { return told.contains("island-session-prefs.json could not be saved"_L1); }));
}

TEST_F(SessionsStateTest, aBeatChangesTheStatusOfACardWithoutAScan)
{
    MadeUpSession session{.tool = MadeUpSession::Tool::Cursor, .id = u"a"_s, .folder = home.addProject(u"lantern"_s),
                          .lastActive = platform.clock->now(), .doing = Doing::Working};
    home.add(session);
    refresh();
    ASSERT_TRUE(sessions.agentSessions().value(0).isBusy());
    const QDateTime scannedAt = SessionDiscovery::shared().lastScanMetrics().at;

    session.doing = Doing::Resting;
    session.lastActive = session.lastActive.addSecs(1);
    home.add(session);
    beat();
    EXPECT_FALSE(sessions.agentSessions().value(0).isBusy());
    EXPECT_EQ(sessions.activeThinkingAgentIDs(), QStringList());
    EXPECT_EQ(SessionDiscovery::shared().lastScanMetrics().at, scannedAt);
}
