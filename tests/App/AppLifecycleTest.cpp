#include "App/AppLifecycle.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Health/HealthState.h"
#include "App/Island/IslandState.h"
#include "App/Mail/MailState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Storage/StorageNews.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Stores/SessionIslandStore.h"
#include "Settings/IslandSettings.h"
#include "Settings/ProviderAddresses.h"

#include "App/Activity/ActivityState.h"
#include "FakeNotifications.h"
#include "FakePermissions.h"
#include "Home/GeneratedHome.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QCoreApplication>

#include <thread>

#include <malloc.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Lifecycle : testing::Test
{
    Lifecycle() { ProviderAddresses::current().readAloud = u"http://127.0.0.1:1"_s; }

    /// Lets a health check end that is under way.
    void TearDown() override
    {
        lifecycle.stop();
        for (int step = 0; step < 4; ++step)
            pass(1s);
    }

    void pass(std::chrono::milliseconds time)
    {
        platform.time().advance(time);
        QThreadPool::globalInstance()->waitForDone();
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    void askForApproval()
    {
        app.chat()->confirmFlow()->askAboutCalls({{.tool = u"shell"_s, .reason = u"it may"_s, .target = {.question = u"Run shell?"_s}}},
                                                 [](ApproveCardOutcome, const QString &) {});
    }
    QString lastChatLine() const { return app.chat()->orchestratorChat().constLast().text; }

    TestPlatform platform;
    FakePermissions &permissions = platform.use<FakePermissions>(platform.permissions);
    AppState app;
    AppLifecycle lifecycle{app};
};

} // namespace

TEST_F(Lifecycle, showsTheSavedCardsBeforeTheFirstScan)
{
    QList<AgentSession> cards;
    for (const QString &id : {u"d"_s, u"c"_s, u"b"_s, u"a"_s}) {
        AgentSession card;
        card.id = id;
        card.source = u"claude"_s;
        card.projectName = "Project "_L1 + id;
        card.cwd = "/projects/"_L1 + id;
        card.lastActivity = platform.time().now().addSecs(cards.size() - 10);
        cards << card;
    }
    SessionIslandStore().saveParents(cards);

    lifecycle.start();
    ASSERT_EQ(app.sessions()->agentSessions().size(), 4);
    EXPECT_EQ(app.sessions()->agentSessions().first().id, u"a"_s);
    EXPECT_EQ(app.sessions()->primarySessionIDs(), (QSet{u"a"_s, u"b"_s, u"c"_s}));
    EXPECT_TRUE(app.sessions()->liveSessionIDs().isEmpty());
}

TEST_F(Lifecycle, ofSeveralDamagedFilesTheStatusNamesTheFirstAndABannerTheOthers)
{
    const auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    lifecycle.start();
    pass(0s);
    app.activity()->setStatusMessage(u"Ready"_s);
    StorageNews::tell(u"The keys are damaged."_s);
    StorageNews::tell(u"The seen sessions are damaged."_s);
    pass(0s);
    EXPECT_EQ(app.activity()->statusMessage(), u"The keys are damaged."_s);
    EXPECT_EQ(app.activity()->activityLines().value(0).detail, u"The seen sessions are damaged."_s);
    EXPECT_EQ(notifications.shown.value(0).category, QString());
    EXPECT_EQ(notifications.shown.value(1).category, u"bh.files"_s) << "The open island would hold it back";

    StorageNews::tell(u"The keys are saved now."_s, StorageNews::News::Mended);
    pass(0s);
    EXPECT_EQ(app.activity()->statusMessage(), u"The keys are saved now."_s);
    StorageNews::tell(u"The timers are damaged."_s);
    pass(0s);
    EXPECT_EQ(app.activity()->statusMessage(), u"The timers are damaged."_s);
}

TEST_F(Lifecycle, theStatusSaysWhatIsNotSavedForAsLongAsThatIsSo)
{
    lifecycle.start();
    StorageNews::tellUnsaved(u"secrets.json"_s, u"Keys are not saved yet."_s);
    pass(0s);
    app.activity()->setStatusMessage(u"NIM ready"_s);
    pass(10s);
    EXPECT_EQ(app.activity()->statusMessage(), u"Keys are not saved yet."_s);
    StorageNews::tellSaved(u"secrets.json"_s, u"Keys are saved now."_s);
    pass(0s);
    EXPECT_EQ(app.activity()->statusMessage(), u"NIM ready"_s);
}

TEST_F(Lifecycle, refreshesOnceTheOpenedIslandHasSettled)
{
    lifecycle.start();
    pass(100ms);
    permissions.missing = {Permission::Microphone};
    app.island()->open(IslandState::Opening::FromAfar);
    pass(100ms);
    EXPECT_EQ(app.health()->healthStripItems().size(), 0);
    const QDateTime opened = platform.time().now();
    pass(1s);
    EXPECT_EQ(app.health()->healthStripItems().size(), 1);
    EXPECT_GT(SessionDiscovery::shared().lastScanMetrics().at, opened);
}

