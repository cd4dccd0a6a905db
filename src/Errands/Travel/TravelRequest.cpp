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

static const Expression occasion(
    uR"(\bfor (?:an?|the|my|our) (?:[\w.-]+ ){0,3}(?:conference|summit|meetup|meeting|workshop|hackathon|interview|training|wedding|vacation|holidays?|trip)\b)");

/// "Add an index to the flights table". Somebody who flies to a known place is taken at their word.
static bool isAboutCode(const QString &text)
{
    static const Expression subject(
        uR"(\b(?:apis?|endpoints?|functions?|methods?|modules?|components?|dropdown|tables?|schemas?|migrations?|databases?)"
        R"(|models?|controllers?|recorder|simulator|enums?|fields?|columns?|variables?|parsers?|tests?|benchmarks?|bugs?)"
        R"(|fix|refactor|rename|implement|debug|deploy|mock|merge|commits?|branch|repo|json|csv|css|html|sql|errors?)"
        R"(|exceptions?|crash(?:es)?|undefined|null|servers?|requests?|latency|ms)\b)");
    return QString(text).remove(occasion).contains(subject)
        && !TravelPlaces::isAfter({u"flight to", u"flights to", u"flight from", u"flights from", u"fly to"}, text);
}

/// "The flight page is broken" and "search my mail for the flight confirmation" say more than a search can take.
static bool saysNothingElse(const QString &text)
{
    static const Expression words(
        uR"(^(?:(?:find|search(?: for)?|look(?:ing)?(?: for| up)?|check|compare|book|get|give|show|see|want|need|would|like|help|me|us|i|i'd|i'm|we|let's)"
        R"(|a|an|the|any|some|all|available|my next|good|best|great|cheap|cheapest|cheaper|fastest|shortest|possible|deals?|prices?|fares?|airfares?|airlines?|tickets?)"
        R"(|flights?|fly|flying|go|going|travel|travell?ing|trips?|round(?:[ -]trips?)?|one[ -]way|non[ -]?stop|stops?|layovers?|connections?|connecting|direct|only|with|without|no|max)"
        R"(|to|towards?|from|and|or|of|for|on|in|at|by|around|between|via|out|back|leaving|leave|departing|depart|return(?:ing|s)?|coming|arriving|through|thru|until|till)"
        R"(|next|this|same|days?|nights?|weeks?|weekend|months?|early|late|morning|afternoon|evening|midday|noon|red-?eye|any ?time|today|tomorrow|tonight)"
        R"(|people|persons?|adults?|passengers?|kids?|children|one|two|three|four|five|just|solo|business|first|premium|economy|coach|class|cabin)"
        R"(|what(?:'?s| is| are)|which|is|are|there|how much|does|do|it|cost|costs?|kayak|google|new|different|start|over|make|actually|instead|please|ok|okay|yes|no|under|below|about|usd|dollars|per)"
        R"(|don'?t (?:care|worry) about(?: the)? time|\d\S*|jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?|(?:mon|tues|wednes|thurs|fri|satur|sun)day)\b[\s\p{P}\p{S}]*+)++$)");
    // "Which airlines are the best?"
    static const Expression question(uR"(^(?:what|which|is|are|do|does|how)\b)");
    const QString rest = TravelPlaces::withoutPlaces(text);
    return (rest != text || !text.contains(question)) && WholeCommand(QString(rest).remove(occasion)).is(words);
}

bool TravelRequest::looksLikeTravelQuery(const WholeCommand &command, const TravelBrief &brief)
{
    // Requests can be "in flight" too, and checks "pre-flight".
    static const Expression plainCue(
        uR"((?<!\bin[ -]|\bmid[ -]|\bpre[ -]|\bsingle-|[_./])\b(?:flights?|fly to|fly from|airfare|airlines?|layovers|kayak)\b(?![_/]|\.\w))");
    static const Expression sharedCue(uR"(\b(?:round[ -]trips?|one[ -]way|non[ -]?stop)\b)");
    static const Expression sharedCueOfATrip(
        uR"(\b(?:round[ -]trips?|one[ -]way(?! (?:to|of|or|for))|non[ -]?stop)\b)");
    static const Expression returnCue(uR"(\b(?:return on\b|return the [0-9]|coming back\b))");
    const QString text = command.text().simplified().toLower();
    const bool hasPlainCue = text.contains(plainCue);
    const bool isDeal = containsAny(text, {u"best deal", u"cheapest"});
    if (!(hasPlainCue || isDeal || text.contains(sharedCue) || text.contains(returnCue)) || isAboutCode(text)
        || !saysNothingElse(text))
        return false;
    if (hasPlainCue)
        return true;
    if (!brief.destination.name.isEmpty() && (isDeal || text.contains(sharedCueOfATrip) || text.contains(returnCue)))
        return true;
    return (text.contains(sharedCue) || (isDeal && text.contains("return"_L1)))
        && TravelPlaces::isAfter({u"to", u"from", u"trip", u"nonstop"}, text);
}

/// Its days are not those of the last one.
static bool isAnotherTrip(const TravelBrief &before, const TravelBrief &now)
{
    const auto changed = [](const TravelPlace &old, const TravelPlace &place) {
        return old.isResolved() && old.codeOrName() != place.codeOrName();
    };
    return changed(before.destination, now.destination) || changed(before.origin, now.origin);
}

TravelBrief TravelRequest::merge(const QString &utterance, TravelBrief prior, QDate today)
{
    const QString text = normalizeUtterance(utterance);
    TravelBrief brief =
        containsAny(text, {u"new trip", u"different trip", u"start over"}) ? TravelBrief() : std::move(prior);
    const bool isOneWay = containsAny(text, {u"one way", u"one-way"});
    const bool saysTrip = isOneWay || containsAny(text, {u"round trip", u"return", u"coming back"});
    if (saysTrip)
        brief.setTrip(isOneWay ? TravelBrief::Trip::OneWay : TravelBrief::Trip::RoundTrip);
    if (containsAny(text, {u"with layover", u"connections ok", u"any stops"}))
        brief.nonstop = false;
    else if (containsAny(text, {u"nonstop", u"direct flight", u"direct only"}))
        brief.nonstop = true;
    const auto window = parseTimeWindow(text);
    if (window)
        brief.timeWindow = window;
    if (const auto count = parsePassengerCount(text))
        brief.passengers = count;
    if (const QString cabin = parseCabin(text); !cabin.isEmpty())
        brief.cabin = cabin;
    const TravelBrief before = brief;
    TravelPlaces::applyPlaces(text, brief);
    if (isAnotherTrip(before, brief)) {
        brief.depart = {};
        brief.returnDate = {};
        brief.timeWindow = window;
        if (!saysTrip)
            brief.trip = TravelBrief::Trip::Unknown;
    }
    TravelDates::applyDates(text, today, brief);
    return brief;
}
