/*
 * Examines the agent sessions on one background thread and applies the findings to the app's
 * state. Each published list goes through watch, which looks for events and for sessions that wait
 * for the user. Between lists, refreshLiveAgentStatuses probes the current cards and may replace
 * the list or ask for a new scan. Both paths lead to bumpAgentActivityRevision, which raises a
 * revision number when the visible activity differs. Once stop() was called, results that come in
 * are dropped.
 */
#include "App/SessionWatcher.h"

#include "App/AppState.h"
#include "App/ChatState.h"
#include "App/IslandState.h"
#include "App/SessionsState.h"
#include "App/Settings/IslandSettings.h"
#include "App/Settings/ToolSettings.h"
#include "App/Settings/VoiceSettings.h"
#include "App/TalkState.h"
#include "Platform/Applications.h"
#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Sessions/AgentActivityProbe.h"
#include "Sessions/Discovery/SessionDiscovery.h"
#include "Sessions/SessionVoiceControl.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"
#include "Sessions/Watching/AgentWaitNotifier.h"
#include "Sessions/Watching/LiveStatusProbe.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using AgentWaitNotificationPolicy::Snapshot;
using SessionWatchService::Event;
using SessionWatchService::Kind;

namespace {

constexpr auto hotTime = 90s;
constexpr qint64 secondsBetweenAnnouncements = 90;

struct Findings
{
    QList<Event> events;
    QList<Snapshot> snapshots;
};

struct Activity
{
    QStringList visibleHotIDs;
    QString signature;
};

QDateTime now()
{
    return Platform::current().clock->now();
}

SessionWatchService::Watches enabledWatches()
{
    using namespace BrillhavenSettings;
    if (!sessionWatchesEnabled())
        return {};
    return {.agentWaits = sessionWatchAgentWaits(), .ci = sessionWatchCI(), .stuckRunning = sessionWatchStuckRunning()};
}

// Runs on the background thread. The caller passes the time, so events and snapshots are judged by
// the same moment. Each card gets a snapshot, whether it waits or not.
Findings findingsIn(const QList<AgentSession> &sessions, SessionWatchService::Watches watches, const QDateTime &now)
{
    Findings findings{.events = SessionWatchService::scan(sessions, watches, now)};
    for (const AgentSession &card : sessions) {
        findings.snapshots << Snapshot{card.id, card.sourceLabel(),
                                       SessionVoiceControl::friendlyProject(card.projectName),
                                       SessionWatchService::isWaitingForUser(card, now)};
    }
    return findings;
}

// The IDs cover only sessions that the user hasn't hidden, while the signature counts hot ones
// among all. With two hot sessions and a busy card a1 whose status is Editing, it is
// "hot=2#a1:Editing".
Activity activityOf(const QList<AgentSession> &sessions, const QDateTime &now)
{
    const auto hotIDs = [&](const QList<AgentSession> &cards) {
        return AgentActivityProbe::activeAgentIDs(cards, now, hotTime, SessionDiscovery::shared().caches());
    };
    QStringList busy;
    for (const AgentSession &card : sessions) {
        if (card.isBusy() && !card.isSubagent())
            busy << card.id + u':' + card.statusText();
    }
    // Without sorting, a mere change of order in the list would look like new activity.
    busy.sort();
    const SessionIslandPrefs::Snapshot prefs = SessionIslandPrefs::shared().snapshot();
    return {hotIDs(SessionIslandPrefsPolicy::visibleSessions(sessions, prefs.hiddenIds, prefs.hiddenProjects)),
            u"hot=%1#"_s.arg(hotIDs(sessions).size()) + busy.join(u'|')};
}

} // namespace

SessionWatcher::SessionWatcher(AppState &app, QObject *parent) : QObject(parent), m_app(app)
{
    m_thread.setMaxThreadCount(1);
}

// The work runs on m_thread, so callers give it copies of the cards and leave m_app and the
// members to done. Stopping doesn't interrupt the work, it only keeps done from being called.
template<typename Work, typename Done>
void SessionWatcher::inTurn(Work work, Done done)
{
    const auto unlessStopped = [this, done](const auto &result) {
        if (!m_isStopped)
            done(result);
    };
    Background::run(this, std::move(work), unlessStopped, &m_thread);
}

void SessionWatcher::watch(const QList<AgentSession> &sessions)
{
    // Settings and time are read now rather than in the job, which may have to wait for its turn.
    inTurn([sessions, watches = enabledWatches(), now = now()] { return findingsIn(sessions, watches, now); },
           [this](const Findings &findings) {
               handleSessionWatchEvents(m_seenEvents.keepNew(findings.events));
               postAgentWaitNotifications(findings.snapshots);
           });
    bumpAgentActivityRevision(sessions);
}

