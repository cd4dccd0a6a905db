#pragma once

#include "Sessions/Watching/Sighting.h"

/// What the agents' files tell about the cards between two refreshes.
struct LiveStatusProbe
{
    QList<AgentSession> before;
    QList<AgentSession> after; ///< with status and time of the last activity brought up to date
    Sighting sighting; ///< also of sessions that have no card yet
    bool changesWhoWaits = false; ///< maybe wrongly: an old question with a new time looks like a wait
    bool isQuiet = false; ///< it is known that no agent runs

    bool hasNewsSince(const Sighting &known) const { return changesWhoWaits || sighting != known; }

    /// Reads disk and processes: not for the main thread.
    static LiveStatusProbe take(const QList<AgentSession> &cards, const QDateTime &now);
};
