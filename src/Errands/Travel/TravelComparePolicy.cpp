/*
 * Turns the plain text of a result page into fares, picks the best and words the answer.
 * `picksFromResultText` reads line by line and falls back to a bare price if no line describes a
 * flight. `bestPicks` then keeps up to one direct and one other fare, and `formatRecommendation`
 * makes a chat text and a shorter spoken one of them. The label "nonstop" set in `stopsIn` is what
 * `isDirect` compares with, so the two must stay the same.
 */
#include "Errands/Travel/TravelComparePolicy.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

#include <QLocale>

using namespace Qt::StringLiterals;

constexpr QStringView airlines[] = {u"Alaska",     u"Delta",   u"American",       u"United",   u"Southwest",
                                    u"JetBlue",    u"Spirit",  u"Frontier",       u"Hawaiian", u"Allegiant",
                                    u"Air Canada", u"WestJet", u"British Airways"};

// Amounts outside 40 to 8000 are passed over, so "$25 bag, $1,250 total" gives 1250. Cents are not
// read.
static std::optional<int> lowestDollarAmount(const QString &text)
{
    static const Expression dollars(uR"(\$\s*([0-9]{1,3}(?:,[0-9]{3})+|[0-9]{2,5}))");
    std::optional<int> lowest;
    for (const QRegularExpressionMatch &match : dollars->globalMatch(text)) {
        if (const int amount = match.captured(1).remove(u',').toInt(); amount >= 40 && amount <= 8000)
            lowest = std::min(amount, lowest.value_or(amount));
    }
    return lowest;
}

static const Expression clockTime(uR"((?i)\b\d{1,2}:\d{2}\s*[ap]m\b)");

/// The fare in a line that tells of one flight. If the line has several prices, no time or airline belongs to the
/// lowest for sure.
static std::optional<TravelFlightPick> pickIn(const QString &text, std::optional<int> price, const QString &stopsLabel)
{
    // Without a word on stops, the line is not taken for a flight.
    if (!price || stopsLabel.isEmpty())
        return std::nullopt;
    // Counts every dollar sign, even that of an amount which was passed over: "$30 bag, $412
    // nonstop" keeps 412 but no times.
    if (text.count(u'$') > 1)
        return TravelFlightPick{.priceUSD = *price, .stopsLabel = stopsLabel};
    static const Expression blank(uR"(\s)");
    QStringList times;
    // "7:05 AM" becomes "7:05am", the form that `leavesIn` parses. The first distinct time is
    // taken as departure and the second as arrival; a missing one stays empty.
    for (const QRegularExpressionMatch &match : clockTime->globalMatch(text))
        times << match.captured().remove(blank).toLower();
    times.removeDuplicates();
    // If a line names several airlines, the order of the list decides, not that of the text.
    const auto *airline =
        std::ranges::find_if(airlines, [&text](QStringView name) { return text.contains(name, Qt::CaseInsensitive); });
    return TravelFlightPick{*price, stopsLabel, times.value(0), times.value(1),
                            airline == std::end(airlines) ? QString() : airline->toString()};
}

// Expects lower case. The order matters: "2 stops, 3h layover" has to be found as two stops before
// "layover" makes it one. An empty result means that the line tells nothing of stops.
static QString stopsIn(const QString &lower)
{
    if (Text::containsAny(lower, {u"nonstop", u"non-stop", u"non stop"}) || Text::containsWord(lower, u"direct"))
        return u"nonstop"_s;
    if (lower.contains("2 stops"_L1))
        return u"2 stops"_s;
    return Text::containsAny(lower, {u"1 stop", u"1-stop", u"layover"}) ? u"1 stop"_s : QString();
}

/// Not "Get $50 off your first hotel".
static bool isAFare(const QString &line)
{
    // "Total: $412 per person"
    static const Expression onlyAnAmount(
        uR"((?i)^\W*(?:(?:from|total|price|fare)\W+)*\$[\s\d,.]+(?:\W*(?:usd|total|each|per|person|adult|traveler|round[ -]trip|one[ -]way))*\W*$)");
    return line.contains(onlyAnAmount) || line.contains(clockTime);
}

static bool leavesIn(const TravelFlightPick &pick, std::optional<TravelTimeWindow> window)
{
    // Indexed by `TravelTimeWindow`, so the order must match the enum. The end hour is excluded:
    // 12:00pm belongs to the afternoon, not to the morning.
    constexpr std::pair<int, int> hours[] = {{0, 8}, {8, 12}, {12, 17}, {17, 24}, {0, 24}};
    const QTime time = QLocale::c().toTime(pick.departTime, u"h:mmap"_s);
    const auto [from, until] = hours[int(window.value_or(TravelTimeWindow::Any))];
    // A fare with no readable time counts as inside the window, so it isn't ranked lower for what
    // the page leaves out.
    return !time.isValid() || (time.hour() >= from && time.hour() < until);
}

