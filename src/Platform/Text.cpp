/*
 * Counts, cuts and splits text by the characters that a reader sees, while sizes and positions
 * inside are in UTF-16 units. `CharacterEnds` does the stepping: each end it returns is the start
 * for the next call. `sizeOfFirst` turns a number of characters into a number of units, and the
 * functions that cut or clip rely on it, so they don't split a character. Words, letter case and
 * numbers are checked unit by unit instead.
 */
#include "Platform/Text.h"

#include "Platform/UnseenText.h"

#include <unicode/ubrk.h>

using namespace Qt::StringLiterals;

namespace {

/// Finds where characters end. The library's analysis begins only at the first one that may have several parts.
/// `QTextBoundaryFinder` won't do: it tears flags apart that follow an emoji, and emoji that follow Thai or Hindi.
class CharacterEnds
{
public:
    explicit CharacterEnds(QStringView text) : m_text(text) {}
    ~CharacterEnds() { ubrk_close(m_breaks); }
    // A copy would close the same iterator a second time.
    CharacterEnds(const CharacterEnds &) = delete;
    CharacterEnds &operator=(const CharacterEnds &) = delete;

    /// `start` is the end of the character before.
    qsizetype after(qsizetype start)
    {
        // The next unit matters as well: "e" before the accent 0x301 is no character by itself, so
        // the library decides. Past the end counts as alone, which lets the last letter pass.
        if (isAlone(start) && isAlone(start + 1))
            return start + 1;
        if (!m_breaks) {
            UErrorCode status = U_ZERO_ERROR;
            // Opened once at most for each object. The iterator reads the text in place, so the
            // text must outlive it.
            m_breaks = ubrk_open(UBRK_CHARACTER, "", m_text.utf16(), int32_t(m_text.size()), &status);
        }
        return ubrk_following(m_breaks, int32_t(start));
    }

private:
    /// Latin letters, digits and the usual punctuation, each of which is a character by itself.
    bool isAlone(qsizetype index) const
    {
        if (index >= m_text.size())
            return true;
        const char16_t unit = m_text[index].unicode();
        // "\r" is left out because "\r\n" is one character. The second range has dashes and curly
        // quotes, and begins after the joiner 0x200D.
        return (unit < 0x300 && unit != u'\r') || (unit >= 0x2010 && unit < 0x2060);
    }

    QStringView m_text;
    UBreakIterator *m_breaks = nullptr;
};

qsizetype sizeOfFirst(QStringView text, qsizetype characters)
{
    // Each character has at least one unit, so a text with no more units than that needs no walk.
    if (text.size() <= characters)
        return text.size();
    CharacterEnds ends(text);
    qsizetype size = 0;
    for (; characters > 0 && size < text.size(); --characters)
        size = ends.after(size);
    return size;
}

bool isPartOfWord(QChar character)
{
    return character.isLetterOrNumber() || character.isMark() || character == u'_';
}

} // namespace

qsizetype Text::count(QStringView text)
{
    CharacterEnds ends(text);
    qsizetype characters = 0;
    for (qsizetype end = 0; end < text.size(); end = ends.after(end))
        ++characters;
    return characters;
}

bool Text::isLongerThan(QStringView text, qsizetype characters)
{
    return sizeOfFirst(text, characters) < text.size();
}

QString Text::first(const QString &text, qsizetype characters)
{
    return text.left(sizeOfFirst(text, characters));
}

QString Text::last(const QString &text, qsizetype characters)
{
    // For the last 2 of "abcde", 5 - 2 = 3 characters are skipped, which leaves "de". If more are
    // wanted than there are, the number to skip is negative and the whole text stays.
    return text.mid(sizeOfFirst(text, count(text) - std::max<qsizetype>(characters, 0)));
}

QString Text::clipped(const QString &text, qsizetype limit)
{
    return clipped(text, limit, limit - 1);
}

QString Text::clipped(const QString &text, qsizetype limit, qsizetype kept)
{
    return isLongerThan(text, limit) ? first(text, kept) + u'…' : text;
}

QString Text::clippedLine(const QString &text, qsizetype limit)
{
    // Unseen characters go first: they could shield blanks from the trimming, and would count
    // towards the limit.
    return clipped(UnseenText::removed(text).trimmed(), limit);
}

QStringList Text::characters(const QString &text)
{
    QStringList list;
    CharacterEnds ends(text);
    for (qsizetype start = 0, end = 0; start < text.size(); start = end) {
        end = ends.after(start);
        list << text.sliced(start, end - start);
    }
    return list;
}

QString Text::capitalized(const QString &text)
{
    QString result = text.toLower();
    for (qsizetype i = 0; i < result.size(); ++i) {
        if (i == 0 || result.at(i - 1).isSpace())
            result[i] = result.at(i).toUpper();
    }
    return result;
}

bool Text::containsWord(QStringView text, QStringView word)
{
    if (word.isEmpty())
        return false;
    // A hit inside a longer word doesn't end the search: in "concat cat" the first "cat" follows a
    // letter, the second one counts.
    for (qsizetype start = text.indexOf(word); start >= 0; start = text.indexOf(word, start + 1)) {
        const qsizetype end = start + word.size();
        if ((start == 0 || !isPartOfWord(text[start - 1])) && (end == text.size() || !isPartOfWord(text[end])))
            return true;
    }
    return false;
}

std::optional<QString> Text::fromUtf8(QByteArrayView bytes)
{
    if (!bytes.isValidUtf8())
        return std::nullopt;
    return QString::fromUtf8(bytes);
}

std::optional<qint64> Text::toWholeNumber(QStringView text)
{
    const QStringView digits = text.startsWith(u'+') || text.startsWith(u'-') ? text.sliced(1) : text;
    bool isNumber = false;
    const qint64 number = text.toLongLong(&isNumber);
    // Refuses " 12", which the conversion accepts. An empty text has no wrong digit, but has
    // already failed to convert, as has a number too large for 64 bits.
    isNumber &= std::ranges::all_of(digits, [](QChar unit) { return unit >= u'0' && unit <= u'9'; });
    return isNumber ? std::optional(number) : std::nullopt;
}
