#pragma once

#include "Sessions/AgentSession.h"

#include <QSet>

/// Which older sessions the island shows beside the live ones.
namespace SessionHistoryPolicy {

struct Snapshot
{
    QList<AgentSession> visible; ///< the parent cards, newest first
    QList<AgentSession> cards; ///< those, their children and the persona's cards
    QSet<QString> liveIDs;
    QSet<QString> primaryIDs; ///< ids of the three newest parents, live or not
    int shownExtraCount = 0;
    bool hasMore = false;
    bool expanded = false;
};

/// `extraCount` is how many more cards of the history the user has asked for.
Snapshot merge(const QList<AgentSession> &live, const QList<AgentSession> &lookup, int extraCount, const QDateTime &now,
               const QString &home);

/// Of the older sessions with one key, only the newest is shown unasked, and none beside a live one.
QString projectDedupeKey(const AgentSession &card, const QString &home);

} // namespace SessionHistoryPolicy