QString TravelFlightPick::line() const
{
    // An arrival time is shown only together with a departure time.
    const QString times = departTime.isEmpty() || arriveTime.isEmpty() ? departTime : departTime + u'–' + arriveTime;
    QStringList parts{u"$%1"_s.arg(priceUSD), airline, times, stopsLabel};
    parts.removeAll(QString());
    return parts.join(u" · ");
}

QList<TravelFlightPick> TravelComparePolicy::picksFromResultText(const QString &text)
{
    static const Expression lineBreak(uR"(\R)");
    static const Expression robotCheck(uR"((?i)\b(?:robots?|bots?|captcha|human|unusual traffic|access denied)\b)");
    QList<TravelFlightPick> picks;
    QStringList fares;
    // A line can serve twice: as a flight with its stops, and as a bare fare for the fallback
    // below.
    for (const QString &line : text.split(lineBreak, Qt::SkipEmptyParts)) {
        if (const auto pick = pickIn(line, lowestDollarAmount(line), stopsIn(line.toLower())))
            picks << *pick;
        if (isAFare(line))
            fares << line;
    }
    // A page that asks for proof of being human may show stray amounts, so the fallback is not
    // used there. Flights that were read in full are kept all the same.
    if (!picks.isEmpty() || text.contains(robotCheck))
        return picks;
    // Which flight the page's times and airlines belong to is not known.
    const auto lowest = lowestDollarAmount(fares.join(u'\n'));
    return lowest ? QList{TravelFlightPick{.priceUSD = *lowest, .stopsLabel = u"fare"_s}} : picks;
}

TravelComparePolicy::Picks TravelComparePolicy::bestPicks(const QList<TravelFlightPick> &picks,
                                                          std::optional<TravelTimeWindow> window)
{
    // `false` sorts before `true`, so the window outweighs the price. For a morning flight, $350
    // at 9:00am beats $300 at 6:00am. If no fare fits the window, the price alone decides.
    const auto rank = [window](const TravelFlightPick &pick) {
        return std::pair(!leavesIn(pick, window), pick.priceUSD);
    };
    Picks best;
    for (const TravelFlightPick &pick : picks) {
        // On equal rank the earlier one on the page stays.
        if (auto &slot = pick.isDirect() ? best.direct : best.connecting; !slot || rank(pick) < rank(*slot))
            slot = pick;
    }
    return best;
}

// Three outcomes are worded: fares were found, the fare page gave none, or there was no fare page
// for these places. `sources` must not be empty, since its first entry tells the last two apart.
TurnAnswer TravelComparePolicy::formatRecommendation(const QString &briefLines, const Picks &picks,
                                                     const QList<TravelSearchSource> &sources)
{
    QStringList best;
    if (picks.direct)
        best << u"best nonstop about $%1"_s.arg(picks.direct->priceUSD);
    if (picks.connecting)
        best << u"best with a stop about $%1"_s.arg(picks.connecting->priceUSD);
    const bool hasFarePage = sources.first().kind == TravelSearchSource::Kind::Kayak;
    const QString speak = !best.isEmpty() ? best.join("; "_L1) + ". Confirm in a source before booking."_L1
        : hasFarePage ? u"I couldn't read a reliable fare from the results page. Tap a source in Chat to check."_s
                      : u"I don't read fares between these places. Tap the web search in Chat."_s;

    // Used once at least one fare is known, so an empty slot means that the page showed no fare of
    // this kind.
    const auto slot = [](QStringView name, const std::optional<TravelFlightPick> &pick) {
        return u"**%1**\n• %2\n\n"_s.arg(name, pick ? pick->line() : u"None found for these dates — tap a source."_s);
    };
    QString chat = u"Flight picks\n\n%1\n\n"_s.arg(briefLines);
    if (!best.isEmpty()) // a page that was not read says nothing of what there is
        chat += slot(u"Best direct", picks.direct) + slot(u"Best with stops", picks.connecting);
    chat += u"**Sources** (tap — I won't open them for you)\n"_s;
    for (const TravelSearchSource &source : sources)
        chat += u"• %1: %2\n"_s.arg(Cases::label(source.kind), source.url.toString(QUrl::FullyEncoded));
    chat += !best.isEmpty() ? u"\nFares are live snapshots. They change — verify before booking."_s
        : hasFarePage       ? u"\nI couldn't read live $ from the results page. Tap a source to see current fares."_s
                            : u"\nFares between these places aren't read. Tap the search to see them."_s;
    return {chat, speak};
}
