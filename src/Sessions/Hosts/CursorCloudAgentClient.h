#pragma once

#include "Platform/Facilities/Clock.h"
#include "Platform/Force.h"
#include "Platform/StopScope.h"
#include "Sessions/AgentSession.h"

#include <QCoroTask>

#include <functional>
#include <mutex>

/// The user's agents on Cursor's servers, as cards. Without a key nothing is asked.
class CursorCloudAgentClient
{
public:
    static CursorCloudAgentClient &shared();

    /// The cards fetched last; it has them fetched anew if they are old. Reads the key's file, but never waits for the
    /// network. Safe from any thread.
    QList<AgentSession> cachedSessions();
    /// For a new key: what the old one fetched is dropped, also if it is still on its way. Main thread only.
    void resetCache();

    std::function<void()> onKeyRefused; ///< called on the main thread, at each fetch

    /// The cards of an answer; none at all if one of its items is faulty.
    static QList<AgentSession> sessions(const QByteArray &answer, const QDateTime &now);

private:
    void refreshIfStale(Force force);
    QCoro::Task<> fetchOnce(int generation, std::stop_token stop);

    struct Cache
    {
        Clock::Duration at;
        QList<AgentSession> sessions;
    };

    std::mutex m_lock;
    std::optional<Cache> m_cache;
    bool m_inflight = false;
    int m_generation = 0; ///< grows with each reset
    StopScope m_life;
};
