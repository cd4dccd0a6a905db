/*
 * Brings the app's parts up in order, and down again. `start` migrates and loads what is stored,
 * connects the observers, and leaves the rest to timers and background work. `m_observer` is the
 * context of the signal connections, so its lifetime bounds theirs. The opening of the island sets
 * off a chain of delayed steps that share one task and check that it is still open. `stop` ends
 * the connections first and then the separate services.
 */
#include "App/AppLifecycle.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/CompanionViews.h"
#include "App/Health/HealthState.h"
#include "App/Island/IslandHover.h"
#include "App/Island/IslandState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Quotas/QuotaState.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/CompanionLoop.h"
#include "Automations/EmailAutomationService.h"
#include "Island/Panel/IslandPanel.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Notifications.h"
#include "Platform/FreedMemory.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/StorageNews.h"
#include "Platform/Text.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/Stores/SessionIslandStore.h"
#include "Settings/Avatars/CustomAvatarStore.h"
#include "Settings/AvatarSettings.h"
#include "Settings/IslandSettings.h"
#include "System/HostHardwareProfile.h"
#include "System/LocalStackService.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Speaking/Services/EdgeTTSClient.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto restBeforeTidying = 12s;
constexpr auto secondPrewarmDelay = 1200ms;
// How long the refresh of the sessions waits if the island opens on its settings.
constexpr auto settingsEntranceTime = 400ms;

static void migrateSettings()
{
    using namespace BrillhavenSettings;
    migrateAvatarFramingDefaultsIfNeeded();
    migrateHudFramingFromIslandIfNeeded();
    migrateLegacyCrittersAvatarToVrmIfNeeded(liveStore());
    migrateAvatarFramingCenteredV3IfNeeded(liveStore());
}

/// Reads the brains' keys and the machine's hardware, so that the main thread finds both in memory. Returns a line on
/// the machine.
static QString readCredentialsAndHardware()
{
    for (const LLMProvider provider : BrainService::offered())
        BrainConfig::of(OrchestratorBrainScope::Snapshot::of(provider));
    return HostHardwareProfile::current().oneLiner();
}

// Members are built in the order in which the class declares them, so `m_clock` and
// `m_heartbeatWork` have to be declared before `m_heartbeat`, which is given both.
AppLifecycle::AppLifecycle(AppState &app)
    : m_app(app),
      m_clock(*Platform::current().clock),
      m_heartbeatWork(app),
      m_heartbeat(m_clock, m_heartbeatWork),
      m_unsaved(*app.activity())
{
}

void AppLifecycle::start()
{
    // Comes first, as the steps below attach their callbacks to it.
    m_observer = std::make_unique<QObject>();
    bootstrapPersistedStartupState();
    installLaunchObservers();
    m_app.talk()->start();
    scheduleDeferredStartupWork();
    subscribeSurfaceExpandRefresh();
    tidyMemorySoon();
    QObject::connect(m_app.talk(), &TalkState::statusChanged, m_observer.get(), [this] { tidyMemorySoon(); });
}

/// The start and each spoken turn leave much freed memory behind, which goes back to the system once the program rests.
/// If a turn is under way by then, its end calls this again.
void AppLifecycle::tidyMemorySoon()
{
    // A wait under way isn't begun again: with status changes at 0, 5 and 11 seconds the check
    // still comes at 12, not at 23.
    if (m_tidying.isWaiting())
        return;
    m_tidying.start(m_clock, restBeforeTidying, [this] {
        // Looked at when the time is up, not when the wait begins. The work itself goes to a pool
        // thread, so the main thread doesn't pause for it.
        if (m_app.talk()->status() == m_app.talk()->restingStatus() && !m_app.chat()->isChatBusy())
            QThreadPool::globalInstance()->start(FreedMemory::giveBack);
    });
}