TEST_F(Lifecycle, aToolCallGetsACardThatIsAnsweredOrRunsOut)
{
    lifecycle.start();
    app.island()->setShowSettings(true);
    askForApproval();
    EXPECT_TRUE(app.island()->isExpanded());
    EXPECT_FALSE(app.island()->showSettings()) << "they would cover it";

    app.chat()->confirmFlow()->resolve(false, u"strip"_s, u"another"_s);
    EXPECT_TRUE(app.chat()->islandConfirm());
    app.chat()->confirmFlow()->resolve(false, u"strip"_s, app.chat()->islandConfirm()->id);
    EXPECT_FALSE(app.chat()->islandConfirm());
    EXPECT_EQ(lastChatLine(), u"You said No: Run shell?"_s);

    askForApproval();
    pass(599s);
    EXPECT_TRUE(app.chat()->islandConfirm());
    pass(1s);
    EXPECT_FALSE(app.chat()->islandConfirm());
    const auto &lines = app.chat()->orchestratorChat(); // the last one is what was said aloud
    EXPECT_EQ(lines.at(lines.size() - 2).text, u"No answer came, so it was not done: Run shell?"_s);
}

TEST_F(Lifecycle, eachMailWaitsForItsTurnAndItsTimeBeginsWhenItIsSeen)
{
    app.sessions()->setAgentSessions({{.id = u"app:herdr"_s, .source = u"herdr"_s, .projectName = u"Herdr"_s}});
    for (const QString &id : {u"1"_s, u"2"_s}) {
        const QDateTime now = platform.time().now();
        app.mail()->presentEmailHandoff({.id = id, .senderAddress = id, .createdAt = now, .expiresAt = now.addSecs(180)});
    }
    EXPECT_FALSE(app.island()->isExpanded());
    pass(10min);
    EXPECT_EQ(app.chat()->islandConfirm().value().id, u"1"_s);
    EXPECT_EQ(app.chat()->islandConfirm()->question, u"Send this e-mail to an agent?"_s);
    EXPECT_EQ(app.chat()->islandConfirm()->waitingBehind, 1);

    app.island()->open(IslandState::Opening::Pointer);
    pass(179s);
    app.chat()->confirmFlow()->resolve(false, u"strip"_s, u"1"_s);
    EXPECT_EQ(app.chat()->islandConfirm().value().id, u"2"_s);
    EXPECT_EQ(lastChatLine(), u"Email handoff cancelled: “1”. Nothing was pasted into an agent."_s);
    pass(179s);
    EXPECT_TRUE(app.chat()->islandConfirm());
    pass(1s);
    EXPECT_FALSE(app.chat()->islandConfirm());
    EXPECT_EQ(lastChatLine(), u"Email handoff expired: “2”. Nothing was pasted into an agent."_s);
}

TEST_F(Lifecycle, urgentMailOpensTheIslandOnlyIfTheUserWantsThat)
{
    app.island()->setIslandPane(IslandPane::Chat);
    app.mail()->presentEmailUrgent(u"Invoice"_s, u"Due today"_s);
    EXPECT_FALSE(app.island()->isExpanded());
    EXPECT_EQ(app.island()->islandPane(), IslandPane::Sessions);
    EXPECT_EQ(app.mail()->emailUrgentDetail(), u"Due today"_s);
    EXPECT_EQ(app.activity()->statusMessage(), u"Mail urgent · Invoice"_s);

    BrillhavenSettings::autoExpandOnNotifications.set(true);
    app.mail()->presentEmailUrgent(u"Invoice"_s, {});
    EXPECT_TRUE(app.island()->isExpanded());
}

TEST_F(Lifecycle, nothingReachesTheStateAfterTheStop)
{
    lifecycle.start();
    permissions.missing = {Permission::Microphone};
    pass(12s);
    permissions.missing.clear();
    EXPECT_EQ(app.health()->healthStripItems().size(), 1);
    pass(0s);
    Q_EMIT platform.applications->becameActive();
    EXPECT_EQ(app.health()->healthStripItems().size(), 0);
    pass(0s);
    pass(0s);

    lifecycle.stop();
    lifecycle.stop();
    const QDateTime lastScan = SessionDiscovery::shared().lastScanMetrics().at;
    permissions.missing = {Permission::Microphone};
    Q_EMIT platform.applications->becameActive();
    pass(1min);
    EXPECT_EQ(app.health()->healthStripItems().size(), 0);
    EXPECT_EQ(SessionDiscovery::shared().lastScanMetrics().at, lastScan);
}

/// The sanitizer has a heap of its own.
extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes(); // NOLINT(bugprone-reserved-identifier)

static qint64 heapInUse()
{
    return qint64(__sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() : mallinfo2().uordblks);
}

TEST_F(Lifecycle, anHourOfHeartbeatsTakesNoMemory)
{
    platform.processes = std::make_unique<LinuxProcesses>();
    GeneratedHome home(platform.folders.home);
    home.fill({.sessions = 2, .live = 2, .now = platform.time().now()});
    const auto heapAfter = [this](std::chrono::seconds time) {
        testing::internal::CaptureStdout();
        for (; time > 0s; time -= 1s)
            pass(1s);
        for (int trip = 0; trip < 3; ++trip) { // what other threads still hold is no growth
            app.sessions()->findChild<QThreadPool *>()->waitForDone();
            SessionIslandStore::shared().loadSeed(); // waits for the writer
            pass(0s);
        }
        testing::internal::GetCapturedStdout();
        return heapInUse();
    };

    lifecycle.start();
    // A leak shows in every stretch of the hour; a new thread, or a process of another test, in few.
    qint64 heap = heapAfter(3min);
    qint64 leastGrowth = std::numeric_limits<qint64>::max();
    for (int stretch = 0; stretch < 4; ++stretch) {
        const qint64 before = std::exchange(heap, heapAfter(15min));
        leastGrowth = std::min(leastGrowth, heap - before);
    }
    EXPECT_FALSE(app.sessions()->liveSessionIDs().isEmpty());
    EXPECT_LT(leastGrowth, 4'000) << "less than five bytes a tick";
}
