/*
 * Turns a phrase such as "tomorrow at 6" or "an hour and a half" into moments or a number of
 * seconds. meaningOf leads: it tries an ISO time stamp, writes number words as digits, tries a
 * span such as "in 2 hours", then cuts the day and after it the clock time out of the same string.
 * Whatever then remains besides link words means that the phrase is no time. An hour without its
 * half of the day can give two moments, of which parseFlexibleDate picks one. The cutting helpers
 * change the string they are given, so their order matters.
 */
#include "Language/SpokenTime.h"

#include "Language/DayNames.h"
#include "Language/SpokenDates.h"
#include "Platform/Expression.h"

#include <QTimeZone>

#include <cmath>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

#define ONES "(?:one|two|three|four|five|six|seven|eight|nine)"
// The optional ones behind the tens make "twenty five" a single number, 25; as two numbers it
// would be read as 20:05.
#define NUMBER                                                                            \
    "(?:(?:twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety)(?:[ -]" ONES ")?|" ONES \
    "|ten|eleven|twelve|thirteen|fourteen|fifteen|sixteen|seventeen|eighteen|nineteen)"

int SpokenTime::numberNamed(const QString &words)
{
    static const QStringList names =
        u"one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen "
        "eighteen nineteen twenty thirty forty fifty sixty seventy eighty ninety"_s.split(u' ');
    int sum = 0;
    for (const QString &word : words.toLower().replace(u'-', u' ').split(u' ')) {
        const int place = int(names.indexOf(word)) + 1;
        // Up to "twenty" at place 20, the place is the value. From there each step is worth ten:
        // "thirty" is at 21, and (21 - 18) * 10 is 30. An unknown word has place 0 and adds
        // nothing.
        sum += place > 20 ? (place - 18) * 10 : place;
    }
    return sum;
}

/// Some recognizers write "ten minutes" and "at five thirty".
static QString withDigits(const QString &text)
{
    static const Expression number(uR"(\b()" NUMBER R"()\b(?: ()" NUMBER R"()\b)?)");
    QString said = text.simplified().toLower();
    // Each replacement shifts what follows, so the search starts over; it ends because digits no
    // longer match. "five thirty" becomes "5:30", and "ten five" becomes "10:05".
    for (auto match = number->match(said); match.hasMatch(); match = number->match(said)) {
        QString digits = QString::number(SpokenTime::numberNamed(match.captured(1)));
        if (match.hasCaptured(2))
            digits += u":%1"_s.arg(SpokenTime::numberNamed(match.captured(2)), 2, 10, QChar(u'0'));
        said.replace(match.capturedStart(), match.capturedLength(), digits);
    }
    return said;
}

// The fractions are asked for before the article, since "a quarter of an" begins with "a" too and
// would count as 1.
static double amountOf(const QString &words)
{
    return words.contains("half"_L1)   ? 0.5
        : words.contains("quarter"_L1) ? 0.25
        : words.startsWith(u'a')       ? 1
                                       : QString(words).replace(u',', u'.').toDouble();
}

