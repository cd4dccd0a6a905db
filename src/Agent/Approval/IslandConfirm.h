#pragma once

#include "Platform/Field.h"

#include <QDateTime>

/// A question that waits for the user's yes or no.
struct IslandConfirm
{
    Q_GADGET

public:
    enum class Kind { ToolCall, Mail };
    Q_ENUM(Kind)

    FIELD(QString, id) ///< that of the call
    FIELD(Kind, kind)
    FIELD(QString, question) ///< what a yes does: "Run this command?"
    FIELD(QString, tool)
    FIELD(QString, reason)
    FIELD(QString, detail)
    FIELD(QDateTime, createdAt)
    FIELD(QDateTime, expiresAt) ///< none before the user has seen it
    FIELD(int, waitingBehind)
    FIELD(bool, takesYes) ///< it has been there for long enough to be read
    FIELD(bool, isByStrictPosture) ///< the automatic one would not have asked
    FIELD(bool, needsTap) ///< a yes in words is none
    FIELD(bool, isPassedOver) ///< the user has gone on to something else, so a yes in words may not be about this card

    /// Mail comes unasked, so words are never about its card.
    bool takesWords() const { return kind == Kind::ToolCall && !needsTap && !isPassedOver; }

    bool operator==(const IslandConfirm &) const = default;
};
