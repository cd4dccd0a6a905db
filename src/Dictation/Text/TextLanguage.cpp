/*
 * Looks each word up in two lists and compares the counts; a word in neither list counts only if
 * it has a foreign letter.
 */
#include "Dictation/Text/TextLanguage.h"

#include "Dictation/Text/Tables/LanguageWords.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

TextLanguage::Guess TextLanguage::guess(const QString &text)
{
    // A word with a period, slash or hyphen inside is a name.
    static const Expression word(uR"((?<![^\s"'(„“«])[\p{L}'’]+(?![^\s.,;:!?…"')”“»]|[.:]\S))");
    static const Expression foreignLetter(u"[ãõçßäöüáàâêíóôúéñ]");

    int english = 0, other = 0;
    for (const QRegularExpressionMatch &match : word->globalMatch(text)) {
        const QString found = match.captured().toLower().replace(u'’', u'\'');
        english += Text::isAmong(found, LanguageWords::english);
        other += Text::isAmong(found, LanguageWords::other) || foreignLetter->match(found).hasMatch();
    }
    // English has to be ahead: counts of 2 and 1 give English, 1 and 1 give Other, 0 and 0 give
    // Unclear.
    return english > other ? Guess::English : other > 0 ? Guess::Other : Guess::Unclear;
}
