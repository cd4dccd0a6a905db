#pragma once

#include <QDateTime>
#include <QList>
#include <QString>

#include <chrono>
#include <optional>

/// Times as people say them and brains write them, in texts that are nothing else.
namespace SpokenTime {

/// Up to 99. Words that are no number count as 0.
int numberNamed(const QString &words);
/// "2h 15m", "an hour and a half", "ten minutes"
std::optional<std::chrono::seconds> durationSeconds(const QString &text);

/// What a time may mean.
struct Meaning
{
    QList<QDateTime> moments = {}; ///< none if it is no time; two for "at 6", which comes in both halves of the day
    bool isOnOtherDay = false; ///< "tomorrow at 6"
    bool isWholeDay = false; ///< "tomorrow"
};

/// "Tomorrow at 6", "Friday noon", "in 3 days at 10am", "tonight", ISO 8601; even if it is over. A day alone means 9 o'clock.
/// A time of day is the next one after `from`.
Meaning meaningOf(const QString &text, const QDateTime &now, const QDateTime &from);
/// Of an event: "at 6" is in the daytime unless that hour is near.
std::optional<QDateTime> parseFlexibleDate(const QString &text, const QDateTime &now, const QDateTime &from);

} // namespace SpokenTime
