/*
 * Watches agent sessions for what the user should know, such as a waiting agent or a failed CI
 * run, and passes it on as news, speech, notifications and an opened island. Slow work runs on
 * copies in a pool with one thread, and its results are posted back to the main thread. Two paths
 * lead in: watch() scans a whole list for events, and a lighter, repeated probe updates statuses
 * and asks for a refresh when it sees news. Ended waits are cleared before new events are handled,
 * so that a session's next wait counts as new.
 */
#include "App/Sessions/SessionWatcher.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Sessions/AgentActivityProbe.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/Questions/SessionVoiceControlMatching.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"
#include "Sessions/Terminals/TerminalTabs.h"
#include "Sessions/Watching/AgentWaitNotifier.h"
#include "Sessions/Watching/LiveStatusProbe.h"
#include "Settings/IslandSettings.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using AgentWaitNotificationPolicy::Post;
using AgentWaitNotificationPolicy::Snapshot;
using SessionWatchService::Event;
using SessionWatchService::Kind;

namespace {

constexpr qint64 secondsBetweenAnnouncements = 90;
constexpr int quietBeatsSkipped = 2; // the processes are not listed more often anyway
constexpr qint64 secondsOfAttention = 30; // after the user's last key

QDateTime now()
{
    return Platform::current().clock->now();
}

QList<AgentSession> visibleOf(const QList<AgentSession> &sessions)
{
    const SessionIslandPrefs::Snapshot prefs = SessionIslandPrefs::shared().snapshot();
    return SessionIslandPrefsPolicy::visibleSessions(sessions, prefs.hiddenIds, prefs.hiddenProjects);
}

QStringList agentsAtWork(const QList<AgentSession> &sessions, const QDateTime &now)
{
    return AgentActivityProbe::activeAgentIDs(sessions, now, 90s, SessionDiscovery::shared().caches());
}

SessionWatchService::Watches enabledWatches()
{
    using namespace BrillhavenSettings;
    // The single switches count only while the general one is on.
    if (!sessionWatchesEnabled())
        return {};
    return {.agentWaits = sessionWatchAgentWaits(), .ci = sessionWatchCI(), .stuckRunning = sessionWatchStuckRunning()};
}

QList<Snapshot> snapshotsOf(const QList<AgentSession> &sessions, const QDateTime &now)
{
    const SessionVoiceControl::CustomTitles titles = SessionVoiceControl::currentCustomTitles();
    QList<Snapshot> snapshots;
    for (const AgentSession &card : sessions) {
        // Filled by position, so the order here must match the fields of Snapshot. The last but
        // one is negated: it holds that the session does not need the user.
        snapshots << Snapshot{card.id,
                              card.sourceLabel(),
                              SessionVoiceControl::spokenName(card, titles),
                              SessionWatchService::isWaitingForUser(card, now),
                              SessionWatchService::currentAsk(card),
                              !SessionWatchService::needsUser(card),
                              SessionWatchService::wordsOfAsk(card)};
    }
    return snapshots;
}

bool isStillAt(int pid, const QDateTime &lastKey)
{
    const Platform &platform = Platform::current();
    const QList<DesktopWindow> windows = platform.windows->all();
    const auto active = std::ranges::find(windows, platform.windows->active(), &DesktopWindow::id);
    // Three things must hold: there is an active window, the process has its place in it, and
    // nothing was typed there after the given key. Without an active window the search ends at
    // end(), and the answer is false before anything is dereferenced.
    return active != windows.end() && platform.terminals->placeIn(*active, {pid}) != TerminalPlace::Elsewhere
        && !TerminalTabs::hasTypedSince(*active, lastKey);
}

/// The sessions whose wait the user sees, after typing into their terminal a moment ago and staying there.
QSet<QString> attendedWaits(const QList<AgentSession> &sessions, const QDateTime &now)
{
    QSet<QString> ids;
    for (const AgentSession &card : sessions) {
        // Also guards the dereferences of the process id below.
        if (!card.cliPid || !SessionWatchService::isWaitingForUser(card, now))
            continue;
        const QDateTime lastKey = Platform::current().terminals->untouchedSince({*card.cliPid});
        // A last key 12 seconds ago counts as attention if the user is still there; one exactly 30
        // seconds ago no longer does. The look at the windows comes last, for the few sessions
        // that pass the other tests.
        if (lastKey.isValid() && lastKey.secsTo(now) < secondsOfAttention && isStillAt(*card.cliPid, lastKey))
            ids << card.id;
    }
    return ids;
}

} // namespace