// Each part has to begin exactly where the one before ended, so one unknown word anywhere makes
// the whole text no duration.
std::optional<std::chrono::seconds> SpokenTime::durationSeconds(const QString &text)
{
    // "2h", "half an hour", "an hour and a half", "1,5 hours"
    static const Expression part(
        uR"((?x) (?:,[ ]|[ ])? (?:and[ ])? (\d+(?:[.,]\d+)? | half[ ]an? | a[ ]quarter[ ]of[ ]an | an?) (?:[ ]and[ ]a[ ](half|quarter))?)"
        R"([ -]? (s(?:ec(?:ond)?s?)? | m(?:in(?:ute)?s?)? | h(?:(?:ou)?rs?)? | days? | weeks? | fortnights?) (?![a-z]))"
        R"((?:[ ]and[ ]a[ ](half|quarter)(?![ ]))?)");
    static const Expression bareMinutes(uR"((?<=\dh|hour|hours) ?([0-5]?\d)$)"); // "1 hour 30"
    static const Expression thousands(uR"((?<=\d),(?=\d{3}(?!\d)))"); // "1,500 seconds"
    // The commas of thousands go first, or "1,500 seconds" would be 1.5 seconds. A last number
    // behind hours gets its unit here: "2h15" becomes "2h 15m".
    const QString said = withDigits(text).remove(thousands).replace(bareMinutes, u" \\1m"_s);
    double sum = 0, unitBefore = 1e9; // "5 minutes and 10 minutes" are two
    for (qsizetype at = 0; at < said.size();) {
        const auto match =
            part->match(said, at, QRegularExpression::NormalMatch, QRegularExpression::AnchorAtOffsetMatchOption);
        // The first letter tells the units apart, and a fortnight is what remains. A failed match
        // ends up there too, and the check below turns it away.
        const QChar sign = match.captured(3).isEmpty() ? QChar() : match.captured(3).front();
        const double unit = sign == u's' ? 1
            : sign == u'm'               ? 60
            : sign == u'h'               ? 3600
            : sign == u'd'               ? 86'400
            : sign == u'w'               ? 7 * 86'400
                                         : 14 * 86'400;
        if (!match.hasMatch() || unit >= unitBefore)
            return std::nullopt;
        const auto more = [&match](int group) {
            return match.hasCaptured(group) ? amountOf(match.captured(group)) : 0;
        };
        // Groups 2 and 4 are the fraction before and behind the unit: "2 and a half hours" is (2 +
        // 0.5) * 3600 = 9000, "an hour and a half" is (1 + 0.5) * 3600 = 5400.
        sum += (amountOf(match.captured(1)) + more(2) + more(4)) * unit;
        unitBefore = unit;
        at = match.capturedEnd();
    }
    // An empty text arrives here with a sum of 0 and is no duration.
    return sum >= 1 && sum < 1e9 ? std::optional(std::chrono::seconds(std::llround(sum))) : std::nullopt;
}

/// An hour that summer time leaves out gives the one after it.
static QDateTime at(QDate day, QTime time, const QTimeZone &zone)
{
    const QDateTime exact(day, time, zone);
    return exact.isValid() ? exact : QDateTime(day, time.addSecs(3600), zone);
}

// Cuts the first match out and leaves a space, so that its neighbours don't grow together. The
// returned match still holds the text from before the change, so its captures stay readable.
static QRegularExpressionMatch take(QString &text, const QRegularExpression &form)
{
    auto match = form.match(text);
    if (match.hasMatch())
        text.replace(match.capturedStart(), match.capturedLength(), u" "_s);
    return match;
}

/// Invalid if there is no such day. Weekdays are counted from `firstWeekday` on.
static std::optional<QDate> takeDay(QString &text, QDate today, QDate firstWeekday)
{
    // "Tonight" and "this morning" are only looked ahead at: they mean today, but the words stay
    // in the text, where takeClock needs them for the hour.
    static const Expression near(
        uR"(\b(?:(?:the )?(day after tomorrow)|(tomorrow)|today|(?=tonight|this (?:morning|afternoon|evening)))\b)");
    static const Expression weekday(uR"(\b(?:(?:next|this) )?((?:mon|tues|wednes|thurs|fri|satur|sun)day)\b)");
    static const Expression dayOfMonth(uR"(\bon the (\d{1,2})(?:st|nd|rd|th)\b)");
    if (const auto match = take(text, near); match.hasMatch())
        return today.addDays(match.hasCaptured(1) ? 2 : match.hasCaptured(2) ? 1 : 0);
    const auto named = take(text, weekday);
    const int number = named.hasMatch() ? DayNames::weekday(named.captured(1)) : 0;
    if (const auto day = SpokenDates::takeDay(text)) {
        // Without a year, a date that is over or missing in this year moves to the next: "March 6"
        // said on March 10 is next year's. Today itself doesn't move.
        QDate date(day->year ? day->year : today.year(), day->month, day->day);
        if (!day->year && (!date.isValid() || date < today))
            date = QDate(today.year() + 1, day->month, day->day);
        return !number || date.dayOfWeek() == number ? date : QDate(); // "Friday, March 6"
    }
    if (const auto match = take(text, dayOfMonth); match.hasMatch())
        return SpokenDates::nextOfMonth(match.captured(1).toInt(), today);
    if (named.captured().startsWith("next"_L1))
        firstWeekday = SpokenDates::endOfWeek(today).addDays(1);
    // Counts 0 to 6 days forward, so the start itself can be the day. From a Thursday (4), Monday
    // (1) is (1 - 4 + 7) % 7 = 4 days off. No value means that no day was named, unlike an invalid
    // date.
    return number ? std::optional(firstWeekday.addDays((number - firstWeekday.dayOfWeek() + 7) % 7)) : std::nullopt;
}

