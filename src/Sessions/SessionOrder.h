#pragma once

#include "Sessions/AgentSession.h"

#include <algorithm>
#include <vector>

namespace SessionOrder {

/// The lowest key first; equal ones keep their order. Each key is worked out once, and each item moved once.
template<typename T, typename KeyOf>
QList<T> sortedBy(QList<T> items, KeyOf keyOf)
{
    std::vector<std::pair<std::invoke_result_t<KeyOf, const T &>, qsizetype>> places;
    places.reserve(items.size());
    for (qsizetype place = 0; place < items.size(); ++place)
        places.emplace_back(keyOf(items.at(place)), place);
    if (std::ranges::is_sorted(places))
        return items;
    std::ranges::sort(places);

    QList<T> sorted;
    sorted.reserve(items.size());
    for (const auto &[key, place] : places)
        sorted << std::move(items[place]);
    return sorted;
}

/// A key that is lower for a card that was active later.
inline qint64 staleness(const AgentSession &card)
{
    return -card.lastActivity.toMSecsSinceEpoch();
}

/// Cards of one time keep their order.
QList<AgentSession> newestFirst(QList<AgentSession> cards);
/// The newest first; cards of one time stand by id, in whatever order they came.
QList<AgentSession> newestFirstThenById(QList<AgentSession> cards);

/// One card for each id, the later in place of the earlier; the newest first, then by id.
QList<AgentSession> mergeSessionLists(const QList<AgentSession> &first, const QList<AgentSession> &second);

/// The first of those with the latest time. There must be a card.
const AgentSession &newest(const QList<AgentSession> &cards);

} // namespace SessionOrder
