/*
 * Builds section headers with a count, and orders sections by their newest card.
 */
#include "Sessions/Grouping/SessionGroup.h"

#include "Sessions/SessionOrder.h"

using namespace Qt::StringLiterals;

SessionGroup SessionGroups::counted(const QString &label, const QList<AgentSession> &cards)
{
    return {u"%1 (%2)"_s.arg(label, QString::number(cards.size())), cards};
}

QList<SessionGroup> SessionGroups::sortGroups(QList<SessionGroup> groups)
{
    return SessionOrder::sortedBy(std::move(groups), [](const SessionGroup &group) {
        // An empty group gets the largest staleness and so comes last. Headers are compared by
        // code point, not by UTF-16 unit.
        const qint64 staleness = group.sessions.isEmpty()
            ? std::numeric_limits<qint64>::max()
            : SessionOrder::staleness(SessionOrder::newest(group.sessions));
        return std::pair(staleness, group.header.toStdU32String());
    });
}
