#pragma once

#include "Sessions/Watching/AgentWaitNotificationPolicy.h"
#include "Sessions/Watching/SessionWatchService.h"
#include "Sessions/Watching/Sighting.h"

#include <QThreadPool>

#include <atomic>
#include <functional>

class AppState;
struct LiveStatusProbe;

/// Follows what the agents do between two scans, and tells the user what is worth it.
class SessionWatcher : public QObject
{
public:
    SessionWatcher(AppState &app, QObject *parent);

    /// To be called for each list that is published.
    void watch(const QList<AgentSession> &sessions);
    /// What the last scan saw. When that no longer holds, the list is refreshed ahead of its time.
    void setSighting(const Sighting &sighting) { m_sighting = sighting; }
    void refreshLiveAgentStatuses();
    /// To be called when the status line tells that the session waits: it does so for as long as that lasts.
    void noteToldWait(const QString &sessionId);
    /// Nothing is reported from now on.
    void stop() { m_isStopped = true; }

private:
    void onMainThread(std::function<void()> work);
    void applyLiveStatusUpdates(const LiveStatusProbe &probe, const QStringList &atWork);
    void showAgentsAtWork(const QStringList &ids);
    /// If the session waits once more, the user is told again, though the agent may ask in the same words.
    void endWait(const QString &sessionId);
    /// The status line goes on to another agent that waits, or to nothing.
    void withdrawEndedWait(const QList<SessionWatchService::Event> &events);
    void handleSessionWatchEvents(const QList<SessionWatchService::Event> &events);
    void announce(const SessionWatchService::Event &event);
    void postAgentWaitNotifications(const QList<AgentWaitNotificationPolicy::Snapshot> &snapshots);
    QSet<QString> agentWaitSessionsAlreadyOnScreen() const;

    AppState &m_app;
    bool m_isStopped = false;
    std::atomic<bool> m_isProbing = false;
    std::atomic<int> m_beatsToSkip = 0;
    Sighting m_sighting;
    struct
    {
        QString sessionId;
        int news = -1;
    } m_toldWait; ///< in the status line
    QSet<QString> m_attendedWaits; ///< the sessions whose wait the user sees
    SessionWatchService::SeenEvents m_seenEvents;
    AgentWaitNotificationPolicy::State m_agentWaitNotificationState;
    QList<AgentWaitNotificationPolicy::Post> m_postedWaits; ///< that may still be shown
    QDateTime m_lastSessionAttentionVoiceAt = AgentSession::distantPast();
    /// A single thread, so that results arrive in the order of their lists; the last member, so that it ends first.
    QThreadPool m_thread{this};
};
