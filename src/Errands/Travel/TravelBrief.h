#pragma once

#include "Platform/Cases.h"

#include <QDate>

enum class TravelTimeWindow { Early, Morning, Afternoon, Evening, Any };
CASES(TravelTimeWindow, {Early, u"early", u"Early"}, {Morning, u"morning", u"Morning"},
      {Afternoon, u"afternoon", u"Afternoon"}, {Evening, u"evening", u"Evening"}, {Any, u"any", u"Any time"})

/// Both texts are empty while the place is not known.
struct TravelPlace
{
    QString code; ///< of the airport, if it is a known one
    QString name;

    bool isResolved() const { return !code.isEmpty() || name.size() > 2; }
    QString codeOrName() const { return code.isEmpty() ? name : code; }
    /// "Boston (BOS)"
    QString display() const { return code.isEmpty() ? name : QStringLiteral("%1 (%2)").arg(name, code); }

    bool operator==(const TravelPlace &) const = default;
};

/// The flight that the user is after, as far as it has been told.
struct TravelBrief
{
    enum class Trip { Unknown, OneWay, RoundTrip };

    TravelPlace origin;
    TravelPlace destination;
    QDate depart; ///< invalid until it is known
    QDate returnDate;
    Trip trip = Trip::Unknown;
    std::optional<int> passengers;
    std::optional<bool> nonstop;
    QString cabin;
    std::optional<TravelTimeWindow> timeWindow;

    bool isRoundTrip() const { return trip == Trip::RoundTrip; }
    /// A trip one way has no return date.
    void setTrip(Trip chosen)
    {
        trip = chosen;
        if (trip == Trip::OneWay)
            returnDate = {};
    }
    void setReturnDate(QDate date)
    {
        returnDate = date;
        trip = Trip::RoundTrip;
    }

    bool operator==(const TravelBrief &) const = default;
};
