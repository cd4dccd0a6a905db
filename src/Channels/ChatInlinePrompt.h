#pragma once

#include "Platform/Field.h"

#include <QDateTime>

/// A button of an inline prompt.
struct ChatInlineAction
{
    Q_GADGET

public:
    enum class Kind {
        TravelPassengers, ///< payload: their number
        TravelTime, ///< the time window
        TravelTrip, ///< whether it is a round trip
        TravelOrigin, ///< the place
        TravelDestination, ///< the place
        Dismiss,
        TravelSearchNow,
    };
    Q_ENUM(Kind)

    FIELD(QString, id)
    FIELD(QString, title)
    FIELD(Kind, kind, Kind::Dismiss)
    FIELD(QVariant, payload)
    FIELD(bool, primary)

    bool operator==(const ChatInlineAction &) const = default;
};

/// A card of buttons under the chat, when a turn needs one more decision.
struct ChatInlinePrompt
{
    Q_GADGET

public:
    FIELD(QString, id)
    FIELD(QString, title)
    FIELD(QString, detail)
    FIELD(QList<ChatInlineAction>, actions)
    FIELD(QDateTime, createdAt)
    FIELD(bool, showsDepartPicker)
    FIELD(bool, showsReturnPicker)

    bool operator==(const ChatInlinePrompt &) const = default;
};
