#pragma once

#include "Channels/ChatTurnOrigin.h"

#include <QDateTime>

#include <chrono>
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
    /// The file, folder or window that it would have acted on, or who would have got the order: a yes holds for no other.
    QString place = {};
    QString identity = {}; ///< the place's, whatever it is called by now
    QString asked = {}; ///< its question then: a yes to "Write this file?" replaces none that has come since
    bool hasCard = false; ///< which says when its time is over
    bool approved = false;
    std::chrono::milliseconds approvedUntil{}; ///< by the steady clock

    /// What will happen after a yes: "Write this file?" Looks at the disk.
    QString question() const;

    /// Enough of the arguments to recognise the call.
    QString argsSummary() const;
    /// All that the user says yes to. Only a file's content is ever cut, and then the card says so.
    QString cardDetail() const;
    bool fitsOnCard() const;
    /// A terminal command is approved by a tap, never by words.
    bool requiresOnScreenCard() const;

    bool operator==(const PendingInvocation &) const = default;
};
