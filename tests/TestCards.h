#pragma once

#include "Sessions/AgentSession.h"

#include "Support.h"

#include <chrono>

/// Session cards for tests of rules.
namespace TestCards {

inline const QString home = QStringLiteral("/home/ann");
inline const QDateTime now(QDate(2025, 1, 2), QTime(3, 4, 5, 500), Qt::UTC);

inline QDateTime ago(std::chrono::seconds age)
{
    return now.addSecs(-age.count());
}

/// "a b c", in the cards' order.
inline QString ids(const QList<AgentSession> &cards)
{
    QStringList list;
    for (const AgentSession &card : cards)
        list << card.id;
    return list.join(u' ');
}

} // namespace TestCards
