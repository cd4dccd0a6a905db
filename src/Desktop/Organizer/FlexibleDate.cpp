/*
 * Turns a written time into a date and time by trying three readings in order: words such as
 * "tomorrow 3pm", an ISO time stamp, then a date by pattern. Each reader returns an invalid
 * QDateTime for text it does not know, and the first valid result up to the year 9999 wins. The
 * caller's `now` supplies the current day, a missing year and the zone, so the result does not
 * depend on a clock read here.
 */
#include "Desktop/Organizer/FlexibleDate.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

#include <QLocale>
#include <QTimeZone>

using namespace Qt::StringLiterals;

/// An hour that summer time leaves out gives the one after it.
static QDateTime at(QDate day, QTime time, const QTimeZone &zone)
{
    // Where clocks jump from 2:00 to 3:00, 2:30 is not valid and becomes 3:30.
    const QDateTime exact(day, time, zone);
    return exact.isValid() ? exact : QDateTime(day, time.addSecs(3600), zone);
}

static QTime parseTimeOfDay(QString text)
{
    static const Expression clockTime(uR"(^([0-9]{1,2})(?::([0-9]{2}))?\s*(am|pm)?$)");
    const auto match = clockTime->match(text.remove(u' ').trimmed().toLower());
    if (!match.hasMatch())
        return {};
    // "12am" becomes 0 and "3pm" 15, while "12pm" and "15" stay as they are. A missing minute
    // group reads as 0.
    int hour = match.captured(1).toInt();
    if (match.captured(3) == "pm"_L1 && hour < 12)
        hour += 12;
    else if (match.captured(3) == "am"_L1 && hour == 12)
        hour = 0;
    return {hour, match.captured(2).toInt()};
}

static QDateTime afterSpan(const QString &span, const QDateTime &now)
{
    static const Expression number(uR"(\p{N}+)");
    // The cap keeps the products below small: a billion hours are 3.6 trillion seconds. Results
    // too far ahead are dropped later by the limit on the year.
    const auto count = Text::toWholeNumber(number->match(span).captured());
    if (!count || *count > 1'000'000'000)
        return {};
    if (span.contains("hour"_L1))
        return now.addSecs(*count * 3600);
    if (span.contains("min"_L1))
        return now.addSecs(*count * 60);
    return span.contains("day"_L1) ? now.addDays(*count) : QDateTime();
}

static QDateTime inWords(const QString &lower, const QDateTime &now)
{
    const QString word = lower.section(u' ', 0, 0);
    const QString rest = lower.section(u' ', 1);
    if (lower == "now"_L1)
        return now;
    if (word == "in"_L1)
        return afterSpan(rest, now);
    // A bare "tomorrow" means nine in the morning.
    const QTime time = rest.isEmpty() ? QTime(9, 0) : parseTimeOfDay(rest);
    if (!Text::isAmong(word, {u"today", u"tomorrow"}) || !time.isValid())
        return {};
    return at(now.date().addDays(word == "today"_L1 ? 0 : 1), time, now.timeZone());
}

static QDateTime asTimeStamp(const QString &text, const QTimeZone &zone)
{
    static const Expression stamp(uR"(\A\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d(?:\.\d+)?)?(Z|[+-]\d\d:\d\d)?\z)");
    const auto match = stamp->match(text);
    if (!match.hasMatch())
        return {};
    if (match.hasCaptured(1))
        return QDateTime::fromString(text, Qt::ISODate);
    // Read as UTC first, where no hour is skipped, so that the written wall time survives until
    // at() puts it into the zone.
    const QDateTime wallTime = QDateTime::fromString(text + u'Z', Qt::ISODate);
    return at(wallTime.date(), wallTime.time(), zone);
}

static QDateTime byPattern(const QString &text, const QDateTime &now)
{
    // The colon is required, or the 6 of "Mar 6" would be taken for an hour.
    static const Expression endsInTime(uR"((?i) (\d{1,2}:\d\d ?(?:am|pm)?)$)");
    const auto clock = endsInTime->match(text);
    const QTime time = clock.hasMatch() ? parseTimeOfDay(clock.captured(1)) : QTime(0, 0);
    const QString day = QString(text).remove(endsInTime);
    // "Mar 6" fits no pattern as it stands, but does once the current year is added. The C locale
    // keeps month names English whatever the user's language is.
    for (const QString &withYear : {day, u"%1 %2"_s.arg(day, QString::number(now.date().year()))}) {
        for (const QString &pattern : {u"yyyy-M-d"_s, u"M/d/yyyy"_s, u"MMM d yyyy"_s, u"MMMM d yyyy"_s}) {
            if (const QDate date = QLocale::c().toDate(withYear, pattern); date.isValid() && time.isValid())
                return at(date, time, now.timeZone());
        }
    }
    return {};
}

std::optional<QDateTime> MacProductivityService::parseFlexibleDate(const QString &text, const QDateTime &now)
{
    const QString trimmed = text.trimmed();
    for (const QDateTime &found :
         {inWords(trimmed.toLower(), now), asTimeStamp(trimmed, now.timeZone()), byPattern(trimmed, now)}) {
        if (found.isValid() && found.date().year() <= 9999)
            return found;
    }
    return std::nullopt;
}