SessionWatcher::SessionWatcher(AppState &app, QObject *parent) : QObject(parent), m_app(app)
{
    // With one thread, scans and probes never overlap but run one after another.
    m_thread.setMaxThreadCount(1);
}

void SessionWatcher::onMainThread(std::function<void()> work)
{
    // The stop is tested when the work runs, not when it is queued, so results already on their
    // way are dropped after a stop.
    QMetaObject::invokeMethod(this, [this, work = std::move(work)] {
        if (!m_isStopped)
            work();
    });
}

void SessionWatcher::watch(const QList<AgentSession> &sessions)
{
    // Settings and time are read here, before the work is queued, so one scan judges all its
    // sessions by the same moment.
    m_thread.start([this, sessions, watches = enabledWatches(), now = now()] {
        const QList<AgentSession> visible = visibleOf(sessions);
        const QSet<QString> attended = attendedWaits(visible, now);
        QList<AgentSession> unattended = visible;
        // An attended session yields no events, but it stays in the snapshots below. It thus still
        // counts as waiting, without being announced.
        unattended.removeIf([&](const AgentSession &card) { return attended.contains(card.id); });
        const QList<Event> events = SessionWatchService::scan(unattended, watches, now);
        const QList<Snapshot> snapshots = snapshotsOf(visible, now);
        const QStringList atWork = agentsAtWork(visible, now);
        onMainThread([this, events, snapshots, attended, atWork] {
            // Comes before the new events are handled, as those may tell news of their own. It
            // gets the unfiltered events, because a wait that was seen before is still a wait that
            // lasts.
            withdrawEndedWait(events);
            QSet<QString> waiting;
            for (const Snapshot &snapshot : snapshots) {
                if (snapshot.waiting)
                    waiting << snapshot.sessionId;
                else
                    endWait(snapshot.sessionId);
            }
            // Clears the mark also when the session has gone from the visible list, not just when
            // its wait is over.
            if (const auto opened = m_app.sessions()->agentWaitFocusSessionId(); opened && !waiting.contains(*opened))
                m_app.sessions()->setAgentWaitFocusSessionId({});
            // The loop above must have run by now: it forgets ended waits, without which keepNew
            // would take a session's next wait for one already seen.
            handleSessionWatchEvents(m_seenEvents.keepNew(events));
            // Set before the notifications are posted below, which leave out the sessions in it.
            m_attendedWaits = attended;
            // The settings are read again, as they may have changed while the scan ran.
            const bool isAwaited = enabledWatches().agentWaits && std::ranges::any_of(snapshots, &Snapshot::waiting);
            if (isAwaited != m_app.sessions()->isUserAwaited()) // else the island is drawn anew each time
                m_app.sessions()->setIsUserAwaited(isAwaited);
            postAgentWaitNotifications(snapshots);
            showAgentsAtWork(atWork);
        });
    });
}

