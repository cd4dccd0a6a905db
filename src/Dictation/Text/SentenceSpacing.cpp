#include "Dictation/Text/SentenceSpacing.h"

#include "Dictation/Text/DottedToken.h"
#include "Dictation/Text/Letters.h"
#include "Dictation/Text/Tables/LanguageWords.h"
#include "Platform/Expression.h"

using namespace Letters;
using namespace Qt::StringLiterals;

namespace {

/// A character of a text with its neighbours.
struct Place
{
    const QStringList &characters;
    qsizetype index;

    /// Empty beyond the ends of the text.
    QString at(qsizetype offset) const { return characters.value(index + offset); }

    /// The run of characters that ends just before this one, and the one that begins just after it.
    QString before(bool (*belongs)(QStringView)) const
    {
        qsizetype start = index;
        while (start > 0 && belongs(characters[start - 1]))
            --start;
        return characters.sliced(start, index - start).join(QString());
    }

    qsizetype lengthAfter(bool (*belongs)(QStringView)) const
    {
        const auto start = characters.begin() + index + 1;
        return std::find_if_not(start, characters.end(), belongs) - start;
    }

    QString after(bool (*belongs)(QStringView)) const
    {
        return characters.sliced(index + 1, lengthAfter(belongs)).join(QString());
    }
    QString around(bool (*belongs)(QStringView)) const { return before(belongs) + at(0) + after(belongs); }
};

bool isOfWord(QStringView character)
{
    return !isWhitespace(character);
}

bool isOfToken(QStringView character)
{
    return character == u"." || DottedToken::isLabelCharacter(character);
}

bool isQueryQuestionMark(Place place)
{
    return Text::containsAny(place.around(isOfWord), {u"=", u":", u"/", u"@"});
}

/// The first period of "e.g." or "U.S.".
bool isInternalAbbreviationPeriod(Place place)
{
    return isLetter(place.at(-1)) && isLetter(place.at(1)) && !isLetter(place.at(2)) && !isNumber(place.at(2));
}

/// Whoever says "at 9 a.m. we deploy" goes on with the sentence, and a new one has its capital already.
bool endsAbbreviation(Place place)
{
    static const Expression initials(uR"(^(?:\p{L}\.)*\p{L}$)");
    return isWhitespace(place.at(1)) && initials->match(place.before(isOfToken)).hasMatch();
}

bool isStructuralPeriod(Place place)
{
    const bool neighborsAreDigits = isNumber(place.at(-1)) && isNumber(place.at(1));
    return place.at(1) == u"." || neighborsAreDigits || isInternalAbbreviationPeriod(place);
}

bool isContextPeriod(Place place)
{
    const bool wordHasGlueMark = Text::containsAny(place.around(isOfWord), {u"@", u"/", u"~", u":"});
    const bool callFollowsToken = place.at(place.lengthAfter(isOfToken) + 1) == u"(";
    return wordHasGlueMark || place.before(isOfWord).contains(u'?') || callFollowsToken;
}

bool periodEndsSentence(Place place)
{
    if (isStructuralPeriod(place) || endsAbbreviation(place) || isContextPeriod(place))
        return false;
    const QString token = place.around(isOfToken);
    const bool beginsDotfile = place.before(isOfToken).isEmpty() && DottedToken::beginsWithDotfile(token);
    return !beginsDotfile && !DottedToken::tokenProtectsPeriod(token)
        && !DottedToken::capitalizedWordStaysGlued(place.before(DottedToken::isLabelCharacter),
                                                   place.after(DottedToken::isLabelCharacter), token);
}

/// Whether its script puts no spaces between words.
bool joinsWords(QStringView character)
{
    switch (QChar::script(firstCodePoint(character))) {
    case QChar::Script_Thai:
    case QChar::Script_Lao:
    case QChar::Script_Myanmar:
    case QChar::Script_Khmer:
    case QChar::Script_Tibetan:
    case QChar::Script_Han:
    case QChar::Script_Hiragana:
    case QChar::Script_Katakana:
    case QChar::Script_Bopomofo: return true;
    default: return false;
    }
}

} // namespace

bool SentenceSpacing::needsSpaceBetween(const QString &dictated, const QString &next)
{
    const QString last = Text::last(dictated, 1), first = Text::first(next, 1);
    const bool endsWord = isLetter(last) || isNumber(last) || QStringView(u".!?…,;:)]}\"'”’»%").contains(last);
    const bool beginsWord = isLetter(first) || isNumber(first) || QStringView(u"([{\"“„«").contains(first);
    return !last.isEmpty() && !first.isEmpty() && endsWord && beginsWord && !joinsWords(last) && !joinsWords(first);
}

