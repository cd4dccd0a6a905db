#pragma once

#include <QDateTime>
#include <QLocale>
#include <QTimeZone>

#include <cstdlib>

/// Dates in sentences: short, with the month as a word.
namespace DateText {

/// "Mar 6, 2026"
inline QString day(QDate date, const QLocale &locale = {})
{
    return locale.toString(date, u"MMM d, yyyy");
}

/// "3:30 PM"
inline QString clock(QTime time, const QLocale &locale = {})
{
    return locale.toString(time, locale.timeFormat(QLocale::ShortFormat).remove(QLatin1StringView(":ss")));
}

/// "Mar 6, 2026 at 3:30 PM", in the zone that `time` has.
inline QString moment(const QDateTime &time, const QLocale &locale = {})
{
    return day(time.date(), locale) + QLatin1StringView(" at ") + clock(time.time(), locale);
}

/// For a language model, which knows no other clock: "Now: Friday, 6 March 2026, 15:30 (Europe/Berlin, UTC+01:00)".
inline QString present(const QDateTime &now)
{
    const QDateTime local = now.toLocalTime();
    const int offset = local.offsetFromUtc() / 60;
    return QStringLiteral("Now: %1 (%2, UTC%3)") // QTimeZone would make a calendar for the last two, which takes long
        .arg(QLocale::c().toString(local, u"dddd, d MMMM yyyy, HH:mm"),
             QString::fromUtf8(QTimeZone::systemTimeZoneId()),
             QString::asprintf("%c%02d:%02d", offset < 0 ? '-' : '+', std::abs(offset) / 60, std::abs(offset) % 60));
}

} // namespace DateText
