/*
 * Keeps the rows of the session list in step with the app's state. Changes of the state and the
 * folding of stacks lead to one queued refresh, which gathers the inputs, has SessionFeedPolicy
 * turn them into rows and assigns these to the list. What is known of each session's text is
 * cached by id, since both the sections and the cards ask for it. While the list is hidden a
 * refresh ends early; while it is shown a timer repeats it.
 */
#include "App/Sessions/SessionFeedModel.h"

#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Platform.h"
#include "Sessions/Grouping/SessionIslandSlotPolicy.h"
#include "Sessions/Watching/SessionWatchService.h"
#include "Settings/IslandSettings.h"

using namespace std::chrono_literals;

/// The cards' ages grow and waits run out without a signal of the state.
constexpr auto ageingInterval = 10s;

// The app must not be null: its states are connected right away.
void SessionFeedModel::setApp(AppState *app)
{
    m_app = app;
    using State = SessionsState;
    // These two change the grouping, so they go through sectionsChanged, which also updates
    // filteredSessionCount. The signals connected further down alter only the rows and skip that
    // step.
    for (const auto changed : {&State::visibleAgentSessionsChanged, &State::sessionGroupingModeChanged})
        connect(app->sessions(), changed, this, &SessionFeedModel::sectionsChanged);
    connect(this, &SessionFeedModel::sectionsChanged, this, &SessionFeedModel::refreshSoon);
    for (const auto changed : {&State::liveSessionIDsChanged, &State::primarySessionIDsChanged,
                               &State::sessionHistoryExpandedChanged, &State::sessionHistoryExtraCountChanged,
                               &State::sessionHistoryHasMoreChanged, &State::isLoadingSessionHistoryChanged,
                               &State::sessionListEditingChanged, &State::sessionListSelectionChanged,
                               &State::sessionRenameTargetIdChanged, &State::agentWaitFocusSessionIdChanged})
        connect(app->sessions(), changed, this, &SessionFeedModel::refreshSoon);
    connect(app->delegation(), &DelegationState::sessionTrackerChanged, this, &SessionFeedModel::refreshSoon);
    Q_EMIT appChanged();
    Q_EMIT sectionsChanged();
    // The signal above has only queued a refresh. This call fills the rows before the method
    // returns, if the list is shown.
    refresh();
}

void SessionFeedModel::setIsShown(bool isShown)
{
    m_isShown = isShown;
    Q_EMIT isShownChanged();
    // When shown, this catches up on what changed meanwhile. When hidden, it returns early.
    refresh();
}

int SessionFeedModel::filteredSessionCount() const
{
    qsizetype count = 0;
    for (const SessionGroup &section : sessionGroups())
        count += std::ranges::count_if(section.sessions, std::not_fn(&AgentSession::isPersonaCard));
    return int(count);
}

SessionSelection SessionFeedModel::selection() const
{
    if (!m_app)
        return {};
    const SessionsState &state = *m_app->sessions();
    return {int(state.sessionListSelection().size()), !state.visibleAgentSessions().isEmpty()};
}

QList<SessionGroup> SessionFeedModel::sessionGroups(const QSet<QString> &waitingIDs) const
{
    if (!m_app)
        return {};
    const SessionsState &state = *m_app->sessions();
    return SessionIslandSlotPolicy::feedGroups(state.visibleAgentSessions(), state.sessionGroupingMode(), waitingIDs);
}

void SessionFeedModel::toggleStack(const QString &stackId)
{
    // remove() returns false if the id was not there, which is just when it has to be added.
    if (!m_expandedSubagentGroups.remove(stackId))
        m_expandedSubagentGroups << stackId;
    refreshSoon();
}

int SessionFeedModel::rowOfSession(const QString &sessionId) const
{
    return indexOf(SessionFeedPolicy::cardRowId(sessionId));
}

void SessionFeedModel::refreshSoon()
{
    // If three signals arrive in one turn of the event loop, the first finds false and queues the
    // refresh; the other two find true and add nothing.
    if (!std::exchange(m_isRefreshDue, true))
        QMetaObject::invokeMethod(this, &SessionFeedModel::refresh, Qt::QueuedConnection);
}

