#pragma once

#include "Platform/Text.h"

/// What sort of character a text begins with. An empty text begins with none.
namespace Letters {

inline char32_t firstCodePoint(QStringView text)
{
    if (text.size() > 1 && text[0].isHighSurrogate() && text[1].isLowSurrogate())
        return QChar::surrogateToUcs4(text[0], text[1]);
    return text.isEmpty() ? 0 : text[0].unicode();
}

inline bool isLetter(QStringView text)
{
    const char32_t point = firstCodePoint(text);
    return QChar::isLetter(point) || QChar::category(point) == QChar::Number_Letter;
}

inline bool isNumber(QStringView text)
{
    return QChar::isNumber(firstCodePoint(text));
}

inline bool isWhitespace(QStringView text)
{
    return QChar::isSpace(firstCodePoint(text));
}

inline bool isLowercase(QStringView text)
{
    return QChar::isLower(firstCodePoint(text));
}

inline bool isUppercase(QStringView text)
{
    return QChar::isUpper(firstCodePoint(text));
}

inline QString withFirstRaised(const QString &text)
{
    if (!isLowercase(text))
        return text;
    const QString first = Text::first(text, 1);
    return first.toUpper() + text.sliced(first.size());
}

inline qsizetype wordCount(const QString &text)
{
    const QString words = text.simplified();
    return words.isEmpty() ? 0 : words.count(u' ') + 1;
}

} // namespace Letters
