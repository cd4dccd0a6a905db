/*
 * Decides whether an utterance is about booking a flight, and folds what it says into the trip so
 * far. Recognition works by a grammar of permitted words: a flight word alone is not enough, and a
 * sentence with other content passes only if it begins as a request and names a known airport.
 * While the card is open, answersCard accepts much shorter replies. merge then reads the details
 * one by one, and a detail that is not mentioned keeps its earlier value unless the route has
 * changed or was given anew.
 */
#include "Errands/Travel/TravelRequest.h"

#include "Errands/Travel/TravelDates.h"
#include "Errands/Travel/TravelPlaces.h"
#include "Language/SpokenTime.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using Text::containsAny;

/// All that a request for a flight is made of. "The flight page is broken" says more than a search can take, and "When are
/// flights to Rome cheap?" asks for none.
static const Phrase request =
    u"({any-hour}|find|search [for]|looking [for]|look [for|up]|check|compare|book|get|give|show|see|want|need|would|like|help|make"
    "|me|us|i'd|i'm|i|we|let's|start over|new|different|actually|instead|please|ok|okay|yes|no"
    "|how much (is|are|does|do)|(what|which)(s|'s| is| are| does| do)|what|which|when('s|s| is) the (next|first|last)|(is|are) there"
    "|there|way|it|cost[s]|kayak|google"
    // which flight
    "|a|an|the|any|some|all|available|good|best|great|cheap|cheaper|cheapest|fastest|shortest|possible"
    "|flight[s]|fly|flying|go|going|travel|travelling|traveling|round-trip[s]|trip[s]|one-way|non-stop|stop[s]"
    "|layover[s]|connections|connecting|direct|deal[s]|price[s]|fare[s]|airfare[s]|airline (fare|ticket)[s]|ticket[s]|seat[s]"
    "|business|first|premium|economy|coach|class|cabin|only|with|without|max|under|below|about|usd|dollars|per"
    // where
    "|(from|to|toward|towards) {city}"
    "|for (a|an|the|my|our) {subject:3} (conference|summit|meetup|meeting|workshop|hackathon|interview|training)"
    "|for (a|an|the|my|our) (conference|summit|meetup|meeting|workshop|hackathon|interview|training|wedding|vacation"
    "|holiday[s]|trip)"
    // when
    "|on|in|at|by|of|for|from|to|and|or|around|through|thru|until|till|out|back|leave|leaving|depart|departing|coming"
    "|arriving|return|returns|returning|next|this|same|(day|night|week|weekend|month)[s]|{weekday}[s]|{month}|[$|€]{numeral}"
    "|early|earliest|late|latest|morning|afternoon|evening|midday|noon|red-eye|today|tomorrow|tonight"
    // who
    "|{number}|just|solo|people|person[s]|adult[s]|passenger[s]|kid[s]|children"
    "|;|\\-|–|—)*";

/// A phrase may reach across a comma, but "a flight, to land by noon" has no place. "Seattle to Denver" has two.
static QString plainly(QString text)
{
    static const Phrase route = u"[from|to] {city} to";
    // Only a sign before a space is replaced, so "1,200" and a sign at the very end stay as they
    // are. The semicolon is itself a word of the grammar above.
    for (const QChar sign : u",.!?"_s)
        text.replace(QString(sign) + u' ', u" ; "_s);
    // In "Seattle to Denver" the match and its city both start at 0, nothing stands between them,
    // and "from " is put in front. In "from Seattle to Denver" the word is there already and the
    // text is returned as it is. A slot that holds more than a known place is passed over, and the
    // search moves on by one character.
    for (auto match = route.in(text); match; match = route.in(text, match.start() + 1)) {
        const qsizetype city = match.start("city"_L1);
        if (TravelPlaces::placeCalled(match.words("city"_L1)))
            return QStringView(text).sliced(match.start(), city - match.start()).trimmed().isEmpty()
                ? text.insert(city, "from "_L1)
                : text;
    }
    return text;
}

static std::optional<TravelTimeWindow> parseTimeWindow(const QString &text)
{
    using enum TravelTimeWindow;
    // The first row that fits wins, so "early morning" is Early and not Morning.
    static const struct
    {
        Phrase words;
        TravelTimeWindow window;
    } windows[] = {
        {u"{any-hour}", Any},
        {u"early|red-eye", Early},
        {u"morning[s]", Morning},
        {u"afternoon[s]", Afternoon},
        {u"evening[s]|night flight", Evening},
    };
    for (const auto &[words, window] : windows) {
        if (words.in(text))
            return window;
    }
    return std::nullopt;
}

