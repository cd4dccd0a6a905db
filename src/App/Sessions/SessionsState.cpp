/*
 * Builds the state of the session list, ties its signals together and leaves live status checks
 * and card activation to helper objects. A change of the cards or of the island preferences ends
 * in visibleAgentSessionsChanged, which the hot brief cache listens to. The grouping mode is
 * normalized both when it is read from the preferences and when it is set. waitForAgentSession
 * scans again and again until a fitting card shows up, the time is up or the life token is
 * stopped.
 */
#include "App/Sessions/SessionsState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionActivation.h"
#include "App/Sessions/SessionWatcher.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/Grouping/SessionIslandSlotPolicy.h"
#include "Sessions/SessionOrder.h"

using namespace std::chrono_literals;

constexpr QStringView groupingKey = u"bh.sessionGroupingMode";

static PreferenceStore &standardStore()
{
    return Platform::current().preferences->standard();
}

SessionsState::SessionsState(AppState &app)
    : m_app(app),
      m_sessionGroupingMode(
          SessionIslandSlotPolicy::normalizedGroupingMode(standardStore().text(groupingKey).value_or(QString()))),
      m_hotBriefCache(new IslandHotBriefCache(app, this)),
      m_watcher(std::make_unique<SessionWatcher>(app, this)),
      m_activation(std::make_unique<SessionActivation>(app))
{
    for (const auto signal : {&SessionsState::agentSessionsChanged, &SessionsState::sessionIslandPrefsRevisionChanged})
        connect(this, signal, this, &SessionsState::visibleAgentSessionsChanged);
    // Hiding a session leaves agentSessions as it was, so publishSessions would see no change and
    // not rank again.
    connect(this, &SessionsState::sessionIslandPrefsRevisionChanged, this,
            [this] { refreshContinueStack(agentSessions()); });
    connect(this, &SessionsState::visibleAgentSessionsChanged, m_hotBriefCache, &IslandHotBriefCache::sessionsChanged);
}

SessionsState::~SessionsState()
{
    // The watcher and the cache, which stop() uses, still exist in the destructor's body.
    stop();
}

void SessionsState::refreshLiveAgentStatuses()
{
    m_watcher->refreshLiveAgentStatuses();
}

void SessionsState::setSessionGroupingMode(const QString &mode)
{
    m_sessionGroupingMode = SessionIslandSlotPolicy::normalizedGroupingMode(mode);
    standardStore().set(groupingKey, m_sessionGroupingMode);
    Q_EMIT sessionGroupingModeChanged();
}

void SessionsState::activateSessionCard(const AgentSession &session)
{
    m_activation->activateSessionCard(session);
}

QCoro::Task<std::optional<AgentSession>> SessionsState::waitForAgentSession(LiveAgentKind kind, QString cwd,
                                                                            std::chrono::milliseconds limit,
                                                                            QSet<int> formerPids)
{
    const std::stop_token life = m_life.token();
    Clock &clock = *Platform::current().clock;
    const QString home = Platform::current().folders.home;
    const QString wanted = Paths::standardized(cwd, home);
    // The time is checked after a look, so even a limit of 0 gets one scan. With 1000 ms and scans
    // of 200 ms, looks end at 200, 750 and 1300 ms, and the last one still counts.
    for (const Clock::Duration deadline = clock.elapsed() + limit; !life.stop_requested();) {
        // Forced, since a reused scan could be older than the agent.
        co_await refreshSessionsAndWait(Force::Yes);
        if (life.stop_requested())
            break;
        QList<AgentSession> cards = visibleAgentSessions();
        cards.removeIf([&](const AgentSession &card) {
            return card.isSubagent() || card.isPersonaCard() || !card.cliPid || formerPids.contains(*card.cliPid)
                || LiveAgentKinds::fromSource(card.source) != kind || Paths::standardized(card.cwd, home) != wanted;
        });
        if (!cards.isEmpty())
            co_return SessionOrder::newest(cards);
        if (clock.elapsed() >= deadline)
            break;
        co_await clock.sleep(350ms);
    }
    co_return std::nullopt;
}

#include "moc_SessionsState.cpp"
