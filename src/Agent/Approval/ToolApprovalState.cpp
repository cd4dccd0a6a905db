#include "Agent/Approval/ToolApprovalState.h"

bool ToolApprovalState::consumeOneShot(const QString &tool, const QString &argsJSON, const QString &place,
                                       const QDateTime &now)
{
    const bool isValid = hasOneShot(now);
    const bool isConsumed =
        isValid && oneShot->tool == tool && oneShot->argsJSON == argsJSON && oneShot->place == place;
    if (isConsumed || !isValid)
        oneShot.reset();
    return isConsumed;
}

void ToolApprovalState::forget(const QString &tool, const QString &argsJSON)
{
    const auto drop = [&](auto &record) {
        if (record && record->tool == tool && record->argsJSON == argsJSON)
            record.reset();
    };
    drop(lastPending);
    drop(activeResume);
    drop(oneShot);
}

std::optional<PendingInvocation> ToolApprovalState::freshPending(const QDateTime &now,
                                                                 std::chrono::seconds maxAge) const
{
    return lastPending && now - lastPending->at <= maxAge ? lastPending : std::nullopt;
}

std::optional<ToolApprovalState::ResumeCandidate> ToolApprovalState::resumeCandidate(const QDateTime &now) const
{
    const auto candidate = activeResume ? activeResume : freshPending(now);
    // An approval that was left unused says nothing about a newer call.
    const bool isApproved = candidate && candidate->approved && hasOneShot(now);
    if (!candidate || (!hasGrant(now) && !isApproved))
        return std::nullopt;
    return ResumeCandidate{*candidate, hasGrant(now), isApproved};
}
