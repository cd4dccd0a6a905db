#pragma once

#include "Sessions/Feed/SessionCard.h"
#include "Sessions/Feed/SessionFeedRow.h"
#include "Sessions/Feed/SessionListTools.h"
#include "Sessions/Grouping/SessionGroup.h"

#include <functional>

/// What the list of sessions consists of, from top to bottom.
namespace SessionFeedPolicy {

struct Inputs
{
    QList<AgentSession> visible;
    QList<AgentSession> hidden;
    QList<SessionGroup> sections; ///< of the visible ones
    QString home;
    SessionIslandPrefs::Snapshot prefs;
    QSet<QString> live; ///< ids, like the next three
    QSet<QString> primary;
    QSet<QString> waiting;
    QSet<QString> expandedStacks;
    bool showsRun = false;
    SessionHistoryButton history;
    /// Gives all but `emphasized` and `stale`. It is asked only for the cards that are unfolded.
    std::function<SessionCard(const AgentSession &)> card;
};

QList<SessionFeedRow> rows(const Inputs &inputs);

/// The id of the first row that shows this session.
QString cardRowId(const QString &sessionId);

} // namespace SessionFeedPolicy
