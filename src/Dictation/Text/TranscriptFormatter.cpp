/*
 * Runs dictated text through fixed steps, each on the result of the one before: plain characters,
 * hesitations, repeated words, spacing around marks, gaps between sentences, capitals. Capitals
 * come last because they depend on where sentences begin, which the earlier steps can still
 * change. The layout rules run several times on the way, since cutting words and marks leaves
 * blanks behind.
 */
#include "Dictation/Text/TranscriptFormatter.h"

#include "Dictation/Text/DottedToken.h"
#include "Dictation/Text/Letters.h"
#include "Dictation/Text/SentenceSpacing.h"
#include "Dictation/Text/Tables/FormatterRules.h"

using namespace Qt::StringLiterals;

static QString normalizeCharacters(QString text)
{
    // The pair goes first, or each "\r\n" would become two line breaks. A lone "\r" left here
    // would later pass for a blank.
    text.replace("\r\n"_L1, "\n"_L1).replace(u'\r', u'\n').replace(u'\u00A0', u' ');
    return text.remove(u'\u200B').remove(u'\uFEFF');
}

QString TranscriptFormatter::normalizeLayout(const QString &text)
{
    return TextRule::applyAll(FormatterRules::layout, text).trimmed();
}

static QString fixPunctuationSpacing(const QString &text)
{
    QString joined;
    qsizetype copied = 0;
    for (const QRegularExpressionMatch &space : FormatterRules::spaceBeforePunctuation->globalMatch(text)) {
        // Keeps the blank in "open .env". `copied` isn't moved, so the blank comes along with the
        // next piece.
        if (DottedToken::beginsWithDotfile(QStringView(text).sliced(space.capturedEnd())))
            continue;
        joined += text.sliced(copied, space.capturedStart() - copied);
        copied = space.capturedEnd();
    }
    return TranscriptFormatter::normalizeLayout(
        TextRule::applyAll(FormatterRules::punctuationSpacing, joined + text.sliced(copied)));
}

static QString capitalizeSentences(const QString &text)
{
    const QStringList characters = Text::characters(text);
    QString result;
    bool capitalizesNext = true;
    for (qsizetype i = 0; i < characters.size(); ++i) {
        const QString &character = characters[i];
        if (capitalizesNext && Letters::isLetter(character)) {
            // A version token stays as it is but uses up the capital all the same, or the next
            // letter would be raised instead.
            result += SentenceSpacing::isVersionToken(i, characters) ? character : character.toUpper();
            capitalizesNext = false;
            continue;
        }
        result += character;
        if (character == u"\n" || SentenceSpacing::isSentenceBoundary(characters, i))
            capitalizesNext = true;
        else if (character == u"." || character == u"," || Letters::isNumber(character)) // "5 files changed"
            capitalizesNext = false;
    }
    return FormatterRules::loneI.applied(result);
}

QString TranscriptFormatter::format(const QString &text)
{
    const QString whole = FormatterRules::repeatedWord.applied(restripCoreFillers(normalizeCharacters(text)));
    const QString written = fixPunctuationSpacing(whole);
    return capitalizeSentences(SentenceSpacing::spaceSentenceBoundaries(written)).trimmed();
}
