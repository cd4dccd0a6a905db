#pragma once

#include <QDateTime>
#include <QStringList>

#include <chrono>
#include <optional>

/// Times as people say them.
namespace SpokenTime {

/// Up to 99. Words that are no number count as 0.
int numberNamed(const QString &words);
/// Some recognizers write "ten minutes" and "at five thirty". Other numbers of the sentence stay words.
QString withDigits(const QString &text);
/// Of a text that is nothing else: "2h 15m", "an hour and a half", "2,5 hours".
std::optional<std::chrono::seconds> durationSeconds(const QString &text);
/// The next moment that fits "at 5", "tomorrow at 9" or "on January 5 at 9am". None if it could be either half of the day.
std::optional<QDateTime> momentNamed(const QString &text, const QDateTime &now);
/// Of a text that is nothing else, as brains write it, even if it is over: "Friday noon", "in 3 days at 10am", ISO 8601.
/// A day alone means 9 o'clock; a time of day or a weekday alone is the next one after `from`. None if it could be two
/// moments.
std::optional<QDateTime> parseFlexibleDate(const QString &text, const QDateTime &now, const QDateTime &from);

/// A sentence with one character in the place of each time that it names: in a `Phrase`, {duration} and {moment}.
class Marked
{
public:
    explicit Marked(const QString &sentence);

    const QString &text() const { return m_text; }
    /// A part of it with its times in words again.
    QString inWords(const QString &part) const;

private:
    QString m_text;
    QStringList m_times;
};

} // namespace SpokenTime