void SessionWatcher::refreshLiveAgentStatuses()
{
    // After a quiet probe the count is 2: the next two calls return here, and the third probes
    // again.
    if (m_beatsToSkip > 0) {
        --m_beatsToSkip;
        return;
    }
    // A probe that is still queued or running makes this call do nothing, so slow probes don't
    // pile up.
    if (m_isProbing.exchange(true))
        return;
    const QList<AgentSession> cards = m_app.sessions()->agentSessions();
    // The lambda gets copies of the members and lists it compares with, so the pool's thread does
    // not read them while the main thread changes them.
    m_thread.start([this, cards, now = now(), knownAtWork = m_app.sessions()->activeThinkingAgentIDs(),
                    known = m_sighting, attended = m_attendedWaits] {
        const LiveStatusProbe probe = LiveStatusProbe::take(cards, now);
        const QStringList atWork = agentsAtWork(visibleOf(probe.after), now);
        m_beatsToSkip = probe.isQuiet ? quietBeatsSkipped : 0;
        m_isProbing = false;
        // Asks whether all the earlier sessions are still attended. If a and b were and now b and
        // c are, a has been left and a refresh follows; with a, b and c nothing happens. The
        // refresh matters because the wait of a session left behind was kept from the user's news.
        if (!attended.isEmpty() && !attendedWaits(cards, now).contains(attended)) // the user has left one
            onMainThread([this] { m_app.sessions()->refreshSessions(); });
        // This runs all day: without news the main thread sleeps on.
        if (probe.after != cards || atWork != knownAtWork || probe.hasNewsSince(known))
            onMainThread([this, probe, atWork] { applyLiveStatusUpdates(probe, atWork); });
    });
}

void SessionWatcher::applyLiveStatusUpdates(const LiveStatusProbe &probe, const QStringList &atWork)
{
    // Only the probe's statuses and the agents at work depend on this comparison. The news further
    // down is looked at even if the list has changed meanwhile.
    SessionsState &sessions = *m_app.sessions();
    // A list that was published meanwhile is newer than what the probe saw.
    if (sessions.agentSessions() == probe.before) {
        if (probe.after != probe.before)
            sessions.setAgentSessions(probe.after);
        showAgentsAtWork(atWork);
    }
    if (!probe.hasNewsSince(m_sighting))
        return;
    // By the end of the refresh, the agent may have asked its next question.
    for (const QString &id : m_sighting.waitingIDs() - probe.sighting.waitingIDs())
        endWait(id);
    sessions.refreshSessions();
}

// A wait is remembered in two places, for events and for notifications. Both must let go of it, or
// the session's next question would be news to one and old to the other. An id without a
// notification record is fine.
void SessionWatcher::endWait(const QString &sessionId)
{
    m_seenEvents.forgetWait(sessionId);
    if (const auto memory = m_agentWaitNotificationState.find(sessionId); memory != m_agentWaitNotificationState.end())
        memory->wasWaiting = false;
}

void SessionWatcher::showAgentsAtWork(const QStringList &ids)
{
    SessionsState &sessions = *m_app.sessions();
    // Setting an equal list would only cause needless updates.
    if (ids != sessions.activeThinkingAgentIDs())
        sessions.setActiveThinkingAgentIDs(ids);
}

void SessionWatcher::withdrawEndedWait(const QList<Event> &events)
{
    // Acts only while the told wait is still the latest news, so that newer news of another kind
    // is not wiped out.
    if (m_toldWait.sessionId.isEmpty() || m_toldWait.news != m_app.activity()->latestNews())
        return;
    QList<Event> waits = events;
    waits.removeIf([](const Event &event) { return event.kind != Kind::AgentWait; });
    if (std::ranges::find(waits, m_toldWait.sessionId, &Event::sessionId) != waits.end())
        return;
    // If the wait of a was told and only b waits now, the news becomes b's line and b is noted. If
    // nobody waits, the news is emptied and an empty id is noted, so the next call returns at
    // once. An attended wait is missing from the events and is withdrawn in the same way.
    m_app.activity()->tellNews(waits.isEmpty() ? QString() : SessionWatchService::spokenLine(waits.constFirst()));
    noteToldWait(waits.isEmpty() ? QString() : waits.constFirst().sessionId);
}

void SessionWatcher::noteToldWait(const QString &sessionId)
{
    // Reads back the latest news, so it must be called after the news was told.
    m_toldWait = {sessionId, m_app.activity()->latestNews()};
}

