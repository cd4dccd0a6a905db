#pragma once

#include "Platform/Field.h"

#include <QDateTime>

/// An e-mail that is pasted into a coding agent once the user approves.
struct EmailHandoffRequest
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, messageId)
    FIELD(QString, ruleName)
    FIELD(QString, instructions) ///< those of the rule
    FIELD(QString, senderAddress)
    FIELD(QString, displaySender)
    FIELD(QString, subject)
    FIELD(QString, body)
    FIELD(QString, pasteText)
    FIELD(QDateTime, createdAt)
    FIELD(QDateTime, expiresAt)

    bool operator==(const EmailHandoffRequest &) const = default;
};
