/*
 * Turns words into airports, and fills the two ends of a trip from a sentence. The lookups differ
 * in how strict they are: placeCalled wants the whole text to be a code or a name, resolvePlace is
 * content with a beginning, and typedPlace falls back on the bare text. Sentences go through
 * applyPlaces, which tries a known airport for a phrase first and takes an unknown name only from
 * narrower phrases. The lookups stop at the first row that fits, so the order of the table counts,
 * and its first row must stay Seattle.
 */
#include "Errands/Travel/TravelPlaces.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

// The other words must be in lower case, since they are compared with text that has been lowered.
// Slots that a row leaves out stay empty.
constexpr struct Airport
{
    QStringView code, name;
    std::array<QStringView, 3> otherWords = {};

    TravelPlace place() const { return {code.toString(), name.toString()}; }
    QStringList words() const
    {
        QStringList all{name.toString().toLower()};
        for (const QStringView word : otherWords) {
            // An empty word would count as the beginning of an empty text, and so make it a place.
            if (!word.isEmpty())
                all << word.toString();
        }
        return all;
    }
} airports[] = {
    {u"SEA", u"Seattle", {u"sea-tac", u"seatac"}},
    {u"LAS", u"Las Vegas", {u"vegas", u"lasvegas"}},
    {u"LAX", u"Los Angeles", {u"la", u"lax"}},
    {u"SFO", u"San Francisco", {u"sf"}},
    {u"JFK", u"New York", {u"nyc", u"jfk"}},
    {u"EWR", u"Newark"},
    {u"ORD", u"Chicago", {u"ord"}},
    {u"DEN", u"Denver"},
    {u"MIA", u"Miami"},
    {u"BOS", u"Boston"},
    {u"AUS", u"Austin"},
    {u"DFW", u"Dallas"},
    {u"IAH", u"Houston"},
    {u"PHX", u"Phoenix"},
    {u"PDX", u"Portland"},
    {u"SAN", u"San Diego"},
    {u"ATL", u"Atlanta"},
    {u"DCA", u"Washington", {u"dc"}},
    {u"LHR", u"London"},
    {u"CDG", u"Paris"},
    {u"HND", u"Tokyo"},
};

// The word must end where it stops: "la tomorrow" begins with "la", "lab" does not. The character
// after the word is looked at only when the text is longer than the word.
bool beginsWithWord(const QString &text, const QString &word)
{
    return text.startsWith(word) && (text.size() == word.size() || !text[word.size()].isLetterOrNumber());
}

/// A known airport wherever the phrase stands, else whatever one of `naming` has in its slot {city}.
std::optional<TravelPlace> placeAfter(const Phrase &phrase, std::span<const Phrase> naming, const QString &text)
{
    if (auto known = TravelPlaces::knownPlace(phrase, text))
        return known;
    // A new place without a code: the code of the last trip's place must not stay.
    const QString name = Phrase::in(naming, text).words("city"_L1);
    // Trimmed after the cut, which may fall just behind a space.
    return name.isEmpty() ? std::nullopt : std::optional(TravelPlace{.name = Text::first(name, 24).trimmed()});
}

} // namespace

std::optional<TravelPlace> TravelPlaces::placeCalled(const QString &text)
{
    // Codes are compared without regard to case, names and other words against the lowered text.
    // Empty text finds nothing.
    const auto *airport = std::ranges::find_if(airports, [name = text.trimmed().toLower()](const Airport &airport) {
        return airport.code.compare(name, Qt::CaseInsensitive) == 0 || airport.words().contains(name);
    });
    return airport == std::end(airports) ? std::nullopt : std::optional(airport->place());
}

std::optional<TravelPlace> TravelPlaces::resolvePlace(const QString &text)
{
    // "La Paz" is not in Los Angeles.
    static const Phrase otherNames = u"la (guardia|paz|coruña|crosse|palma|plata|rochelle|romana|serena|spezia)";
    const QString fragment = text.trimmed().toLower();
    if (auto place = placeCalled(fragment))
        return place;
    // "se" is too short for the rule about beginnings below, which asks for three letters. "sea"
    // is a code and not among the words of its row, so "sea tomorrow" would be missed there.
    if (fragment == "se"_L1 || beginsWithWord(fragment, u"sea"_s))
        return airports[0].place();
    // Works both ways: "denver friday" begins with a name, and "denv" is the beginning of one.
    // Where several names fit, the earlier row wins: "new" is New York, "newa" is Newark. Codes
    // are not tried here, so "lax friday" is found only because "lax" is also among the other
    // words.
    for (const Airport &airport : airports) {
        if (!otherNames.atStart(fragment) && std::ranges::any_of(airport.words(), [&fragment](const QString &word) {
                return beginsWithWord(fragment, word) || (fragment.size() > 2 && word.startsWith(fragment));
            }))
            return airport.place();
    }
    return std::nullopt;
}

TravelPlace TravelPlaces::typedPlace(const QString &text)
{
    return resolvePlace(text).value_or(TravelPlace{.name = text.trimmed()});
}

std::optional<TravelPlace> TravelPlaces::knownPlace(const Phrase &phrase, const QString &text,
                                                    std::optional<TravelPlace> (*resolve)(const QString &))
{
    // The next search begins one character after the start of the last match, not at its end, so
    // that a match which lies partly within a failed one is still tried.
    for (auto match = phrase.in(text); match; match = phrase.in(text, match.start() + 1)) {
        if (auto known = resolve(match.words("city"_L1)))
            return known;
    }
    return std::nullopt;
}

void TravelPlaces::applyPlaces(const QString &text, TravelBrief &brief)
{
    static const Phrase from[] = {u"from {city}"};
    static const Phrase to = u"(to|toward|towards) {city}";
    // Only in these forms is whatever follows "to" a place.
    static const Phrase destinations[] = {u"(flight[s]|fly|flying) to {city}", u"from {origin:4} to {city}"};
    if (const auto origin = placeAfter(from[0], from, text))
        brief.origin = *origin;
    if (const auto destination = placeAfter(to, destinations, text))
        brief.destination = *destination;
    // "Boston", in answer to "Which city are you flying from?"
    TravelPlace &asked = brief.origin.isResolved() ? brief.destination : brief.origin;
    // A bare city fills the origin first, then the destination, and changes nothing once both are
    // resolved. The places set just above count already.
    if (const auto answer = asked.isResolved() ? std::nullopt : placeCalled(text))
        asked = *answer;
}
