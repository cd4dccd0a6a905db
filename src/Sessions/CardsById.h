#pragma once

#include "Sessions/AgentSession.h"

#include <QHash>

/// One card for each id, in the order in which the ids came: equal input gives an equal list.
class CardsById
{
public:
    explicit CardsById(qsizetype expected = 0)
    {
        m_cards.reserve(expected);
        m_places.reserve(expected);
    }

    /// Holds until the next `put`.
    const AgentSession *find(const QString &id) const
    {
        const qsizetype place = m_places.value(id, -1);
        return place < 0 ? nullptr : &m_cards.at(place);
    }

    /// Takes the place of the card with the same id, if there is one.
    void put(const AgentSession &card)
    {
        if (const qsizetype place = m_places.value(card.id, -1); place >= 0) {
            m_cards[place] = card;
        } else {
            m_places.insert(card.id, m_cards.size());
            m_cards << card;
        }
    }

    QList<AgentSession> cards() && { return std::move(m_cards); }

private:
    QList<AgentSession> m_cards;
    QHash<QString, qsizetype> m_places;
};
