#pragma once

#include "Sessions/Watching/AgentWaitNotificationPolicy.h"
#include "Sessions/Watching/SessionWatchService.h"

#include <QThreadPool>

class AppState;
struct LiveStatusProbe;

/// Follows what the agents do between two scans, and tells the user what is worth it.
class SessionWatcher : public QObject
{
public:
    SessionWatcher(AppState &app, QObject *parent);

    /// For each list that is published.
    void watch(const QList<AgentSession> &sessions);
    /// Who waited at the last scan. When others do, the list is refreshed ahead of its time.
    void setWaitingIDs(const QSet<QString> &ids) { m_waitingIDs = ids; }
    void refreshLiveAgentStatuses();
    /// Nothing is reported from now on.
    void stop() { m_isStopped = true; }

private:
    template<typename Work, typename Done>
    void inTurn(Work work, Done done);

    void applyLiveStatusUpdates(const LiveStatusProbe &probe);
    void bumpAgentActivityRevision(const QList<AgentSession> &sessions);
    void handleSessionWatchEvents(const QList<SessionWatchService::Event> &events);
    void announce(const SessionWatchService::Event &event);
    void postAgentWaitNotifications(const QList<AgentWaitNotificationPolicy::Snapshot> &snapshots);
    QSet<QString> agentWaitSessionsAlreadyOnScreen() const;

    AppState &m_app;
    QThreadPool m_thread; ///< one, so that results arrive in the order of their lists
    bool m_isStopped = false;
    bool m_isProbing = false;
    QSet<QString> m_waitingIDs;
    QString m_lastAgentActivitySignature;
    SessionWatchService::SeenEvents m_seenEvents;
    AgentWaitNotificationPolicy::State m_agentWaitNotificationState;
    QDateTime m_lastSessionAttentionVoiceAt = AgentSession::distantPast();
};
