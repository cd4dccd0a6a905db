/*
 * Builds the addresses at which a trip's fares can be looked up. With both airport codes and a
 * valid day, two sites get the trip as a path and one as words; otherwise a single web search
 * takes whatever is known. The site origins come from the settings.
 */
#include "Errands/Travel/TravelSearchSource.h"

#include "Settings/TravelSettings.h"

using namespace Qt::StringLiterals;

/// "flights from SEA to LAX on 2027-03-01 return 2027-03-05 2 adults nonstop"
static QString searchWords(const TravelBrief &brief, const QString &opening, const QString &beforeReturn)
{
    // A place without a code goes in by its name, so the web search also works for a city that is
    // not in the airport table.
    QStringList words{opening, u"from"_s, brief.origin.codeOrName(), u"to"_s, brief.destination.codeOrName()};
    if (brief.depart.isValid())
        words << u"on"_s << brief.depart.toString(Qt::ISODate);
    if (brief.isRoundTrip() && brief.returnDate.isValid())
        words << beforeReturn << brief.returnDate.toString(Qt::ISODate);
    // An empty optional compares as less than 1, so an unknown count is left out like a single
    // traveller, and the value is read only if there is one.
    if (brief.passengers > 1)
        words << u"%1 adults"_s.arg(*brief.passengers);
    if (brief.nonstop == true)
        words << u"nonstop"_s;
    // A missing place leaves two spaces, which are joined here. The words are encoded as one
    // value, so that an "&" in a place name does not end the query; the result is plain ASCII.
    return QString::fromLatin1(QUrl::toPercentEncoding(words.join(u' ').simplified()));
}

static QString tripPath(const TravelBrief &brief)
{
    // Needs both codes and a valid day, which searchSources checks first. Example:
    // "SEA-LAX/2027-03-01/2027-03-05/2adults?sort=bestflight_a&fs=stops=~0".
    QString path = u"%1-%2/%3"_s.arg(brief.origin.code, brief.destination.code, brief.depart.toString(Qt::ISODate));
    if (brief.isRoundTrip() && brief.returnDate.isValid())
        path += u'/' + brief.returnDate.toString(Qt::ISODate);
    if (brief.passengers > 1)
        path += u"/%1adults"_s.arg(*brief.passengers);
    return path + "?sort=bestflight_a"_L1 + (brief.nonstop == true ? "&fs=stops=~0"_L1 : ""_L1);
}

QList<TravelSearchSource> TravelSearchSource::searchSources(const TravelBrief &brief)
{
    using namespace BrillhavenSettings;
    if (brief.origin.code.isEmpty() || brief.destination.code.isEmpty() || !brief.depart.isValid())
        return {
            {Kind::GoogleSERP, QUrl(googleOrigin() + "/search?q="_L1 + searchWords(brief, u"flights"_s, u"return"_s))}};
    const QString opening = brief.isRoundTrip() ? u"Flights"_s : u"One way flights"_s;
    return {{Kind::Kayak, QUrl(kayakOrigin() + "/flights/"_L1 + tripPath(brief))},
            {Kind::GoogleFlights,
             QUrl(googleOrigin() + "/travel/flights?hl=en&curr=USD&q="_L1 + searchWords(brief, opening, u"through"_s))},
            {Kind::Momondo, QUrl(momondoOrigin() + "/flight-search/"_L1 + tripPath(brief))}};
}

QString TravelSearchSource::kindsOf(const QList<TravelSearchSource> &sources)
{
    QStringList kinds;
    for (const TravelSearchSource &source : sources)
        kinds << Cases::rawValue(source.kind);
    return kinds.join(u',');
}
