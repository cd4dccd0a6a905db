#pragma once

#include <QDateTime>
#include <QJsonValue>
#include <QList>

#include <optional>

/// Who said what and when, from the end of an agent's log. What takes a path reads the disk.
namespace DayRecapPolicy {

struct TimedLine
{
    bool isUser = false;
    QString text;
    QDateTime at;

    bool operator==(const TimedLine &) const = default;
};

/// How much of a log's end is read to find a busy day in it, or one that other days have followed.
inline constexpr qint64 bytesOfDays = 16'000'000;

QList<TimedLine> timedLines(const QString &updatesPath, qint64 maxBytes);
/// The last `limit` lines since `windowStart`; none if the user has said nothing since.
QList<TimedLine> linesInWindow(QList<TimedLine> lines, const QDateTime &windowStart, qsizetype limit);

/// Seconds or milliseconds since 1970, or an ISO 8601 time with its zone.
std::optional<QDateTime> parseTimestamp(const QJsonValue &value);

} // namespace DayRecapPolicy
