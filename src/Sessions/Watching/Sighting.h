#pragma once

#include "Sessions/AgentSession.h"

#include <QHash>
#include <QSet>

/// What a glance at the agents tells. When a later glance tells something else, the list of cards is out of date.
struct Sighting
{
    struct State
    {
        bool isBusy = false;
        bool waits = false;
        QDateTime restsSince; ///< none while the agent is busy, or each of its lines would be news

        bool operator==(const State &) const = default;
    };

    QHash<QString, State> states; ///< by the session's id

    static Sighting of(const QList<AgentSession> &cards, const QDateTime &now);
    QSet<QString> waitingIDs() const;

    bool operator==(const Sighting &) const = default;
};
