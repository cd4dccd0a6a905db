/*
 * Finds dates in English text and writes spoken days as numbers. A Day with year 0 is one whose
 * year was not said. takeDay() cuts one day out of the text, daysIn() repeats it until none is
 * left, and rangeIn() reads two days at once. withDates() goes the other way: it replaces words
 * such as "friday" by numeric dates in the order of the system's locale, which rangeIn() goes by
 * too.
 */
#include "Language/SpokenDates.h"

#include "Language/DayNames.h"
#include "Platform/Expression.h"

using namespace Qt::StringLiterals;
using namespace SpokenDates;

// MONTH, DAY and YEAR capture one group each, NUMERIC_DATE three and UNTIL none. The group numbers
// below count on that, so a new bracket in a piece has to be "(?:".
#define MONTH \
    R"((jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|jun(?:e)?|jul(?:y)?|aug(?:ust)?|sep(?:t(?:ember)?)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?))"
// "3", "3rd"
#define DAY R"(([0-9]{1,2})(?:st|nd|rd|th)?)"
// "6/3", "6-3-27"
#define NUMERIC_DATE R"(([0-9]{1,2})[/-]([0-9]{1,2})(?:[/-]([0-9]{2,4}))?)"
#define YEAR R"((?:,?\s+(20[2-9][0-9])\b)?)" // ", 2027"; 2000 is a price
#define UNTIL R"(\s*(?:through|thru|to|-|–|—)\s*)"

namespace {

bool isDayFirst(const QLocale &desktop)
{
    const QString format = desktop.dateFormat(QLocale::ShortFormat);
    return format.startsWith(u'd') && !format.contains("MMM"_L1); // without a language it has the month's name
}

Day numericDay(const QRegularExpressionMatch &match, int firstGroup, bool isDayFirst)
{
    // The flag counts as 0 or 1: for "6/3" with the day first, the month is the second group, 3,
    // and the day the first, 6. A year "27" becomes 2027, while a missing one stays 0.
    const int year = match.captured(firstGroup + 2).toInt();
    return {match.captured(firstGroup + isDayFirst).toInt(), match.captured(firstGroup + !isDayFirst).toInt(),
            match.hasCaptured(firstGroup + 2) && year < 100 ? year + 2000 : year};
}

Range daysOf(const QString &month, const QString &firstDay, const QString &lastDay, const QString &year)
{
    const Day first{DayNames::month(month), firstDay.toInt(), year.toInt()};
    Day last{first.month, lastDay.toInt(), first.year};
    // "june 28 to 3" ends on 3 July, and after December comes 12 % 12 + 1 = 1.
    if (last.day < first.day)
        last.month = first.month % 12 + 1;
    // "dec 30 to 2, 2027" ends in 2028; a year that was not said stays 0.
    if (last.month < first.month && last.year)
        ++last.year;
    return {first, last};
}

} // namespace

std::optional<Range> SpokenDates::rangeIn(const QString &text)
{
    // "june 3 to 10", "6/3 - 6/10", "3rd to 10th of june"
    static const Expression monthFirst(uR"(\b)" MONTH R"(\s+)" DAY UNTIL R"((?:the\s+)?)" DAY R"(\b(?!/))" YEAR);
    static const Expression numeric(uR"(\b)" NUMERIC_DATE UNTIL NUMERIC_DATE R"(\b)");
    static const Expression monthLast(uR"(\b)" DAY UNTIL R"((?:the\s+)?)" DAY R"(\s+(?:of\s+)?)" MONTH R"(\b)" YEAR);
    const auto first = monthFirst->match(text);
    const auto numbers = numeric->match(text);
    const auto last = monthLast->match(text);
    const bool isDayBefore = isDayFirst(QLocale::system());
    // All three are built even if their expression found nothing: the days are 0 then, and
    // isPossible() has to drop them. The first pair that passes wins.
    for (const Range &range : {daysOf(first.captured(1), first.captured(2), first.captured(3), first.captured(4)),
                               Range(numericDay(numbers, 1, isDayBefore), numericDay(numbers, 4, isDayBefore)),
                               daysOf(last.captured(3), last.captured(1), last.captured(2), last.captured(4))}) {
        if (range.first.isPossible() && range.second.isPossible())
            return range;
    }
    return std::nullopt;
}

