#pragma once

#include "Agent/Approval/PendingInvocation.h"

/// What the gate remembers between tool calls. Approvals and the grant end by the steady clock.
struct ToolApprovalState
{
    /// So long a call waits that no card shows.
    static constexpr std::chrono::seconds pendingLifetime{600};
    static constexpr std::chrono::seconds approvalLifetime{120};

    struct Time
    {
        QDateTime now;
        std::chrono::milliseconds elapsed;
    };

    std::optional<std::chrono::milliseconds> grantEndsAt;
    QList<PendingInvocation> lastPending; ///< the oldest first; approved ones stay until they have run
    QList<PendingInvocation> refused; ///< since the user last said something
    QList<PendingInvocation> done; ///< by his yes, since then
    QStringList run; ///< with or without one; kept while a call waits
    QString activeResume; ///< the id of the approved call that a turn takes up

    bool hasGrant(const Time &time) const { return grantEndsAt && *grantEndsAt > time.elapsed; }
    static bool isFresh(const PendingInvocation &call, const Time &time, std::chrono::seconds maxAge = pendingLifetime);
    static bool mayRun(const PendingInvocation &call, const Time &time)
    {
        return call.approved && call.approvedUntil > time.elapsed;
    }

    PendingInvocation *find(const QString &id);
    /// The first that waits for an answer.
    const PendingInvocation *firstWaiting(const Time &time, std::chrono::seconds maxAge = pendingLifetime) const;
    void dropStale(const Time &time);
};