// Gives nothing for a count outside 1 to 9, so that the caller keeps the earlier one.
static std::optional<int> parsePassengerCount(const QString &text)
{
    static const Phrase alone = u"(just|only) me|solo";
    static const Phrase bare = u"{digits}|{number}"; // it answers the card
    // A number inside a sentence needs a word for people, or "for" before it. "For three" means
    // three passengers, "for three days" does not.
    static const Phrase counts[] = {u"({digits}|{number}) (of us|person|people|adult|adults|passenger|passengers|pax)",
                                    u"for {number} !((hour|day|night|week|month|year)[s])"};
    if (alone.in(text))
        return 1;
    auto match = bare.whole(text);
    if (!match)
        match = Phrase::in(counts, text);
    // A match fills only one of the two slots and the other adds 0: "two adults" is 0 + 2, "3
    // people" is 3 + 0. Without a match the sum is 0, which the range check turns away, as it does
    // "12 people".
    const int count = match.words("digits"_L1).toInt() + SpokenTime::numberNamed(match.words("number"_L1));
    return count >= 1 && count <= 9 ? std::optional(count) : std::nullopt;
}

static QString parseCabin(const QString &text)
{
    if (text.contains("business"_L1))
        return u"business"_s;
    // "First" alone is not enough, since it may be said of the first flight of a day.
    if (containsAny(text, {u"first class", u"first-class"}))
        return u"first"_s;
    // Must come before plain "economy", which it contains.
    if (text.contains("premium economy"_L1))
        return u"premium economy"_s;
    return containsAny(text, {u"economy", u"coach"}) ? u"economy"_s : QString();
}

static const Phrase deal = u"best deal|cheapest";

// First come the reasons to refuse, then the shortcut for a clear request, then the strict
// grammar. What passes the grammar is judged by its places, and words such as "one-way" count only
// with the help of a place or of the trip so far.
bool TravelRequest::looksLikeTravelQuery(const Utterance &said, const TravelBrief &brief)
{
    static const Phrase flight = u"flight[s]|(fly|flying) (to|from)|airfare[s]|airline[s]|layovers|kayak";
    static const Phrase kindOfTrip = u"round-trip[s]|one-way|non-stop";
    static const Phrase change =
        u"round-trip[s]|one-way !(to|of|or|for)|non-stop|return (on|the {day-of-month}[st|nd|rd|th])|coming back";
    static const Phrase question = u"what|what's|which|is|are|do|does|how";
    static const Phrase told[] = {
        u"(i|we|i'm|i am|we're|we are) (fly|flying|travel|travelling|traveling)", // tells of a ticket that is bought
        u"[the] flight[s] [from {city}] (to|from) {city} {tells-of-it}",
        u"[{asks}] [flight[s]] (do|did|am|are) (i|we)", // "When do I fly to Denver?"
    };
    // One that he has, or that stands where a brain can look.
    static const Phrase known[] = {
        u"the flight (to|from)",
        u"flight[s] … (in|on|from) (my|our|the) [{which:1}] "
        "(mail[s]|e-mail[s]|inbox|calendar|notes|file[s]|folder[s]|list|table|code|test[s]|{user-folder})",
    };
    // "How much is the flight to Denver" contains "the flight to", which by the list above means a
    // flight that he has. A question that has just this form is let through; the phrases in `told`
    // still refuse it.
    static const Phrase price = u"how much (is|are) the flight[s] (to|from) {city} [(on|next|this) {weekday}|tomorrow]";
    static const Phrase place = u"(from|to|toward|towards) {city}";
    static const Phrase destination = u"(to|toward|towards) {city}";
    static const Phrase withPlace = u"(to|from|trip|trips|non-stop) {city}";
    const QString text = plainly(said.request().simplified().toLower());
    const bool isAboutFlights(flight.in(text)), isDeal(deal.in(text)), isKindOfTrip(kindOfTrip.in(text));
    if (!(isAboutFlights || isDeal || isKindOfTrip || change.in(text)) || Phrase::atStart(told, text)
        || (!price.whole(text) && said.mentions(known)))
        return false;
    // Who begins by asking for flights, and names a known city, may go on as he likes.
    const auto beginning = request.atStart(text);
    // The flight word must lie within the part that the grammar covers, while the place may stand
    // anywhere in the text. The place must be exactly a known one, because the rest of the
    // sentence is not checked.
    if (beginning && flight.in(text.first(beginning.end()))
        && TravelPlaces::knownPlace(place, text, TravelPlaces::placeCalled))
        return true;
    if (!request.whole(text))
        return false;
    if (question.atStart(text) && !place.in(text)) // "Which airlines are the best?"
        return false;
    // "Cheap flights" passes without a place, and a destination passes even if no airport is known
    // for it. With only "from", the place must be a known one.
    if (isAboutFlights) // "all flights from the database" may be the user's data
        return !place.in(text) || destination.in(text) || TravelPlaces::knownPlace(place, text);
    if (destination.in(text) && !TravelPlaces::knownPlace(destination, text)) // "the best deal to ship a parcel"
        return false;
    // "Coming back Friday" makes sense only if the trip has a destination. "Round-trip to Boston"
    // and "cheapest return to Boston" carry their own place, and need no earlier trip.
    return (!brief.destination.name.isEmpty() && change.in(text))
        || ((isKindOfTrip || (isDeal && text.contains("return"_L1))) && TravelPlaces::knownPlace(withPlace, text));
}

