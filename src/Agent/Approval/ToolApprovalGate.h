#pragma once

#include "Agent/Approval/ToolApprovalPolicy.h"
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
        QString addressee = {}; ///< of an order, or the window of a click: a yes is for whom the card names
        QString addresseeIdentity = {}; ///< if others may have that name, or it may change by itself
        bool isInspection = false; ///< a shell command that was just found to be one, for which git is asked much
        ToolApprovalPolicy::Read read = ToolApprovalPolicy::Read::Nothing; ///< by the same turn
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
    static QString blockedMessage(const QString &tool, const Decision &decision);

    /// Looks at the disk for a write or a shell command: not for the main thread.
    Decision evaluate(const Call &call);
    /// Whether the call needs a yes, given or not. Changes nothing.
    bool asksBefore(const Call &call) { return judge(call).kind == Decision::NeedsApproval; }
    /// Allows the call if the user has just approved exactly it, which uses that up; otherwise `needsApproval`.
    Decision requireOneShot(const Call &call, const QString &reason);
    /// Where the user was asked about this call before, whatever he has said to it: as `Call::addresseeIdentity`.
    QStringList placesAskedAbout(const Call &call) const;
    /// Has it wait for an answer, and tells the island. The same call asked again is the one that waits already. One that
    /// no card can show is denied.
    Decision needsApproval(const Call &call, const QString &reason);
    /// With the texts "callID", "tool", "reason", "argsJSON", "argsSummary" (the card's detail) and "userText".
    Q_SIGNAL void toolApprovalNeeded(const QVariantMap &call);
    /// It has run, since it may do so without an answer by now.
    Q_SIGNAL void approvalNotNeeded(const QString &callID);

    /// The first call that waits for an answer.
    std::optional<PendingInvocation> peekPending(std::chrono::seconds maxAge = ToolApprovalState::pendingLifetime);
    QList<PendingInvocation> waitingCalls() const;
    /// One that waits or is approved.
    std::optional<PendingInvocation> heldCall(const QString &callID) const;
    std::optional<QString> pendingSummary();
    /// A card asks about it, and calls `clearPending` when its time is over.
    void noteCard(const QString &callID);
    /// The line that confirms it; none if no such call waits, or if this source may not approve it.
    std::optional<QString> approvePendingCall(ApprovalSource source, const QString &callID);
    bool hasOneShotApproval() const;
    /// Its approval goes with it. Other calls stay.
    void clearPending(const QString &callID);
    /// The same, for a no of the user's: the call isn't asked about again before he has said something new.
    void refuse(const QString &callID);
    /// It has changed something, whether or not the user was asked. `call` is with the request that it was for.
    void noteRun(const QString &call);
    QStringList callsRun() const;
    /// The user has said something new, and may want the same again.
    void forgetAnswers();

    /// The answer to an exact phrase that approves or revokes; none for any other text. It approves `shownCall`, or else
    /// the first that waits.
    std::optional<QString> handleUserSpeech(const QString &text, ApprovalSource source,
                                            const std::optional<QString> &shownCall = {});

    /// As the turn that runs the approved call starts: the approval's time begins anew, however long that turn had to
    /// wait. False if the call has run meanwhile, or never was approved.
    bool beginResume(const QString &callID);
    /// That turn is over, and with it the approval, whether or not the call has run.
    /// Gives what the user had approved in vain.
    std::optional<PendingInvocation> endResume();
    std::optional<PendingInvocation> callToResume() const;

    /// For at least five minutes.
    void grantSession(int minutes);
    /// Forgets the waiting calls and their approvals too.
    void revokeSession();
    Q_SIGNAL void revoked();
    bool hasActiveGrant();

private:
    static ToolApprovalState::Time time();
    Decision judge(const Call &call);
    bool consumeOneShot(const Call &call);
    /// This call runs now, so nothing is left to ask about it or to resume.
    void forget(const Call &call);

    mutable std::mutex m_lock;
    ToolApprovalState m_state;
};