void SessionFeedModel::refresh()
{
    // Cleared before the early return, or a hidden list would never queue a refresh again.
    // Clearing it ahead of the work also lets a change made during the refresh queue another.
    m_isRefreshDue = false;
    if (!m_app || !m_isShown)
        return;
    const SessionFeedPolicy::Inputs now = inputs();
    Q_EMIT aboutToRefresh();
    assign(SessionFeedPolicy::rows(now));
    Q_EMIT refreshed();

    // Trims the cache only once it holds more than the visible sessions: with 12 texts and 10
    // sessions, entries without a row are dropped. This must follow assign(), as rowOfSession
    // looks at the new rows. A folded card may lose its entry and gets it back when next asked
    // for.
    if (m_texts.size() > now.visible.size())
        m_texts.removeIf([this](const auto &known) { return rowOfSession(known.key()) < 0; });
    // Each completed refresh sets up the next one. A refresh while hidden never gets here, so the
    // chain ends until the list is shown again.
    m_ageing.start(*Platform::current().clock, ageingInterval, [this] { refresh(); });
}

SessionFeedPolicy::Inputs SessionFeedModel::inputs()
{
    const SessionsState &state = *m_app->sessions();
    SessionFeedPolicy::Inputs inputs{
        .visible = state.visibleAgentSessions(),
        .hidden = state.hiddenAgentSessions(),
        .home = Platform::current().folders.home,
        .prefs = SessionIslandPrefs::shared().snapshot(),
        .expandedStacks = m_expandedSubagentGroups,
        .showsRun = m_app->delegation()->sessionTracker().has_value(),
        .history = {.isLoading = state.isLoadingSessionHistory(),
                    .leadsBack = state.sessionHistoryExpanded() && !state.sessionHistoryHasMore(),
                    .extraCount = state.sessionHistoryExtraCount()},
        .card = [this](const AgentSession &session) { return cardOf(session); }};
    QSet<QString> waiting;
    for (const AgentSession &session : std::as_const(inputs.visible)) {
        if (state.sessionIsLive(session))
            inputs.live << session.id;
        if (waitsForUser(session))
            waiting << session.id;
        if (state.sessionIsPrimary(session))
            inputs.primary << session.id;
    }
    // A session that waits for the user counts as primary even if the state does not say so.
    inputs.primary += waiting;
    inputs.waiting = waiting;
    // Grouping needs the ids of the waiting sessions, so it comes after the loop.
    inputs.sections = sessionGroups(waiting);
    return inputs;
}

SessionCard SessionFeedModel::cardOf(const AgentSession &session)
{
    const SessionsState &state = *m_app->sessions();
    const QDateTime now = Platform::current().clock->now();
    // The reference points into the cache. It stays good through waitsForUser below, which looks
    // up the same id and so adds no entry.
    const KnownText &known = textOf(session);
    return {.session = session,
            .title = known.text.title,
            .subtitle = known.text.subtitle,
            .lines = known.text.lines,
            .age = session.timeAgo(now),
            .attention = state.agentWaitFocusSessionId() == session.id,
            .waitingForUser = waitsForUser(session),
            .editing = state.sessionListEditing(),
            .selected = state.sessionListSelection().contains(session.id),
            .renaming = state.sessionRenameTargetId() == session.id};
}

bool SessionFeedModel::waitsForUser(const AgentSession &session)
{
    // Only the first part is cached. Whether the wait may still last depends on the clock, and the
    // settings can change, so these are asked each time.
    return textOf(session).asksForUser && SessionWatchService::mayStillWait(session, Platform::current().clock->now())
        && BrillhavenSettings::sessionWatchesEnabled() && BrillhavenSettings::sessionWatchAgentWaits();
}

const SessionFeedModel::KnownText &SessionFeedModel::textOf(const AgentSession &session)
{
    const QString title = SessionIslandPrefs::shared().displayTitle(session);
    KnownText &known = m_texts[session.id];
    // The title is compared too, because it comes from the preferences and can change while the
    // session stays equal. A new id starts with an empty entry, which is filled here.
    if (known.session != session || known.title != title) {
        known = {session, title, SessionCardText::of(session, title, Platform::current().folders.home),
                 SessionWatchService::asksForUser(session)};
    }
    return known;
}

#include "moc_SessionFeedModel.cpp"