std::optional<Day> SpokenDates::takeDay(QString &text, const QLocale &desktop)
{
    // "june 3rd", "3 june 2027"; not the first half of "11:30 june 3rd"
    static const Expression named(uR"(\b(?:)" MONTH R"(\s+)" DAY R"(|(?<![:.]))" DAY R"(\s+(?:of\s+)?)" MONTH
                                  R"((?!\s+[0-9]{1,2}(?:st|nd|rd|th)?\b))\b)" YEAR);
    // "6/3", "2027-06-03"; not "1-2 stops"
    static const Expression numeric(
        uR"(\b(?:(20[0-9]{2})-)?)" NUMERIC_DATE
        R"(\b(?!\s*(?:stops?|layovers?|bags?|people|adults|passengers|hours?|days?|nights?|weeks?)\b))");
    const auto words = named->match(text);
    // Named days come before numeric ones wherever they stand: "6/3 or june 5" gives the fifth of
    // June first.
    const auto match = words.hasMatch() ? words : numeric->match(text);
    if (!match.hasMatch())
        return std::nullopt;
    text.replace(match.capturedStart(), match.capturedLength(), u", "_s);
    if (words.hasMatch()) {
        const auto [month, day] = match.hasCaptured(1) ? std::pair(1, 2) : std::pair(4, 3);
        return Day{DayNames::month(match.captured(month)), match.captured(day).toInt(), match.captured(5).toInt()};
    }
    // "2027-06-03" has its year in group 1 and is read month first in every locale.
    Day day = numericDay(match, 2, !match.hasCaptured(1) && isDayFirst(desktop));
    if (match.hasCaptured(1))
        day.year = match.captured(1).toInt();
    return day;
}

QList<Day> SpokenDates::daysIn(QString text)
{
    QList<Day> days;
    for (auto day = takeDay(text); day; day = takeDay(text)) {
        if (day->isPossible())
            days << *day;
    }
    return days;
}

QDate SpokenDates::nextOfMonth(int day, QDate from)
{
    // "The 3rd" said on 10 June is 3 July, while "the 10th" is that same day. A day the month
    // lacks, as 31 June, gives an invalid date, which withDates() passes over.
    const QDate month = day < from.day() ? from.addMonths(1) : from;
    return QDate(month.year(), month.month(), day);
}

QDate SpokenDates::endOfWeek(QDate today)
{
    return today.addDays(7 - today.dayOfWeek());
}

QString SpokenDates::withDates(const QString &text, QDate today, QDate last)
{
    static const Expression named(
        uR"((?<!\blast )(?<!\bevery )\b(?:(?:the )?(day after tomorrow)|(tomorrow)|today|tonight)"
        R"(|(?:(?:next|this) )?(mon|tue|wed|thu|fri|sat|sun)(?:s|nes|rs|ur)?day|(?:(?<=\bon )|^(?=the \w+$))the ([0-9]{1,2})(?:st|nd|rd|th))\b)"
        R"((?!'| next week\b|,? (?:of )?)" MONTH R"(\b))");
    const QString format = isDayFirst(QLocale::system()) ? u"d/M/yyyy"_s : u"M/d/yyyy"_s;
    QString dated;
    qsizetype end = 0;
    for (const QRegularExpressionMatch &match : named->globalMatch(text)) {
        QDate day = today.addDays(match.hasCaptured(1) ? 2 : match.hasCaptured(2) ? 1 : 0);
        if (match.captured().startsWith("next"_L1))
            last = std::max(last, endOfWeek(today));
        // Strictly after last: from Wednesday (3), "friday" (5) is (5 - 3 + 6) % 7 + 1 = 2 days
        // on, and "wednesday" 7. "next friday" counts from this week's Sunday (7) at the earliest:
        // (5 - 7 + 6) % 7 + 1 = 5.
        if (match.hasCaptured(3))
            day = last.addDays((DayNames::weekday(match.captured(3)) - last.dayOfWeek() + 6) % 7 + 1);
        else if (match.hasCaptured(4))
            day = nextOfMonth(match.captured(4).toInt(), last);
        // The words stay as they are: end has not moved, so the next piece copies them.
        if (!day.isValid())
            continue;
        // Each date is the start for the next one: in "friday to monday" it is the Monday after
        // that Friday.
        last = day;
        dated += text.sliced(end, match.capturedStart() - end) + day.toString(format);
        end = match.capturedEnd();
    }
    return dated + text.sliced(end);
}
