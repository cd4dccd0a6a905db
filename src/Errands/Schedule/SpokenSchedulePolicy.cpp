/*
 * Holds the rules and wording for spoken schedules: limits on a delay, the next time of a repeat,
 * and the English phrases for lengths, moments and confirmations. The functions keep no state;
 * what they need of the present comes in as `now`. `confirmSpeak` and `refusal` start from a
 * request, while the formatting and counting functions also serve items already set. Day names
 * come from the C locale, so the phrases stay English whatever the system's language.
 */
#include "Errands/Schedule/SpokenSchedulePolicy.h"

#include <QLocale>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QString counted(qint64 number, const QString &unit)
{
    return (number == 1 ? u"%1 %2"_s : u"%1 %2s"_s).arg(number).arg(unit);
}

// Rounding up keeps a countdown from showing 0 seconds before its end: 2100 ms left gives 3 s. A
// moment already past gives 0.
std::chrono::seconds SpokenSchedulePolicy::timeLeft(const QDateTime &until, const QDateTime &now)
{
    return std::max(std::chrono::ceil<std::chrono::seconds>(std::chrono::milliseconds(now.msecsTo(until))), 0s);
}

// The order of the tests matters. Below a minute comes first, or 0 would read "0 hours"; whole
// hours come before whole minutes, or 7200 would read "120 minutes". So 5400 gives "90 minutes",
// 90 gives "1 minute and 30 seconds" and 3661 gives "1h 1m 1s".
QString SpokenSchedulePolicy::formatDurationForSpeech(std::chrono::seconds duration)
{
    const qint64 seconds = std::max(duration, 0s).count();
    if (seconds < 60)
        return counted(seconds, u"second"_s);
    if (seconds % 3600 == 0)
        return counted(seconds / 3600, u"hour"_s);
    if (seconds % 60 == 0)
        return counted(seconds / 60, u"minute"_s);
    if (seconds >= 3600)
        return u"%1h %2m %3s"_s.arg(seconds / 3600).arg(seconds / 60 % 60).arg(seconds % 60);
    return counted(seconds / 60, u"minute"_s) + " and "_L1 + counted(seconds % 60, u"second"_s);
}

QString SpokenSchedulePolicy::asASentence(const QString &label)
{
    return !label.isEmpty() && label.back().isLetterOrNumber() ? label + u'.' : label;
}

std::chrono::seconds SpokenSchedulePolicy::atLeastShortest(std::chrono::seconds delay)
{
    return std::max<std::chrono::seconds>(delay, 5s);
}

QDateTime SpokenSchedulePolicy::nextTime(const QDateTime &first, Repeat repeat, const QDateTime &now)
{
    // Days and months are added in local time, so a 09:00 reminder stays at 09:00 when the clocks
    // change.
    const QDateTime start = first.toLocalTime();
    // `first` itself is the answer while it lies ahead, unless a weekday repeat starts on a
    // weekend. For a monthly one from January 31, count 1 gives the last day of February and count
    // 2 gives March 31 again.
    QDateTime next = start;
    // Counted from the first one, or the 31st would become the 28th for good.
    for (int count = 1; next <= now || (repeat == Repeat::Weekday && next.date().dayOfWeek() > 5); ++count)
        next = repeat == Repeat::Month ? start.addMonths(count)
                                       : start.addDays(repeat == Repeat::Week ? 7 * count : count);
    return next;
}

static QString ordinal(int number)
{
    // 11, 12 and 13 take "th" in spite of their last digit, so a tens digit of 1 counts as 0: 11
    // gives "11th", 21 gives "21st". This holds below 100, enough for a day of the month.
    const int last = number / 10 == 1 ? 0 : number % 10;
    return QString::number(number) + (last == 1 ? u"st"_s : last == 2 ? u"nd"_s : last == 3 ? u"rd"_s : u"th"_s);
}

QString SpokenSchedulePolicy::formatRepeat(const QDateTime &first, Repeat repeat)
{
    const QDateTime start = first.toLocalTime();
    const QString unit =
        repeat == Repeat::Week ? QLocale::c().toString(start.date(), u"dddd") : Cases::rawValue(repeat);
    const QString day = repeat == Repeat::Month ? " on the "_L1 + ordinal(start.date().day()) : QString();
    return u"every %1 at %2"_s.arg(unit + day, start.toString(u"HH:mm"_s));
}

QString SpokenSchedulePolicy::confirmSpeak(const Add &request, const QDateTime &now)
{
    // A delay of exactly 24 hours is still spoken as a length; a longer one for a reminder or an
    // alarm becomes a day and a time.
    const bool isByTheClock = request.kind != Kind::Timer && (request.isMoment || request.delay > 24h);
    const QString when =
        isByTheClock ? formatMoment(now.addSecs(request.delay.count()), now) : formatDurationForSpeech(request.delay);
    const bool isSetFor = request.kind == Kind::Timer || request.label.isEmpty();
    // The link fits what follows: "Reminder today at 17:05: call Ann.", "Timer set for 5 minutes:
    // tea.", "Reminder in 10 minutes: call Ann."
    const QString link = isByTheClock ? u" "_s : isSetFor ? u" set for "_s : u" in "_s;
    return Cases::label(request.kind) + link + when
        + (request.label.isEmpty() ? u"."_s : ": "_L1 + asASentence(request.label));
}

std::optional<QString> SpokenSchedulePolicy::refusal(const Add &request, const QDateTime &now)
{
    // Compared as calendar dates, so a leap year needs no care; exactly one year ahead is still
    // accepted.
    if (now.addSecs(request.delay.count()) <= now.addYears(1))
        return std::nullopt;
    return u"Not set: %1s reach a year ahead. The calendar can hold it."_s.arg(Cases::rawValue(request.kind));
}

// Both moments must be in the same zone: their dates are compared and the time is printed as it
// stands. The year is added from 180 days ahead, where a weekday and date alone could be misread.
QString SpokenSchedulePolicy::formatMoment(const QDateTime &moment, const QDateTime &now)
{
    const qint64 days = now.date().daysTo(moment.date());
    const QString date = days < 180 ? u"dddd, MMMM d"_s : u"dddd, MMMM d, yyyy"_s;
    const QString day = days == 0 ? u"today"_s
        : days == 1               ? u"tomorrow"_s
        : days == -1              ? u"yesterday"_s
                                  : "on "_L1 + QLocale::c().toString(moment.date(), date);
    return u"%1 at %2"_s.arg(day, moment.toString(u"HH:mm"_s));
}
