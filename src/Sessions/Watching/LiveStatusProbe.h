#pragma once

#include "Sessions/AgentSession.h"

#include <QSet>

/// What the agents' files tell about the cards between two refreshes.
struct LiveStatusProbe
{
    enum class Waits { Ignore, LookFor };

    QList<AgentSession> before;
    QList<AgentSession> after; ///< with status and time of the last activity brought up to date
    std::optional<QSet<QString>> waitingIDs; ///< also of sessions that have no card yet
    bool changesWhoWaits = false; ///< a new time beside an old question looks like a wait
    bool isQuiet = false; ///< it is known that no agent runs

    bool tellsOfOtherWaits(const QSet<QString> &knownIDs) const
    {
        return changesWhoWaits || (waitingIDs && *waitingIDs != knownIDs);
    }

    /// Reads disk and processes: not for the main thread.
    static LiveStatusProbe take(const QList<AgentSession> &cards, Waits waits, const QDateTime &now);
};