void AppLifecycle::stop()
{
    // Goes first, which cuts the signal connections. Otherwise a status change from
    // `talk()->stop()` below could start `m_tidying` again after it was cancelled.
    m_observer.reset();
    // This task and `m_tidying` are started without `m_observer` as context, so they need a cancel
    // of their own.
    m_expandRefreshTask.cancel();
    m_tidying.cancel();
    m_app.island()->expandSessionRefreshTask.stop();
    m_app.health()->cancelPermissionGrantWatch();
    m_heartbeat.stop();
    LocalStackService::shared().stopMonitoring();
    EmailAutomationService::shared().stopPolling();
    m_app.chat()->turns().stop();
    m_app.sessions()->stop();
    m_app.island()->hover().reset();
    m_app.talk()->stop();
}

void AppLifecycle::bootstrapPersistedStartupState()
{
    // Migration precedes the reading of the settings, so that the states publish the migrated
    // values.
    migrateSettings();
    VessaPersonality::seedIfNeeded();
    reloadPublishedSettingsFromDisk();
    seedIslandSessionsFromDisk();

    BrainState &brain = *m_app.brain();
    brain.refreshOpenAIAuthStatus();
    brain.refreshBrainTurboModel();
    brain.quennetKey()->refreshNow();
    m_app.sessions()->hotBriefCache().start();
    EmailAutomationService::shared().startPolling();
    m_app.health()->refreshHealthStrip();
    Background::run(m_observer.get(), readCredentialsAndHardware,
                    [](const QString &machine) { log(u"[HostHardware] Host profile cached locally: "_s + machine); });
    startCompanionLoop(m_app);
}

void AppLifecycle::reloadPublishedSettingsFromDisk()
{
    CompanionState &companion = *m_app.companion();
    companion.setCustomAvatars(CustomAvatarStore::shared().list());
    companion.readSettings();
    companion.views().reloadForCurrentStyle();
    m_app.presentation()->readSettings();
    m_app.brain()->readSettings();
}

void AppLifecycle::installLaunchObservers()
{
    StorageNews::listen(m_observer.get(), [this](const QString &sentence, StorageNews::News news) {
        const bool isTrouble = news == StorageNews::News::Trouble;
        // True while the last file trouble told is still the latest news; any later answer or news
        // makes it false.
        const bool isTold = m_fileNews == m_app.activity()->latestNews();
        // A second trouble doesn't cover the first, which is the worse one: settings and keys are read before other files.
        // That a file is saved at last is shown only in place of a trouble.
        const bool isShown = isTrouble != isTold;
        // True for a trouble when none stands, and for a save when one does. If a trouble is told
        // as number 5, a second one is not shown. A save then is, as number 6, and since
        // `m_fileNews` remains 5, the next trouble is shown again.
        if (isShown) {
            // This `news` is the number of the line and hides the parameter of the same name,
            // which is the kind.
            const auto news = m_app.activity()->tellNews(sentence);
            m_fileNews = isTrouble ? news : m_fileNews;
        }
        // Held for as long as something is unsaved, and not just told, so later news doesn't cover
        // it. Trouble is the lowest importance, so work, listening and questions still show above
        // it.
        if (const QString unsaved = StorageNews::unsaved(); !unsaved.isEmpty())
            m_unsaved.show(StatusHold::Importance::Trouble, unsaved);
        else
            m_unsaved.end();
        // The feed and the notifications get each sentence, including those kept off the status
        // line.
        m_app.activity()->pushActivity(isTrouble ? ActivityKind::Error : ActivityKind::Lifecycle, u"Files"_s, sentence);
        Platform::current().notifications->post(
            {.title = u"Brillhaven"_s, .body = sentence, .category = isShown ? QString() : u"bh.files"_s});
    });
    // The user may have changed permissions in another program while this one was in the
    // background.
    QObject::connect(Platform::current().applications.get(), &Applications::becameActive, m_observer.get(), [this] {
        m_app.health()->recheckPermissions();
        m_app.island()->panel().restoreWizardPanelIfNeeded();
    });
}

