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
    QJsonObject extra = {}; ///< the service wants it back with the result

    /// Servers that parse the history refuse all of it for one call with broken arguments.
    QString repeatableArguments() const { return arguments.isEmpty() ? QStringLiteral("{}") : argumentsJSON; }
};

/// One message of a conversation with a brain. Each transport writes it in its provider's own form.
struct BrainMessage
{
    enum class Role { System, User, Assistant, Tool };

    Role role = Role::User;
    QString text;
    QList<BrainImage> images = {}; ///< of the user
    QList<BrainToolCall> calls = {}; ///< of the assistant
    QString callID = {}; ///< the call whose result this is
    QString thoughts = {}; ///< before the assistant's calls: some services refuse these without them
};
