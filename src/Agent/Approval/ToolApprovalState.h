#pragma once

#include "Agent/Approval/PendingInvocation.h"

#include <chrono>

/// What the gate remembers between tool calls.
struct ToolApprovalState
{
    /// So long a call waits for its answer.
    static constexpr std::chrono::seconds pendingLifetime{600};

    /// Lets exactly one call through, once.
    struct OneShot
    {
        QString tool;
        QString argsJSON;
        QString place;
        QDateTime expiresAt;
    };

    struct ResumeCandidate
    {
        PendingInvocation pending;
        bool grant = false;
        bool oneShot = false;
    };

    std::optional<QDateTime> grantExpiresAt;
    std::optional<OneShot> oneShot;
    std::optional<PendingInvocation> lastPending;
    std::optional<PendingInvocation> activeResume; ///< what `lastPending` held when a turn began to resume it

    bool hasGrant(const QDateTime &now) const { return grantExpiresAt && *grantExpiresAt > now; }
    bool hasOneShot(const QDateTime &now) const { return oneShot && oneShot->expiresAt > now; }

    bool consumeOneShot(const QString &tool, const QString &argsJSON, const QString &place, const QDateTime &now);
    /// This call runs now, so there is nothing left of it to resume.
    void forget(const QString &tool, const QString &argsJSON);
    std::optional<PendingInvocation> freshPending(const QDateTime &now,
                                                  std::chrono::seconds maxAge = pendingLifetime) const;
    std::optional<ResumeCandidate> resumeCandidate(const QDateTime &now) const;
};
