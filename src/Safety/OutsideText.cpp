#include "Safety/OutsideText.h"

#include "Platform/Expression.h"
#include "Platform/UnseenText.h"

#include <QUrl>

using namespace Qt::StringLiterals;

/// Longer than any indentation.
constexpr qsizetype longestBlank = 80;
constexpr qsizetype mostBlankLines = 8;

QString OutsideText::oneLine(const QString &text)
{
    return UnseenText::removed(text);
}

QString OutsideText::severalLines(const QString &text)
{
    return UnseenText::removed(text, UnseenText::Lines::Several);
}

static bool isPlainBlank(char32_t character)
{
    return character == U' ' || character == U'\t' || character == U'\n';
}

static QString spelledOutBlank(const QList<uint> &blank)
{
    if (blank.size() > longestBlank || blank.count(U'\n') > mostBlankLines)
        return u"<%1 blank characters>"_s.arg(blank.size());
    QString shown;
    for (const char32_t character : blank)
        shown += isPlainBlank(character) ? QString(QChar(char16_t(character)))
                                         : QString::asprintf("<U+%04X>", unsigned(character));
    return shown;
}

static QString withPlainHosts(QString text)
{
    static const Expression host(
        uR"((?<=://|@)[\w\-]+\.[\w\-.]+)"
        // a part with a word in two alphabets, as a "github" with a Cyrillic letter
        uR"(|(?<![\w\-])(?=[\w\-]*(?:\p{Latin}[\p{Cyrillic}\p{Greek}]|[\p{Cyrillic}\p{Greek}]\p{Latin})))"
        uR"((?:(?<=\w\.)|(?=[\w\-]+\.\w))[\w\-]+)");
    for (const QRegularExpressionMatch &found : host->globalMatch(text)) {
        const QString plain = QString::fromLatin1(QUrl::toAce(found.captured()));
        if (plain.contains("xn--"_L1))
            text.replace(found.captured(), plain);
    }
    return text;
}

QString OutsideText::spelledOut(const QString &text)
{
    const QList<uint> characters = withPlainHosts(text).toUcs4();
    QString shown;
    for (qsizetype i = 0; i < characters.size();) {
        qsizetype end = i;
        while (end < characters.size() && (isPlainBlank(characters[end]) || UnseenText::isAt(characters, end)))
            ++end;
        shown += spelledOutBlank(characters.sliced(i, end - i));
        if (end < characters.size())
            shown += QChar::fromUcs4(characters[end]);
        i = end + 1;
    }
    return shown;
}
