#pragma once

#include "Channels/ChatTurnOrigin.h"

#include <QDateTime>

#include <optional>

/// A tool call that the gate holds back.
struct PendingInvocation
{
    QString id;
    QString tool; ///< in lower case
    QString reason;
    QString argsJSON;
    std::optional<QString> userText;
    ChatTurnOrigin origin = ChatTurnOrigin::Unknown;
    QDateTime at;
    bool approved = false;

    /// What the user is shown of the arguments.
    QString argsSummary() const;
    /// A terminal command is approved by a tap, never by words.
    bool requiresOnScreenCard() const;

    bool operator==(const PendingInvocation &) const = default;
};
