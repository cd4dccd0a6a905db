/*
 * Orders cards by `staleness`, the negated time, so the lowest key belongs to the latest card.
 * Merging first reduces the cards to one for each id, then sorts.
 */
#include "Sessions/SessionOrder.h"

#include "Sessions/CardsById.h"

QList<AgentSession> SessionOrder::newestFirst(QList<AgentSession> cards)
{
    return sortedBy(std::move(cards), staleness);
}

QList<AgentSession> SessionOrder::newestFirstThenById(QList<AgentSession> cards)
{
    return sortedBy(std::move(cards), [](const AgentSession &card) { return std::pair(staleness(card), card.id); });
}

QList<AgentSession> SessionOrder::mergeSessionLists(const QList<AgentSession> &first, const QList<AgentSession> &second)
{
    CardsById byId;
    for (const AgentSession &card : first + second)
        byId.put(card);
    return newestFirstThenById(std::move(byId).cards());
}

const AgentSession &SessionOrder::newest(const QList<AgentSession> &cards)
{
    // The reference points into `cards` and must not outlive that list.
    return *std::ranges::min_element(cards, {}, staleness);
}