void AppLifecycle::scheduleDeferredStartupWork()
{
    m_clock.after(secondPrewarmDelay, m_observer.get(), [this] { m_app.companion()->views().prewarmAvatars(); });
    m_app.quotas()->refreshProviderQuotasIfStale(Force::No);
    m_heartbeat.start();
    EdgeTTSClient::warm();
}

void AppLifecycle::subscribeSurfaceExpandRefresh()
{
    IslandState *island = m_app.island();
    // Read before connecting, so that an island which is open already doesn't count as just
    // opened.
    m_wasExpanded = island->isExpanded();
    QObject::connect(island, &IslandState::surfaceChanged, m_observer.get(), [this, island] {
        // Not at once: the code that opens the island may set what holds it open only afterwards.
        if (!std::exchange(m_wasExpanded, island->isExpanded()) && m_wasExpanded)
            whileExpandedAfter(0ms, [this] { islandExpanded(); });
    });
}

// The second step after opening. The refresh waits until the hover has settled, and by now the
// opening code has had its chance to set `holdUntilEngaged`, which keeps the island from being
// watched for the pointer leaving.
void AppLifecycle::islandExpanded()
{
    IslandState &island = *m_app.island();
    whileExpandedAfter(island.hover().settlingLeft(), [this] { refreshExpandedSurface(); });
    if (!island.collapseGuards().holdUntilEngaged)
        island.hover().armHoverLeaveWatch();
}

// The last step but one: permissions are checked at once, while the sessions wait for the settings
// to come in, if those are shown.
void AppLifecycle::refreshExpandedSurface()
{
    m_app.health()->recheckPermissions();
    whileExpandedAfter(m_app.island()->showSettings() ? settingsEntranceTime : 0ms,
                       [this] { m_app.sessions()->refreshSessionsOnIslandExpand(); });
}

// Each step of the opening runs through here and starts the next from within its work. The island
// may close during the delay, so its state is read again when the time is up. A negative delay
// counts as none.
void AppLifecycle::whileExpandedAfter(Clock::Duration delay, std::function<void()> work)
{
    m_expandRefreshTask.start(m_clock, std::max(delay, 0ms), [this, work = std::move(work)] {
        if (m_app.island()->isExpanded())
            work();
    });
}

constexpr qsizetype mostPrimaryCards = 3;

// Leaves out cards that belong to another session, by any of three signs: the source, a parent or
// the form of the id. Cards whose source is one of the two listed are left out too.
static bool mayBePrimary(const AgentSession &card)
{
    return !card.source.contains("subagent"_L1) && !card.parentSessionId && !card.id.contains(":sub:"_L1)
        && !Text::isAmong(card.source, {u"vessa", u"vessa-sub"});
}

// Fills the island from the stored cards, so it needn't start empty. If nothing is stored, the
// sessions' state stays untouched.
void AppLifecycle::seedIslandSessionsFromDisk()
{
    const QList<AgentSession> cards = SessionOrder::newestFirst(SessionIslandStore::shared().loadSeed());
    if (cards.isEmpty())
        return;
    QSet<QString> primary;
    for (const AgentSession &card : cards) {
        // The cards come newest first, so the newest that qualify win. With a subagent, A, B,
        // another subagent, C and D, the primary ones are A, B and C.
        if (primary.size() < mostPrimaryCards && mayBePrimary(card))
            primary << card.id;
    }

    SessionsState &sessions = *m_app.sessions();
    // Stored cards say nothing about what runs now, so none is marked live. The ids are set before
    // the cards, so that whoever reacts to the cards finds the ids in place.
    sessions.setLiveSessionIDs({});
    sessions.setPrimarySessionIDs(primary);
    sessions.setAgentSessions(cards);
    sessions.setSessionHistoryHasMore(true);
    log(u"[SessionIsland] seeded %1 card(s) from disk"_s.arg(cards.size()));
    sessions.refreshContinueStack(cards);
}
