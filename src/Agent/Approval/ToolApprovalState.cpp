#include "Agent/Approval/ToolApprovalState.h"

bool ToolApprovalState::isFresh(const PendingInvocation &call, const Time &time, std::chrono::seconds maxAge)
{
    return call.approved || call.hasCard || time.now - call.at <= maxAge;
}

PendingInvocation *ToolApprovalState::find(const QString &id)
{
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

const PendingInvocation *ToolApprovalState::resumeCandidate(const Time &time) const
{
    const bool isGranted = hasGrant(time);
    const PendingInvocation *candidate = nullptr;
    for (const PendingInvocation &call : lastPending) {
        if (!mayRun(call, time) && (call.approved || !isGranted || !isFresh(call, time)))
            continue;
        if (call.id == activeResume)
            return &call;
        if (!candidate)
            candidate = &call;
    }
    return candidate;
}

void ToolApprovalState::dropStale(const Time &time)
{
    lastPending.removeIf([&](const PendingInvocation &call) { return !isFresh(call, time); });
}
