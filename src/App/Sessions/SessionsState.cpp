#include "App/Sessions/SessionsState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionActivation.h"
#include "App/Sessions/SessionWatcher.h"
#include "Platform/Platform.h"
#include "Sessions/Grouping/SessionIslandSlotPolicy.h"
#include "Sessions/Stores/SessionIslandPrefs.h"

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
    connect(this, &SessionsState::sessionIslandPrefsRevisionChanged, this,
            [this] { refreshContinueStack(agentSessions()); });
    connect(&SessionIslandPrefs::shared(), &SessionIslandPrefs::saveFailed, this, [this](const QString &sentence) {
        m_app.activity()->setStatusMessage(sentence);
        m_app.activity()->pushActivity(ActivityKind::Error, QStringLiteral("Session list not saved"), sentence);
    });
    connect(this, &SessionsState::visibleAgentSessionsChanged, m_hotBriefCache, &IslandHotBriefCache::sessionsChanged);
}

SessionsState::~SessionsState()
{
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

#include "moc_SessionsState.cpp"