/// "2026-03-06T15:00:00Z"
static QDateTime timeStamp(const QString &text, const QTimeZone &zone)
{
    static const Expression form(
        uR"((?i)\A(\d{4}-\d\d-\d\d)[T ](\d\d:\d\d(?::\d\d(?:\.\d+)?)?) ?(Z|[+-]\d\d:\d\d)?\z)");
    const auto match = form->match(text);
    const QString wallTime = match.captured(1) + u'T' + match.captured(2);
    if (match.hasCaptured(3))
        return QDateTime::fromString(wallTime + match.captured(3).toUpper(), Qt::ISODate);
    // Read as UTC only to get the date and time as written, which are then placed in `zone`.
    const QDateTime read = QDateTime::fromString(wallTime + u'Z', Qt::ISODate);
    return read.isValid() ? at(read.date(), read.time(), zone) : QDateTime();
}

namespace {

struct ClockTime
{
    // The hour goes up to 24, which is midnight at the end of the day.
    int hour = 0, minute = 0;
    bool isExact = true; ///< "at 5" may be either half of the day
};

struct PartOfDay
{
    QStringView name;
    int hour = 0; ///< that it means by itself
    // An hour said with this part of the day may not come before it: "3 in the evening" gives 15,
    // less than 16, and is refused.
    int earliest = 0;
};

} // namespace

/// Takes the time of day out of the text, if there is such a time.
static std::optional<ClockTime> takeClock(QString &text)
{
    static constexpr PartOfDay partsOfDay[] = {
        {u"morning", 9, 1}, {u"afternoon", 15, 12}, {u"evening", 20, 16}, {u"night", 20, 18}};
    static const Expression part(uR"(\b(?:in the |this |at |to)?(morning|afternoon|evening|night)\b)");
    static const Expression named(uR"(\b(?:(noon|midday)|midnight)\b)");
    // "at 6", "6:30 pm", "6 o'clock"; not the end of "16:30"
    static const Expression digits(
        uR"((?x)(?<![\d:.])(?= (?:at|around)[ ]\d | \d+ (?: [:.]\d\d | [ ]?[ap]\.?m\b | [ ]?o'?clock ) ) (?: (?:at|around)[ ] )?)"
        R"((\d{1,2}) (?:[:.](\d\d))? (?![\d:%]) (?: [ ]?([ap])\.?m\b\.? | [ ]?o'?clock )?)");
    const QString partName = take(text, part).captured(1);
    const auto *const during =
        std::ranges::find_if(partsOfDay, [&partName](const PartOfDay &each) { return each.name == partName; });
    const bool hasPart = during != std::end(partsOfDay);
    if (const auto match = take(text, named); match.hasMatch())
        return ClockTime{match.hasCaptured(1) ? 12 : 24};
    const auto match = digits->match(text);
    if (!match.hasMatch())
        return hasPart ? std::optional(ClockTime{during->hour}) : std::nullopt;
    int hour = match.captured(1).toInt();
    const int minute = match.captured(2).toInt();
    const QString half = match.captured(3);
    const bool isEarly = half == "a"_L1 || (half.isEmpty() && partName == "morning"_L1);
    // Hours over 12 and a leading 0, as in "06:30", are read by the 24-hour clock and leave
    // nothing open.
    const bool isExact = hasPart || !half.isEmpty() || hour > 12 || match.captured(1).startsWith(u'0');
    // The remainder makes 12 the zero of its half: "12 am" is 0, "12 pm" is 0 + 12 = 12, "6 in the
    // evening" is 6 + 12 = 18.
    if (isExact && hour <= 12 && (hasPart || !half.isEmpty()))
        hour = hour % 12 + (isEarly ? 0 : 12);
    // Refused digits stay in the text, where meaningOf finds them left over and gives no moments.
    if (!QTime::isValid(hour, minute, 0) || (hasPart && hour < during->earliest))
        return std::nullopt;
    text.remove(match.capturedStart(), match.capturedLength());
    return ClockTime{hour, minute, isExact};
}

