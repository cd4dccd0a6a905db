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

/// Of a log's end, to find a day in it that was busy, or has been followed by others.
inline constexpr qint64 bytesOfDays = 16'000'000;

QList<TimedLine> timedLines(const QString &updatesPath, qint64 maxBytes);
/// The last lines since then; none unless the user said one of those since then.
QList<TimedLine> linesInWindow(QList<TimedLine> lines, const QDateTime &windowStart, qsizetype limit);

/// Seconds or milliseconds since 1970, or an ISO 8601 time with its zone.
std::optional<QDateTime> parseTimestamp(const QJsonValue &value);

} // namespace DayRecapPolicy