void SessionWatcher::handleSessionWatchEvents(const QList<Event> &events)
{
    for (const Event &event : events) {
        m_app.activity()->pushActivity(ActivityKind::Lifecycle, Cases::label(event.kind),
                                       u"%1 · %2 · %3"_s.arg(event.sourceLabel, event.projectName, event.summary));
        log(u"[SessionWatch] %1 %2 %3"_s.arg(Cases::rawValue(event.kind), event.sourceLabel, event.projectName));
        // All events reach the activity list and the log; only waits and failed CI runs become
        // news and open the island.
        if (event.kind == Kind::AgentWait || event.kind == Kind::CIFailed)
            m_app.activity()->tellNews(SessionWatchService::spokenLine(event));
        if (event.kind == Kind::AgentWait)
            noteToldWait(event.sessionId);
        // A folded island opens on the sessions for a wait. If it is open already, no pane is
        // asked for.
        if (event.kind == Kind::AgentWait && !m_app.island()->isExpanded())
            m_app.island()->open(IslandState::Opening::News, IslandPane::Sessions);
        else if (event.kind == Kind::AgentWait || event.kind == Kind::CIFailed)
            m_app.island()->open(IslandState::Opening::News);
    }
    // One event at most is spoken for the whole batch.
    if (const auto event = SessionWatchService::mostUrgent(events))
        announce(*event);
}

void SessionWatcher::announce(const Event &event)
{
    using namespace BrillhavenSettings;
    TalkState &talk = *m_app.talk();
    // Both ends of the range block: 90 seconds after the last announcement is still too early, 91
    // is enough. A negative value, as after the clock was set back, does not block.
    const qint64 quietSeconds = m_lastSessionAttentionVoiceAt.secsTo(now());
    if (!sessionWatchVoice() || !spokenRepliesEnabled() || silentWorkMode() || talk.talkTurnBusy()
        || !talk.isFreeToAnnounce() || (quietSeconds >= 0 && quietSeconds <= secondsBetweenAnnouncements))
        return;
    // Noted only when something is really spoken. An event held back above is not kept for later.
    m_lastSessionAttentionVoiceAt = now();
    talk.speakAnnouncement(SessionWatchService::spokenLine(event));
}

void SessionWatcher::postAgentWaitNotifications(const QList<Snapshot> &snapshots)
{
    const bool isEnabled = enabledWatches().agentWaits && BrillhavenSettings::sessionWatchWaitNotifications();
    Notifications &notifications = *Platform::current().notifications;
    // Runs even with notifications switched off, with that passed along, so that posts from before
    // can still be taken back below. Sessions the user sees in the island or attends in a terminal
    // are handed over together.
    const QList<Post> posts =
        AgentWaitNotificationPolicy::evaluate(snapshots, isEnabled, m_agentWaitNotificationState,
                                              agentWaitSessionsAlreadyOnScreen() + m_attendedWaits, now());
    // Old posts are judged before the new ones are added, so a post made in this round is not
    // taken back in it.
    m_postedWaits.removeIf([&](const Post &post) {
        const bool lasts = AgentWaitNotificationPolicy::lasts(post, snapshots, m_agentWaitNotificationState);
        if (!lasts)
            notifications.takeBack(AgentWaitNotifier::identifier(post));
        return !lasts;
    });
    AgentWaitNotifier::post(posts, notifications);
    // Kept so that a later round can take these back once their waits are over.
    m_postedWaits += posts;
}

QSet<QString> SessionWatcher::agentWaitSessionsAlreadyOnScreen() const
{
    const IslandState &island = *m_app.island();
    QSet<QString> ids;
    // The island must be open on the sessions and the app must be active. If one of these fails,
    // the set stays empty; if they hold, each visible card counts as seen.
    if (island.isExpanded() && island.islandPane() == IslandPane::Sessions
        && Platform::current().applications->isActive()) {
        for (const AgentSession &card : m_app.sessions()->visibleAgentSessions())
            ids << card.id;
    }
    return ids;
}
