#include "Sessions/SessionOrder.h"

QList<AgentSession> SessionOrder::newestFirst(QList<AgentSession> cards)
{
    return sortedBy(std::move(cards), staleness);
}

QList<AgentSession> SessionOrder::newestFirstThenById(QList<AgentSession> cards)
{
    return sortedBy(std::move(cards), [](const AgentSession &card) { return std::pair(staleness(card), card.id); });
}

const AgentSession &SessionOrder::newest(const QList<AgentSession> &cards)
{
    return *std::ranges::min_element(cards, {}, staleness);
}