QString SentenceSpacing::fitted(const QString &before, const QString &text, const QString &after)
{
    static const Expression opensSingleQuote(uR"((^|[\s(\[{=:+])'$)"); // no apostrophe, but a text in code
    // Straight quotes look alike on both sides, and “ closes what „ has opened.
    QString line = before.section(u'\n', -1);
    const bool isQuoting = line.count(u'"') % 2 == 1;
    const bool isQuotingLow = line.count(u'„') > line.count(u'“');
    if (line.endsWith(u'“') && line.contains(u'„'))
        line.back() = u'”';
    const bool opensQuote = (isQuoting && before.endsWith(u'"')) || opensSingleQuote->match(line).hasMatch();
    const bool closesQuote = (isQuoting && after.startsWith(u'"')) || (isQuotingLow && after.startsWith(u'“'));
    QString fitted = text;
    if (needsSpaceBetween(line, text) && !opensQuote)
        fitted.prepend(u' ');
    if (needsSpaceBetween(text, after) && !closesQuote)
        fitted.append(u' ');
    return fitted;
}

/// Nobody can tell Apples from Anna, so only words that are no names lose the recognizer's capital.
static QString goingOn(const QString &text)
{
    static const Expression firstWord(uR"(^\p{Lu}(\p{Ll}|['’]\p{Ll})*(?![\p{L}\p{N}]|\.\S))"),
        staysLarge(uR"(^((I|May|Will)\b|New \p{Lu}))");
    const QString word = firstWord->match(text).captured().toLower().replace(u'’', u'\'');
    const bool isName = staysLarge->match(text).hasMatch()
        || !(Text::isAmong(word, LanguageWords::english) || Text::isAmong(word, LanguageWords::joining));
    return isName ? text : text.first(1).toLower() + text.sliced(1);
}

QString SentenceSpacing::withinSentence(const QString &before, const QString &text, const QString &replaced,
                                        const QString &after)
{
    // Editors of web pages and mails end in a no-break space, which "\h" is too.
    static const Expression hasBegun(uR"([^\s.!?…]\h*\z)"), goesOn(uR"(^\h*[\p{Ll}.,;:!?])"),
        wasGoneOnWith(uR"(^(\h+\p{Ll}|[.,;:!?]))"), // typed before the text has come
        hasNextWord(uR"(^\h*[\p{L}\p{N}])"), needsPeriod(uR"((\.|\b\p{L}\.\p{L})\.$)"),
        endsInWord(uR"([\p{L}\p{N},;]\h*\z)"), // not in the sign of a list
        hasSeveral(uR"(((?<!\b\p{Lu}|\b\p{Lu}\p{Ll}|\d)\.|[!?…])\s)"); // not "Dr. Novak" or "4. Januar"
    const QString former = replaced.trimmed();
    const bool replacesWord = !former.isEmpty() && former.back().isLetterOrNumber();
    const bool isWord = replacesWord || !text.contains(u' '); // one alone is no sentence
    const bool hasWordsAhead = replacesWord || hasBegun->match(before).hasMatch();
    const bool isWithin = wasGoneOnWith->match(after).hasMatch()
        || (hasWordsAhead && (goesOn->match(after).hasMatch() || (isWord && hasNextWord->match(after).hasMatch())));
    const bool keepsPeriod = !after.startsWith(u'.') && needsPeriod->match(text).hasMatch();
    const bool isOneSentence = text.endsWith(u'.') && !hasSeveral->match(text).hasMatch();
    const QString words = isWithin && isOneSentence && !keepsPeriod ? text.chopped(1) : text;
    return endsInWord->match(before).hasMatch() ? goingOn(words) : words;
}

QString SentenceSpacing::spaceSentenceBoundaries(const QString &text)
{
    if (!Text::containsAny(text, sentenceTerminators))
        return text;
    const QStringList characters = Text::characters(text);
    QString spaced;
    spaced.reserve(text.size() + 4);
    for (qsizetype i = 0; i < characters.size(); ++i) {
        spaced += characters[i];
        if (i + 1 < characters.size() && isLetter(characters[i + 1]) && isSentenceBoundary(characters, i))
            spaced += u' ';
    }
    return spaced;
}

bool SentenceSpacing::isSentenceBoundary(const QStringList &characters, qsizetype index)
{
    const Place place{characters, index};
    const QString character = place.at(0);
    if (character == u".")
        return periodEndsSentence(place);
    if (character == u"?")
        return !isQueryQuestionMark(place);
    return character == u"!" || character == u"…";
}

bool SentenceSpacing::isVersionToken(qsizetype start, const QStringList &characters)
{
    Place place{characters, start};
    if (place.at(0) != u"v" && place.at(0) != u"V")
        return false;
    for (int numbers = 1; isNumber(place.at(1)); ++numbers) {
        place.index += place.lengthAfter(isNumber) + 1;
        if (place.at(0) != u".")
            return numbers > 1;
    }
    return false;
}
