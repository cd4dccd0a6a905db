#pragma once

#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/Stores/SessionHistoryPolicy.h"
#include "Sessions/Terminals/TerminalWindowLiveness.h"
#include "Sessions/Watching/Sighting.h"

/// The island's list as one refresh found it: live cards, sessions whose window is open, and a page of history.
struct SessionListing
{
    enum class Depth {
        Usual,
        FreshHistory, ///< the history is scanned anew, and kept for the next refreshes
        Everything, ///< and all processes are read anew too
        HistoryPage, ///< the history is scanned for this one alone
    };

    QList<AgentSession> cards; ///< the newest first
    QSet<QString> liveIDs;
    QSet<QString> primaryIDs;
    int extraCount = 0;
    bool hasMore = false;
    bool isExpanded = false;
    TerminalWindowLiveness::Evidence evidence;
    Sighting sighting; ///< as it was when the refresh began

    /// Reads disk, processes and windows: not for the main thread.
    static SessionListing scan(Depth depth, int extraCount);
    static SessionListing merge(const QList<AgentSession> &live, const QList<AgentSession> &lookup, int extraCount,
                                const TerminalWindowLiveness::Evidence &evidence,
                                const SessionHostAppPolicy::House &house, const QDateTime &now);
};
