#pragma once

#include "Platform/Field.h"

#include <QDateTime>

/// A tool call that waits for the user's yes or no.
struct IslandConfirm
{
    Q_GADGET
    FIELD(QString, id) ///< that of the call
    FIELD(QString, tool)
    FIELD(QString, reason)
    FIELD(QString, detail)
    FIELD(QDateTime, createdAt)
    FIELD(QDateTime, expiresAt)

    bool operator==(const IslandConfirm &) const = default;
};
