#pragma once

#include <QDateTime>
#include <QLocale>

/// Dates in sentences: short, with the month as a word.
namespace DateText {

/// "Mar 6, 2026"
inline QString day(QDate date, const QLocale &locale = {})
{
    return locale.toString(date, u"MMM d, yyyy");
}

/// "Mar 6, 2026 at 3:30 PM", in the zone that `time` has.
inline QString moment(const QDateTime &time, const QLocale &locale = {})
{
    const QString clock = locale.timeFormat(QLocale::ShortFormat).remove(QLatin1StringView(":ss"));
    return day(time.date(), locale) + QLatin1StringView(" at ") + locale.toString(time.time(), clock);
}

} // namespace DateText
