#pragma once

#include "Errands/Travel/TravelBrief.h"

#include <QUrl>

/// A fare site's page, filled in for one trip.
struct TravelSearchSource
{
    enum class Kind { Kayak, GoogleFlights, Momondo, GoogleSERP };

    Kind kind;
    QUrl url;

    /// The three fare sites; a web search if an airport or the day is not known.
    static QList<TravelSearchSource> searchSources(const TravelBrief &brief);
    /// "kayak,googleFlights,momondo"
    static QString kindsOf(const QList<TravelSearchSource> &sources);
};
CASES(TravelSearchSource::Kind, {Kayak, u"kayak", u"Kayak"}, {GoogleFlights, u"googleFlights", u"Google Flights"},
      {Momondo, u"momondo", u"Momondo"}, {GoogleSERP, u"googleSERP", u"Google Search"})
