#pragma once

#include "Voice/Brains/BrainImage.h"

#include <QJsonObject>

/// A tool that a brain wants to be run.
struct BrainToolCall
{
    QString id;
    QString name;
    QString argumentsJSON;
    QJsonObject arguments; ///< empty if the model wrote no object
    QJsonObject extra = {}; ///< the service's own data, which it wants back with the result

    /// The arguments as they are sent back with the history: a server may refuse all of it for one call with broken
    /// JSON.
    QString repeatableArguments() const { return arguments.isEmpty() ? QStringLiteral("{}") : argumentsJSON; }
};

/// One message of a conversation with a brain. Each transport writes it in its provider's own form.
struct BrainMessage
{
    enum class Role { System, User, Assistant, Tool };

    Role role = Role::User;
    QString text;
    QList<BrainImage> images = {}; ///< only in messages of the user
    QList<BrainToolCall> calls = {}; ///< only in messages of the assistant
    QString callID = {}; ///< the call whose result this is
    QString thoughts = {}; ///< the assistant's, before its calls: some services refuse the calls without them
};