SpokenTime::Meaning SpokenTime::meaningOf(const QString &text, const QDateTime &now, const QDateTime &from)
{
    static const Expression fromNow(uR"(\A(.+) from now\b)"), span(uR"(\Ain (.+?)( at .+)?\z)");
    static const Expression inDays(uR"((?:day|week|fortnight)s?\z)");
    static const Expression linkWords(uR"(\b(?:at|on)\b|[\s,.])"), hourOfDay(uR"(\b(today|tomorrow) (?=\d{1,2}\z))");
    static const Expression switchedOn(uR"(\bon (?:at|to(?:day|night|morrow))\b)"); // "turn the oven on at 5"
    if (const QDateTime stamp = timeStamp(text.trimmed(), now.timeZone()); stamp.isValid())
        return {{stamp}};
    QString rest = withDigits(text).replace(fromNow, u"in \\1"_s);
    if (rest == "now"_L1)
        return {{now}};
    // Without this check "on" would be dropped as a link word below, and "on at 5" would pass for
    // "at 5".
    if (rest.contains(switchedOn))
        return {};
    rest.replace(hourOfDay, u"\\1 at "_s); // "Friday 16" may be the day of a month

    std::optional<QDate> day;
    const auto later = span->match(rest);
    if (const auto length = durationSeconds(later.captured(1))) {
        // Whole days are added on the calendar and so keep the clock time across a change to
        // summer time, while hours are added as elapsed seconds. Only days may have a clock time
        // behind them: "in 2 hours at 5" is no time.
        const bool isInDays = inDays->match(later.captured(1)).hasMatch() && *length % 24h == 0s;
        const QDateTime end = isInDays ? now.addDays(*length / 24h) : now.addSecs(length->count());
        if (!later.hasCaptured(2))
            return {{end}};
        if (!isInDays)
            return {};
        day = end.date();
        rest = later.captured(2);
    } else {
        // This has to run before takeClock, which removes "tonight" and with it the sign that
        // today is meant. Unless `from` is later than `now`, weekdays count from tomorrow, so
        // "Friday" said on a Friday is a week off.
        day = takeDay(rest, now.date(), from > now ? from.date() : now.date().addDays(1));
    }
    const auto clock = takeClock(rest);
    if (!rest.remove(linkWords).isEmpty() || (!day && !clock) || (day && !day->isValid()))
        return {};

    const auto [hour, minute, isExact] = clock.value_or(ClockTime{9});
    const QDate first = day.value_or(from.date());
    // Hours beyond 23 carry over to later days: 29 is 5 o'clock on the day after `first`.
    const auto moment = [&, minute = minute](int hour) {
        return ::at(first.addDays(hour / 24), {hour % 24, minute}, now.timeZone());
    };
    Meaning meaning{.isOnOtherDay = first != from.date(), .isWholeDay = !clock};
    // A named day keeps its hour even if that is over. Without one, 18:00 counted from 19:00
    // becomes hour 42, which is 18:00 on the next day.
    if (isExact)
        meaning.moments << (day || moment(hour) > from ? moment(hour) : moment(hour + 24));
    // An open hour is tried every 12 hours: "at 5" from 16:00 on skips 5 and takes 17 and 29. A
    // named day stops at 24, so "today at 5" may leave one moment, or none once 17:00 is over.
    for (int half = hour % 12; !isExact && half < (day ? 24 : 48) && meaning.moments.size() < 2; half += 12) {
        if (moment(half) > from)
            meaning.moments << moment(half);
    }
    return meaning;
}

std::optional<QDateTime> SpokenTime::parseFlexibleDate(const QString &text, const QDateTime &now, const QDateTime &from)
{
    const Meaning meaning = meaningOf(text, now, from);
    if (meaning.moments.isEmpty())
        return std::nullopt;
    const QDateTime next = meaning.moments.first();
    // From 4:00 on, "at 6" is two hours off and stays 6:00. From 22:00 on, the first moment is
    // 6:00, eight hours off and before 7:00, so the last one, 18:00, is taken. A single moment is
    // both first and last.
    const bool isNear = !meaning.isOnOtherDay && from.secsTo(next) < 3 * 3600;
    const bool isInDaytime = next.time() >= QTime(7, 0) && next.time() <= QTime(23, 0);
    return isNear || isInDaytime ? next : meaning.moments.last();
}