bool TravelRequest::answersCard(const Utterance &said)
{
    // The group repeats, so "tomorrow morning" is taken as two answers. A bare number is a count
    // of passengers: a day of the month needs its month, or "the" and an ending, as in "the 5th".
    static const Phrase answer =
        u"([on] {month} {day-of-month}[st|nd|rd|th]|[on] [the] {day-of-month}[st|nd|rd|th] [of] {month}"
        "|[on] the {day-of-month}(st|nd|rd|th)|[on] [next|this] {weekday}|today|tomorrow|return|(returning|[coming] back) on"
        "|(just|only) me|solo|[the] ({digits}|{number}) [of us|person|people|adult[s]|passenger[s]]"
        "|[early] [in the|this] (morning|afternoon|evening)|early|{any-hour}|from {city} [to {city}])*";
    // A question about the best deal counts only if the request grammar takes it too.
    return said.takenBy(answer) || TravelPlaces::placeCalled(said.request())
        || (deal.in(said.request()) && said.takenBy(request));
}

// Filling in a place that was still open does not make another trip; only replacing a resolved one
// does.
static bool isAnotherTrip(const TravelBrief &before, const TravelBrief &now)
{
    const auto changed = [](const TravelPlace &old, const TravelPlace &place) {
        return old.isResolved() && old.codeOrName() != place.codeOrName();
    };
    return changed(before.destination, now.destination) || changed(before.origin, now.origin);
}

// The order matters. Places come after the simple details and before the dates, because a new
// route clears the old days, and the days of this same utterance must be put in after that.
TravelBrief TravelRequest::merge(const QString &utterance, TravelBrief prior, QDate today)
{
    static const Phrase another = u"(new|different) trip|start over";
    static const Phrase oneWay = u"one-way", twoWays = u"round-trip[s]|return|returning|coming back";
    static const Phrase nonstop = u"non-stop|direct (flight[s]|only)";
    static const Phrase withStops = u"with layover[s]|connections ok|any stops";
    // The phrases are written with a straight apostrophe, so a curly one would keep "i'm" from
    // being found. The places are read from the text in its own case, so that an unknown city
    // keeps its capitals; the dates need lower case.
    const QString written = utterance.trimmed().replace(u'’', u'\''), text = written.toLower();
    TravelBrief brief = another.in(text) ? TravelBrief() : std::move(prior);
    // If both kinds are mentioned, as in "one-way, no return", one-way wins.
    const bool isOneWay(oneWay.in(text)), saysTrip = isOneWay || twoWays.in(text);
    if (saysTrip)
        brief.setTrip(isOneWay ? TravelBrief::Trip::OneWay : TravelBrief::Trip::RoundTrip);
    // Stops are looked for first, so "direct flights or any stops" allows them. If neither is
    // mentioned, the earlier wish stays.
    if (withStops.in(text))
        brief.nonstop = false;
    else if (nonstop.in(text))
        brief.nonstop = true;
    const auto window = parseTimeWindow(text);
    if (window)
        brief.timeWindow = window;
    if (const auto count = parsePassengerCount(text))
        brief.passengers = count;
    if (const QString cabin = parseCabin(text); !cabin.isEmpty())
        brief.cabin = cabin;
    const TravelBrief before = brief;
    // Filled from this utterance alone. It shows whether both ends were named just now, which the
    // merged brief cannot tell, since one of them may be older.
    TravelBrief named;
    TravelPlaces::applyPlaces(plainly(written), brief);
    TravelPlaces::applyPlaces(plainly(written), named);
    const bool isOther = isAnotherTrip(before, brief);
    // After Seattle to Denver, "to Boston instead" is another trip: both days go, and the kind of
    // trip too unless it was said again. If the same route is merely repeated, the days go as
    // well, but the kind of trip stays when there was no return day to lose. Passengers, cabin and
    // the wish about stops remain in either case.
    if (isOther || (named.origin.isResolved() && named.destination.isResolved())) { // a new request has its own days
        if (!saysTrip && (isOther || brief.returnDate.isValid()))
            brief.trip = TravelBrief::Trip::Unknown;
        brief.depart = {};
        brief.returnDate = {};
    }
    // An hour chosen for the old route does not carry over: the new one has the window said just
    // now, or none.
    if (isOther)
        brief.timeWindow = window;
    TravelDates::applyDates(text, today, brief);
    return brief;
}
