#include "Errands/Travel/TravelPlaces.h"

#include "Errands/Travel/TravelDates.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

constexpr struct Airport
{
    QStringView code, name;
    std::array<QStringView, 3> otherWords = {};

    TravelPlace place() const { return {code.toString(), name.toString()}; }
    QStringList words() const
    {
        QStringList all{name.toString().toLower()};
        for (const QStringView word : otherWords) {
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

template<typename Test>
std::optional<TravelPlace> firstWithWord(Test fits)
{
    for (const Airport &airport : airports) {
        if (std::ranges::any_of(airport.words(), fits))
            return airport.place();
    }
    return std::nullopt;
}

/// "La Guardia" and "La Paz" are not in Los Angeles.
QString withoutArticle(QString text)
{
    static const Expression article(
        uR"(\bla (?=(?:guardia|paz|coruña|crosse|palma|plata|rochelle|romana|serena|spezia)\b))");
    return text.remove(article);
}

bool beginsWithWord(const QString &text, const QString &word)
{
    return text.startsWith(word) && (text.size() == word.size() || !text[word.size()].isLetterOrNumber());
}

/// Up to three words after the first marker that has any.
QString capture(std::initializer_list<QStringView> markers, const QString &text)
{
    static const Expression separator(uR"([\s,.;?!]+)");
    const auto endsPhrase = [](const QString &word) {
        return TravelDates::isDateWord(word)
            || Text::isAmong(word,
                             {u"on", u"for", u"with", u"and", u"round", u"return", u"nonstop", u"people", u"adults",
                              u"from", u"to", u"one", u"one-way", u"round-trip", u"returning", u"leaving", u"in"});
    };
    for (const QStringView marker : markers) {
        const QStringList words = text.section(marker.toString(), 1).split(separator, Qt::SkipEmptyParts).mid(0, 3);
        QStringList phrase(words.begin(), std::ranges::find_if(words, endsPhrase));
        if (!phrase.isEmpty() && phrase.last() == "the"_L1) // "from the 3rd"
            phrase.removeLast();
        if (!phrase.isEmpty())
            return phrase.join(u' ');
    }
    return {};
}

/// A known place after the word, wherever that stands; else what the phrase names.
std::optional<TravelPlace> placeAfter(const QString &word, const QString &phrase, const QString &text)
{
    if (auto known = TravelPlaces::resolvePlace(phrase))
        return known;
    if (auto known = firstWithWord([&, text = withoutArticle(text)](const QString &place) {
            return Text::containsWord(text, word + u' ' + place);
        }))
        return known;
    // Without a code: that of the last trip must not stand for it.
    return phrase.isEmpty() ? std::nullopt : std::optional(TravelPlace{.name = Text::first(phrase, 24).trimmed()});
}

} // namespace

std::optional<TravelPlace> TravelPlaces::resolvePlace(const QString &text)
{
    const QString fragment = withoutArticle(text.trimmed().toLower());
    for (const Airport &airport : airports) {
        if (airport.code.compare(fragment, Qt::CaseInsensitive) == 0)
            return airport.place();
    }
    if (fragment == "se"_L1 || beginsWithWord(fragment, u"sea"_s))
        return airports[0].place();
    return firstWithWord([&fragment](const QString &word) {
        return beginsWithWord(fragment, word) || (fragment.size() > 2 && word.startsWith(fragment));
    });
}

TravelPlace TravelPlaces::typedPlace(const QString &text)
{
    return resolvePlace(text).value_or(TravelPlace{.name = text.trimmed()});
}

bool TravelPlaces::isAfter(std::initializer_list<QStringView> words, const QString &text)
{
    return std::ranges::any_of(words, [&text](QStringView word) {
        return text.contains(word) && firstWithWord([&](const QString &place) {
                   return Text::containsWord(text, word.toString() + u' ' + place);
               });
    });
}

void TravelPlaces::applyPlaces(const QString &utterance, TravelBrief &brief)
{
    const QString text = u' ' + utterance;
    const QString originPhrase = capture({u" from "}, text);
    if (const auto origin = placeAfter(u"from"_s, originPhrase, text))
        brief.origin = *origin;

    // Only in these forms is whatever follows "to" a place.
    QString phrase = capture({u"flight to ", u"flights to ", u"fly to "}, text);
    if (phrase.isEmpty() && !originPhrase.isEmpty())
        phrase = capture({u" from %1 to "_s.arg(originPhrase)}, text);
    const auto first = resolvePlace(capture({u" to ", u" toward ", u" towards "}, text));
    if (const auto destination = first ? first : placeAfter(u"to"_s, phrase, text))
        brief.destination = *destination;
}

QString TravelPlaces::withoutPlaces(QString text)
{
#define NAME \
    R"( (?:(?:the |an? )?(?!(?:the|an?|on|for|with|and|or|round|return|returning|nonstop|leaving|from|to|in|of|top|end|line|file|is|isn't|are|was|were|got|gets?|has|have|had|will|be|that|which|when|if|because|so|but|page|next|this|one|today|tomorrow|(?:mon|tues|wednes|thurs|fri|satur|sun)day|(?:jan|feb|mar|apr|jun|jul|aug|sep|oct|nov|dec)[a-z]*)\b)[\p{L}'.-]+){1,3})"
    static const Expression named(uR"(\b(?:from|(?:flights?|fly|trips?|tickets?|airfare|fares?) to)\b()" NAME ")");
    static const Expression destination(uR"(\bfrom to()" NAME ")");
#undef NAME
    static const QRegularExpression known = [] {
        QStringList words;
        for (const Airport &airport : airports)
            words << airport.words() << airport.code.toString().toLower();
        std::ranges::sort(words, std::ranges::greater(), &QString::size);
        for (QString &word : words)
            word = QRegularExpression::escape(word);
        return Expression::compile(u"\\b(to|towards?|from|and) (?:%1)\\b"_s.arg(words.join(u'|')));
    }();
    text = withoutArticle(text).replace(known, u"\\1"_s);
    for (const QRegularExpression &form : {QRegularExpression(named), QRegularExpression(destination)}) {
        while (true) {
            const auto match = form.match(text);
            if (!match.hasMatch())
                break;
            text.remove(match.capturedStart(1), match.capturedLength(1));
        }
    }
    return text;
}
