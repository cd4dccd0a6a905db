#pragma once

#include "Agent/Approval/PendingInvocation.h"
#include "Agent/Approval/ToolApprovalPolicy.h"
#include "Channels/ChatTurnOrigin.h"

#include <QJsonObject>
#include <QObject>

#include <chrono>
#include <mutex>
#include <optional>

/// Every tool call passes here before it runs. Safe from any thread.
class ToolApprovalGate : public QObject
{
    Q_OBJECT

public:
    struct Call
    {
        QString tool;
        QJsonObject args;
        ChatTurnOrigin origin = ChatTurnOrigin::Unknown;
        std::optional<QString> userText = {}; ///< the request that led to it, in the user's own words
        QString workspace = {}; ///< the one that the workspace tools will get
        bool isAfterCard = false; ///< a step in a window, and one before it waits for the user's yes
        bool isAfterFailure = false; ///< or could not be done: a form isn't complete, and must not be sent off
        bool isAfterFailedPress = false; ///< as of "Rows Above": the cells aren't where the brain takes them to be
        CallTarget target = {};
        ToolApprovalPolicy::Read read = ToolApprovalPolicy::Read::Nothing; ///< by the same turn, so far
        bool hasWritten = false; ///< a file, in the same turn
        std::optional<PendingInvocation> approved = {}; ///< what the user has just said yes to
        QList<PendingInvocation> waiting = {}; ///< on cards: done at once, an equal call would be done twice
        QList<PendingInvocation> filledIn = {}; ///< with his yes: another field of that form needs none of its own
    };

    struct Decision
    {
        enum Kind { Deny, NeedsApproval, Allow };
        Kind kind = Deny;
        QString reason = {};

        bool operator==(const Decision &) const = default;
    };

    static ToolApprovalGate &shared();

    /// Equal arguments give equal texts.
    static QString argsJSON(const QJsonObject &args);
    /// What the brain gets in place of a result.
    static QString blockedMessage(const QString &tool, const Decision &decision);
    /// As the user would be asked about it now. Looks at the disk.
    static PendingInvocation invocationOf(const Call &call, const QString &reason);

    /// Looks at the disk: not for the main thread. Also remembers which files brains write.
    Decision evaluate(const Call &call);

    /// For at least five minutes.
    void grantSession(int minutes);
    /// Also withdraws the questions that wait for a yes.
    void revokeSession();
    Q_SIGNAL void revoked();
    bool hasActiveGrant();

private:
    QSet<QString> written();

    std::mutex m_lock;
    std::optional<std::chrono::milliseconds> m_grantEndsAt; ///< by the steady clock
    QSet<QString> m_written; ///< since the program began
};
