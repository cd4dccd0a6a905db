#include "Errands/Travel/TravelRequest.h"

#include "Errands/Travel/TravelDates.h"
#include "Errands/Travel/TravelPlaces.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using Text::containsAny;

static QString normalizeUtterance(const QString &utterance)
{
    static const Expression nonstop(uR"(\bnon[ -]stop\b)");
    static const Expression roundTrip(uR"(\bround[ -]trips?\b)");
    return utterance.trimmed()
        .toLower()
        .replace(u'’', u'\'')
        .replace(nonstop, u"nonstop"_s)
        .replace(roundTrip, u"round trip"_s);
}

static std::optional<TravelTimeWindow> parseTimeWindow(const QString &text)
{
    using enum TravelTimeWindow;
    if (containsAny(text,
                    {u"any time", u"anytime", u"don't care about time", u"dont care about time", u"no time preference"})
        || (containsAny(text, {u"don't worry", u"dont worry"}) && text.contains("time"_L1)))
        return Any;
    if (Text::containsWord(text, u"early") || containsAny(text, {u"red-eye", u"redeye"}))
        return Early;
    if (text.contains("morning"_L1))
        return Morning;
    if (text.contains("afternoon"_L1))
        return Afternoon;
    return containsAny(text, {u"evening", u"night flight"}) ? std::optional(Evening) : std::nullopt;
}

static std::optional<int> parsePassengerCount(const QString &text)
{
    static const Expression phrases[] = {
        Expression(uR"(\b(?:just me|only me|solo|one person|1 person|1 passenger)\b)"),
        Expression(uR"(\b(?:two people|two adults|for two(?! (?:hour|day|night|week|month|year)))\b)"),
        Expression(uR"(\b(?:three people|for three(?! (?:hour|day|night|week|month|year)))\b)"),
        Expression(uR"(\bfour people\b)")};
    static const Expression number(uR"(\b([1-9])\s*(?:people|adults|passengers|pax)\b)");
    for (int index = 0; index < std::ssize(phrases); ++index) {
        if (text.contains(phrases[index]))
            return index + 1;
    }
    const auto match = number->match(text);
    return match.hasMatch() ? std::optional(match.captured(1).toInt()) : std::nullopt;
}

static QString parseCabin(const QString &text)
{
    if (text.contains("business"_L1))
        return u"business"_s;
    if (containsAny(text, {u"first class", u"first-class"}))
        return u"first"_s;
    if (text.contains("premium economy"_L1))
        return u"premium economy"_s;
    return containsAny(text, {u"economy", u"coach"}) ? u"economy"_s : QString();
}

/// "Add an index to the flights table". Somebody who flies to a known place is taken at their word.
static bool isAboutCode(const QString &text)
{
    static const Expression subject(
        uR"(\b(?:apis?|endpoints?|functions?|methods?|modules?|components?|dropdown|tables?|schemas?|migrations?|databases?)"
        R"(|models?|controllers?|recorder|simulator|enums?|fields?|columns?|variables?|parsers?|tests?|benchmarks?|bugs?)"
        R"(|fix|refactor|rename|implement|debug|deploy|mock|merge|commits?|branch|repo|json|csv|css|html|sql|errors?)"
        R"(|exceptions?|crash(?:es)?|undefined|null|servers?|requests?|latency|ms)\b)");
    static const Expression occasion(
        uR"(\bfor (?:an?|the|my|our) (?:[\w.-]+ ){0,3}(?:conference|summit|meetup|meeting|workshop|hackathon|interview|training)\b)");
    return QString(text).remove(occasion).contains(subject)
        && !TravelPlaces::isAfter({u"flight to", u"flights to", u"flight from", u"flights from", u"fly to"}, text);
}

bool TravelRequest::looksLikeTravelQuery(const QString &utterance, const TravelBrief &brief)
{
    // Requests can be "in flight" too, and checks "pre-flight".
    static const Expression plainCue(
        uR"((?<!\bin[ -]|\bmid[ -]|\bpre[ -]|\bsingle-|[_./])\b(?:flights?|fly to|fly from|airfare|airlines?|layovers|kayak)\b(?![_/]|\.\w))");
    static const Expression sharedCue(uR"(\b(?:round[ -]trips?|one[ -]way|non[ -]?stop)\b)");
    static const Expression sharedCueOfATrip(
        uR"(\b(?:round[ -]trips?|one[ -]way(?! (?:to|of|or|for))|non[ -]?stop)\b)");
    static const Expression returnCue(uR"(\b(?:return on\b|return the [0-9]|coming back\b))");
    const QString text = utterance.toLower();
    if (containsAny(text, {u"brillhaven", u"session", u"pull request", u"unit test"}) || isAboutCode(text))
        return false;
    if (text.contains(plainCue))
        return true;
    const bool isDeal = containsAny(text, {u"best deal", u"cheapest"});
    if (!brief.destination.name.isEmpty() && (isDeal || text.contains(sharedCueOfATrip) || text.contains(returnCue)))
        return true;
    return (text.contains(sharedCue) || (isDeal && text.contains("return"_L1)))
        && TravelPlaces::isAfter({u"to", u"from", u"trip", u"nonstop"}, text);
}

TravelBrief TravelRequest::merge(const QString &utterance, TravelBrief prior, QDate today)
{
    const QString text = normalizeUtterance(utterance);
    TravelBrief brief =
        containsAny(text, {u"new trip", u"different trip", u"start over"}) ? TravelBrief() : std::move(prior);
    if (containsAny(text, {u"one way", u"one-way"}))
        brief.setTrip(TravelBrief::Trip::OneWay);
    else if (containsAny(text, {u"round trip", u"return", u"coming back"}))
        brief.setTrip(TravelBrief::Trip::RoundTrip);
    if (containsAny(text, {u"with layover", u"connections ok", u"any stops"}))
        brief.nonstop = false;
    else if (containsAny(text, {u"nonstop", u"direct flight", u"direct only"}))
        brief.nonstop = true;
    if (const auto window = parseTimeWindow(text))
        brief.timeWindow = window;
    if (const auto count = parsePassengerCount(text))
        brief.passengers = count;
    if (const QString cabin = parseCabin(text); !cabin.isEmpty())
        brief.cabin = cabin;
    TravelPlaces::applyPlaces(text, brief);
    TravelDates::applyDates(text, today, brief);
    return brief;
}
