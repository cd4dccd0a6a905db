#pragma once

#include <QString>
#include <QStringList>

#include <algorithm>
#include <initializer_list>
#include <optional>

/// Text as people count it: a letter with its accents, a flag or a whole emoji family is one character.
/// `QString` itself counts units of memory, and cuts such characters in two.
namespace Text {

qsizetype count(QStringView text);
/// Quicker than counting: it stops at the limit.
bool isLongerThan(QStringView text, qsizetype characters);

QString first(const QString &text, qsizetype characters);
QString last(const QString &text, qsizetype characters);

/// A text of more than `limit` characters loses its end to a "…" and then has `limit` of them.
QString clipped(const QString &text, qsizetype limit);
/// A text of more than `limit` characters is cut to its first `kept` ones and a "…".
QString clipped(const QString &text, qsizetype limit, qsizetype kept);
/// Trimmed, on one line, then clipped.
QString clippedLine(const QString &text, qsizetype limit);

/// One entry for each character, to walk back and forth.
QStringList characters(const QString &text);

/// "open CODE" becomes "Open Code". A hyphen begins no new word.
QString capitalized(const QString &text);

/// Letter case counts, word boundaries do not: "pi" is in "api". An empty phrase is in no text.
template<typename Phrases = std::initializer_list<QStringView>>
bool containsAny(QStringView text, const Phrases &phrases)
{
    return std::any_of(std::begin(phrases), std::end(phrases),
                       [text](QStringView phrase) { return !phrase.isEmpty() && text.contains(phrase); });
}

template<typename Beginnings = std::initializer_list<QStringView>>
bool startsWithAny(QStringView text, const Beginnings &beginnings)
{
    return std::any_of(std::begin(beginnings), std::end(beginnings),
                       [text](QStringView beginning) { return text.startsWith(beginning); });
}

template<typename Words = std::initializer_list<QStringView>>
bool isAmong(QStringView word, const Words &words)
{
    return std::find(std::begin(words), std::end(words), word) != std::end(words);
}

/// Whether the word or phrase is there with no letter, digit or "_" on either side.
bool containsWord(QStringView text, QStringView word);

/// Digits from 0 to 9 after one sign at most; `QString::toLongLong` also takes blanks.
std::optional<qint64> toWholeNumber(QStringView text);

/// None if any byte is wrong; `QString::fromUtf8` hides that.
std::optional<QString> fromUtf8(QByteArrayView bytes);

} // namespace Text
