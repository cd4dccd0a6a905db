#pragma once

#include <QDateTime>
#include <QString>

/// An e-mail that is pasted into a coding agent once the user approves.
struct EmailHandoffRequest
{
    QString id;
    QString messageId;
    QString ruleName;
    QString instructions; ///< those of the rule
    QString senderAddress;
    QString displaySender;
    QString subject;
    QString body;
    QString pasteText;
    QDateTime createdAt;
    QDateTime expiresAt;

    bool operator==(const EmailHandoffRequest &) const = default;
};
