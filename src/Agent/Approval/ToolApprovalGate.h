#pragma once

#include "Agent/Approval/ToolApprovalState.h"

#include <QJsonObject>
#include <QObject>
#include <QVariantMap>

#include <mutex>

/// Every tool call passes here before it runs. Safe from any thread.
class ToolApprovalGate : public QObject
{
    Q_OBJECT

public:
    enum class ApprovalSource { LocalTyping, LocalVoice, OnDeviceCard, Remote };
    using PendingInvocation = ::PendingInvocation;

    struct Call
    {
        QString tool;
        QJsonObject args;
        ChatTurnOrigin origin = ChatTurnOrigin::Unknown;
        std::optional<QString> userText = {}; ///< the request that led to it
        QString workspace = {}; ///< the very one that the workspace tools will get
    };

    struct Decision
    {
        enum Kind { Deny, NeedsApproval, Allow };
        Kind kind = Deny;
        QString reason = {};
        QString tool = {}; ///< of a call that needs approval, in lower case

        bool operator==(const Decision &) const = default;
    };

    static ToolApprovalGate &shared();

    /// Whatever is not of this machine counts as remote.
    static ApprovalSource sourceOf(ChatTurnOrigin origin);
    /// Equal arguments give equal texts.
    static QString argsJSON(const QJsonObject &args);
    /// What the brain gets in place of a result.
    static QString blockedMessage(const QString &tool, const QString &reason);

    /// Looks at the disk for a write or a shell command: not for the main thread.
    Decision evaluate(const Call &call);
    /// Whether the call needs a yes, given or not. Changes nothing.
    bool asksBefore(const Call &call) { return judge(call).kind == Decision::NeedsApproval; }
    /// Allows the call if the user has just approved exactly it, which uses that up; otherwise `needsApproval`.
    Decision requireOneShot(const Call &call, const QString &reason);
    /// Makes it the one call that waits, and tells the island. One that no card can show is denied.
    Decision needsApproval(const Call &call, const QString &reason);
    /// With the texts "callID", "tool", "reason", "argsJSON", "argsSummary" (the card's detail) and "userText".
    Q_SIGNAL void toolApprovalNeeded(const QVariantMap &call);

    std::optional<PendingInvocation> peekPending(std::chrono::seconds maxAge = ToolApprovalState::pendingLifetime);
    std::optional<QString> pendingSummary();
    /// The line that confirms it; none if no such call waits, or if this source may not approve it.
    std::optional<QString> approvePendingCall(ApprovalSource source, const QString &callID);
    bool hasOneShotApproval() const;
    /// Its approval goes with it. A newer call stays.
    void clearPending(const QString &callID);

    /// The answer to an exact phrase that approves or revokes; none for any other text.
    std::optional<QString> handleUserSpeech(const QString &text, ApprovalSource source);

    void takePendingForResume();
    /// As the turn that repeats the approved call starts: the approval's time begins anew, however long that turn had to
    /// wait. False if the call has run meanwhile, or never was approved.
    bool renewResume();
    /// The turn that resumed the call is over, whether or not it repeated it.
    void endResume();
    /// Tells the brain to repeat the approved call, and nothing else.
    std::optional<QString> resumeHintForLLM() const;

    /// For at least five minutes.
    void grantSession(int minutes);
    /// Forgets the waiting call and its approval too.
    void revokeSession();
    bool hasActiveGrant();

private:
    Decision judge(const Call &call);
    bool consumeOneShot(const Call &call);

    mutable std::mutex m_lock;
    ToolApprovalState m_state;
};
