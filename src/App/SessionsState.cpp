/*
 * Keeps the grouping mode in step with the preference store, and the list model in step with the
 * published sessions.
 */
#include "App/SessionsState.h"

#include "Platform/Platform.h"
#include "Sessions/Grouping/SessionIslandSlotPolicy.h"

constexpr QStringView groupingKey = u"bh.sessionGroupingMode";

static PreferenceStore &standardStore()
{
    return Platform::current().preferences->standard();
}

SessionsState::SessionsState(AppState &app)
    : m_app(app),
      m_sessionGroupingMode(
          SessionIslandSlotPolicy::normalizedGroupingMode(standardStore().text(groupingKey).value_or(QString())))
{
    connect(this, &SessionsState::agentSessionsChanged, this, [this] { m_agentSessionsModel.assign(agentSessions()); });
}

void SessionsState::setSessionGroupingMode(const QString &mode)
{
    // Normalized before it is stored, so the store and the getter agree. The signal goes out even
    // if the mode stays the same.
    m_sessionGroupingMode = SessionIslandSlotPolicy::normalizedGroupingMode(mode);
    standardStore().set(groupingKey, m_sessionGroupingMode);
    Q_EMIT sessionGroupingModeChanged();
}

#include "moc_SessionsState.cpp"