void SessionWatcher::refreshLiveAgentStatuses()
{
    // Tests and sets the flag in one step. Calls during a probe are dropped, not queued, and the
    // flag is cleared when the result arrives.
    if (std::exchange(m_isProbing, true))
        return;
    const auto waits = enabledWatches().agentWaits ? LiveStatusProbe::Waits::LookFor : LiveStatusProbe::Waits::Ignore;
    const QList<AgentSession> cards = m_app.sessions()->agentSessions();
    inTurn([cards, waits, now = now()] { return LiveStatusProbe::take(cards, waits, now); },
           [this](const LiveStatusProbe &probe) {
               m_isProbing = false;
               applyLiveStatusUpdates(probe);
               // The scan is brought forward if the probe itself reports a change, or if its set
               // differs from that of the last scan, say {a, b} against {a}. A probe without a set
               // gives nothing to compare.
               if (probe.changesWhoWaits || (probe.waitingIDs && probe.waitingIDs != m_waitingIDs))
                   m_app.sessions()->refreshSessions();
           });
}

void SessionWatcher::applyLiveStatusUpdates(const LiveStatusProbe &probe)
{
    SessionsState &sessions = *m_app.sessions();
    // A list that was published meanwhile is newer than what the probe saw.
    if (sessions.agentSessions() == probe.before && probe.after != probe.before)
        sessions.setAgentSessions(probe.after);
    // The list is read again, because it may be the probe's, the old one or one published
    // meanwhile.
    bumpAgentActivityRevision(sessions.agentSessions());
}

void SessionWatcher::bumpAgentActivityRevision(const QList<AgentSession> &cards)
{
    inTurn([cards, now = now()] { return activityOf(cards, now); },
           [this](const Activity &activity) {
               SessionsState &sessions = *m_app.sessions();
               if (activity.visibleHotIDs != sessions.activeThinkingAgentIDs())
                   sessions.setActiveThinkingAgentIDs(activity.visibleHotIDs);
               const auto word = [](bool flag) { return flag ? "true"_L1 : "false"_L1; };
               // All four values go into one arg() call, which substitutes in a single pass, so a
               // "%1" inside a status text stays as it is.
               const QString signature =
                   u"%1|%2|%3|%4"_s.arg(Cases::rawValue(m_app.talk()->status()), word(m_app.chat()->isChatBusy()),
                                        word(m_app.talk()->isListening()), activity.signature);
               // The stored signature starts empty and a built one has separators, so the first
               // result raises the revision. After that only a different signature does.
               if (std::exchange(m_lastAgentActivitySignature, signature) != signature)
                   sessions.setAgentActivityRevision(sessions.agentActivityRevision() + 1);
           });
}

void SessionWatcher::handleSessionWatchEvents(const QList<Event> &events)
{
    TalkState &talk = *m_app.talk();
    for (const Event &event : events) {
        talk.pushActivity(ActivityKind::Lifecycle, Cases::label(event.kind),
                          u"%1 · %2 · %3"_s.arg(event.sourceLabel, event.projectName, event.summary));
        log(u"[SessionWatch] %1 %2 %3"_s.arg(Cases::rawValue(event.kind), event.sourceLabel, event.projectName));
        // Other kinds only leave a line in the activity list and the log. If several events get
        // here, the status message of the last one remains.
        if (event.kind == Kind::AgentWait || event.kind == Kind::CIFailed) {
            talk.setStatusMessage(SessionWatchService::spokenLine(event));
            m_app.island()->expandIslandIfAllowedPublic();
        }
    }
    // Speaks for the whole batch with one event, so that announcements don't follow one another.
    if (const auto event = SessionWatchService::mostUrgent(events))
        announce(*event);
}

void SessionWatcher::announce(const Event &event)
{
    using namespace BrillhavenSettings;
    TalkState &talk = *m_app.talk();
    // After an announcement at 12:00:00 the next can come only once 12:01:30 has passed. An event
    // refused here isn't kept for later. The distant past as the initial time lets the first one
    // through.
    if (!sessionWatchVoice() || !spokenRepliesEnabled() || silentWorkMode() || talk.talkTurnBusy()
        || now() <= m_lastSessionAttentionVoiceAt.addSecs(secondsBetweenAnnouncements))
        return;
    m_lastSessionAttentionVoiceAt = now();
    talk.speakAnnouncement(SessionWatchService::spokenLine(event));
}

void SessionWatcher::postAgentWaitNotifications(const QList<Snapshot> &snapshots)
{
    // Needs both the watch and its notification setting. The policy is evaluated even when this is
    // false and gets it as an argument.
    const bool isEnabled = enabledWatches().agentWaits && BrillhavenSettings::sessionWatchWaitNotifications();
    AgentWaitNotifier::post(AgentWaitNotificationPolicy::evaluate(snapshots, isEnabled, m_agentWaitNotificationState,
                                                                  agentWaitSessionsAlreadyOnScreen(), now()),
                            *Platform::current().notifications);
}

QSet<QString> SessionWatcher::agentWaitSessionsAlreadyOnScreen() const
{
    const IslandState &island = *m_app.island();
    QSet<QString> ids;
    // An open Sessions pane isn't enough: unless the program is active too, the set stays empty.
    if (island.isExpanded() && island.islandPane() == IslandPane::Sessions
        && Platform::current().applications->isActive()) {
        for (const AgentSession &card : m_app.sessions()->visibleAgentSessions())
            ids << card.id;
    }
    return ids;
}
