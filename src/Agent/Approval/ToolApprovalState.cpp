/*
 * Finds, picks and prunes the calls that wait for an answer. All of it works on one list, oldest
 * first, so the first match is also the oldest.
 */
#include "Agent/Approval/ToolApprovalState.h"

bool ToolApprovalState::isFresh(const PendingInvocation &call, const Time &time, std::chrono::seconds maxAge)
{
    // Age counts only for a call with neither approval nor card: with 600 seconds, one made 601
    // seconds ago is stale.
    return call.approved || call.hasCard || time.now - call.at <= maxAge;
}

PendingInvocation *ToolApprovalState::find(const QString &id)
{
    // The pointer leads into the list itself, so it holds only until the list changes.
    const auto call = std::ranges::find(lastPending, id, &PendingInvocation::id);
    return call == lastPending.end() ? nullptr : &*call;
}

const PendingInvocation *ToolApprovalState::firstWaiting(const Time &time, std::chrono::seconds maxAge) const
{
    const auto call = std::ranges::find_if(lastPending, [&](const PendingInvocation &pending) {
        return !pending.approved && isFresh(pending, time, maxAge);
    });
    return call == lastPending.end() ? nullptr : &*call;
}

void ToolApprovalState::dropStale(const Time &time)
{
    lastPending.removeIf([&](const PendingInvocation &call) { return !isFresh(call, time); });
}
