/*
 * Finds characters that show nothing, and rewrites a text without them. `removed` settles line
 * breaks, tabs and blanks itself and puts only the rest to `isAt`. That in turn spares joiners and
 * style signs for which `shapesNeighbours` finds an effect on the characters beside them.
 * Neighbours are looked up in the source text, not in the result, so an earlier removal doesn't
 * change a later decision.
 */
#include "Platform/UnseenText.h"

#include <algorithm>

#include <unicode/uchar.h>

namespace {

constexpr char32_t joiner = 0x200D, nonJoiner = 0x200C;
constexpr char32_t textStyle = 0xFE0E, emojiStyle = 0xFE0F, keycap = 0x20E3;

bool isPicture(char32_t character)
{
    return u_hasBinaryProperty(UChar32(character), UCHAR_EXTENDED_PICTOGRAPHIC);
}

bool isLineBreak(char32_t character)
{
    return (character >= U'\n' && character <= U'\r') || character == 0x85 || character == 0x2028
        || character == 0x2029;
}

/// Whether a letter of a script that is written joined up, such as Arabic, joins the one after it or before it.
bool joinsNext(char32_t letter)
{
    const int type = u_getIntPropertyValue(UChar32(letter), UCHAR_JOINING_TYPE);
    return type == U_JT_DUAL_JOINING || type == U_JT_LEFT_JOINING;
}

bool joinsPrevious(char32_t letter)
{
    const int type = u_getIntPropertyValue(UChar32(letter), UCHAR_JOINING_TYPE);
    return type == U_JT_DUAL_JOINING || type == U_JT_RIGHT_JOINING;
}

bool shapesNeighbours(const QList<uint> &text, qsizetype index)
{
    const char32_t character = text[index];
    const char32_t before = index > 0 ? text[index - 1] : 0;
    // Gives 0 past the end, which is neither a letter nor a picture.
    const char32_t after = text.value(index + 1);
    // Digits aren't pictures: in "1", 0xFE0F, 0x20E3 the style sign stays because of the keycap
    // after it.
    if (character == emojiStyle || character == textStyle)
        return isPicture(before) || after == keycap;
    if (character != joiner && character != nonJoiner)
        return false;
    constexpr int virama = 9; // ends a consonant in Hindi and similar scripts, which may then join the next one
    if (u_getCombiningClass(UChar32(before)) == virama)
        return QChar::isLetter(after);
    // Without it the two letters would join; between others it changes nothing and may go.
    if (character == nonJoiner)
        return joinsNext(before) && joinsPrevious(after);
    // A picture can end in a style sign or a skin tone, so the joiner may follow one of these
    // instead.
    const bool followsPicture =
        isPicture(before) || before == emojiStyle || u_hasBinaryProperty(UChar32(before), UCHAR_EMOJI_MODIFIER);
    return followsPicture && isPicture(after);
}

} // namespace

bool UnseenText::isAt(const QList<uint> &text, qsizetype index)
{
    const char32_t character = text[index];
    if ((character > U' ' && character < 0x7F) || isPicture(character))
        return false;
    // Letters and signs that fonts draw as a blank.
    const bool isDrawnBlank = character == 0x2800 || character == 0xFFFC || character == 0x1D159 || character == 0x13441
        || character == 0x13442 || character == 0x16FE4;
    // Blanks count as unseen here, which is why `removed` handles them before it asks.
    const bool showsNothing = isDrawnBlank || !u_isprint(UChar32(character)) || QChar::isSpace(character)
        || u_hasBinaryProperty(UChar32(character), UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
    return showsNothing && !shapesNeighbours(text, index);
}

QString UnseenText::removed(const QString &text, Lines lines)
{
    if (std::ranges::all_of(text, [](QChar unit) { return unit >= u' ' && unit < u'\x7f'; }))
        return text;
    const bool areSeveral = lines == Lines::Several;
    // Whole code points, so that an emoji is one entry and not two surrogates.
    const QList<uint> characters = text.toUcs4();
    QString seen;
    seen.reserve(text.size());
    for (qsizetype i = 0; i < characters.size(); ++i) {
        const char32_t character = characters[i];
        if (isLineBreak(character)) {
            // In "\r\n" only the "\n" adds something, so the pair becomes one break or one blank.
            if (character != U'\r' || characters.value(i + 1) != U'\n')
                seen += areSeveral ? u'\n' : u' ';
        } else if (character == U'\t' && areSeveral) {
            seen += u'\t';
        } else if (QChar::isSpace(character)) {
            // Also takes the tab when the result is to be one line.
            seen += u' ';
        } else if (!isAt(characters, i)) {
            seen += QChar::fromUcs4(character);
        }
    }
    return seen;
}
