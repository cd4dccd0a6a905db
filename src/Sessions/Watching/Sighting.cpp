/*
 * Reduces the cards to the few facts whose change makes a list outdated. One `now` serves the
 * whole loop, so the waits of one glance are judged at the same moment.
 */
#include "Sessions/Watching/Sighting.h"

#include "Sessions/Watching/SessionWatchService.h"

Sighting Sighting::of(const QList<AgentSession> &cards, const QDateTime &now)
{
    Sighting sighting;
    for (const AgentSession &card : cards) {
        const bool waits = SessionWatchService::isWaitingForUser(card, now);
        sighting.states.insert(card.id, {card.isBusy(), waits, card.isBusy() ? QDateTime() : card.lastActivity});
    }
    return sighting;
}

QSet<QString> Sighting::waitingIDs() const
{
    QSet<QString> ids;
    for (const auto &[id, state] : states.asKeyValueRange()) {
        if (state.waits)
            ids << id;
    }
    return ids;
}
