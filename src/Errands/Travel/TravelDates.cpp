#include "Errands/Travel/TravelDates.h"

#include "Errands/DayNames.h"
#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

#define MONTH \
    R"((jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|jun(?:e)?|jul(?:y)?|aug(?:ust)?|sep(?:t(?:ember)?)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?))"
#define DAY R"(([0-9]{1,2})(?:st|nd|rd|th)?)"
#define NUMERIC_DATE R"(([0-9]{1,2})[/-]([0-9]{1,2})(?:[/-]([0-9]{2,4}))?)"
#define YEAR R"((?:,?\s+(20[2-9][0-9])\b)?)" // 2000 is a price
#define UNTIL R"(\s*(?:through|thru|to|-|–|—)\s*)"

namespace {

/// As it was said.
struct Day
{
    int month = 0;
    int day = 0;
    int year = 0; ///< 0 if none was said

    bool isPossible() const { return month >= 1 && month <= 12 && day >= 1 && day <= 31; }
    /// June 31 is July 1.
    QDate in(int defaultYear) const { return QDate(year ? year : defaultYear, month, 1).addDays(day - 1); }
};

using Range = std::pair<Day, Day>;

Day numericDay(const QRegularExpressionMatch &match, int firstGroup)
{
    const int year = match.captured(firstGroup + 2).toInt();
    return {match.captured(firstGroup).toInt(), match.captured(firstGroup + 1).toInt(),
            match.hasCaptured(firstGroup + 2) && year < 100 ? year + 2000 : year};
}

Range daysOf(const QString &month, const QString &firstDay, const QString &lastDay, const QString &year)
{
    const Day first{DayNames::month(month), firstDay.toInt(), year.toInt()};
    Day last{first.month, lastDay.toInt(), first.year};
    if (last.day < first.day)
        last.month = first.month % 12 + 1;
    if (last.month < first.month && last.year)
        ++last.year;
    return {first, last};
}

std::optional<Range> matchRange(const QString &text)
{
    static const Expression monthFirst(uR"(\b)" MONTH R"(\s+)" DAY UNTIL R"((?:the\s+)?)" DAY R"(\b(?!/))" YEAR);
    static const Expression numeric(uR"(\b)" NUMERIC_DATE UNTIL NUMERIC_DATE R"(\b)");
    static const Expression monthLast(uR"(\b)" DAY UNTIL R"((?:the\s+)?)" DAY R"(\s+(?:of\s+)?)" MONTH R"(\b)" YEAR);
    const auto first = monthFirst->match(text);
    const auto numbers = numeric->match(text);
    const auto last = monthLast->match(text);
    for (const Range &range : {daysOf(first.captured(1), first.captured(2), first.captured(3), first.captured(4)),
                               Range(numericDay(numbers, 1), numericDay(numbers, 4)),
                               daysOf(last.captured(3), last.captured(1), last.captured(2), last.captured(4))}) {
        if (range.first.isPossible() && range.second.isPossible())
            return range;
    }
    return std::nullopt;
}

QList<Day> matchMonthDay(const QString &text)
{
    static const Expression named(uR"(\b(?:)" MONTH R"(\s+)" DAY R"(|)" DAY R"(\s+(?:of\s+)?)" MONTH
                                  R"((?!\s+[0-9]{1,2}(?:st|nd|rd|th)?\b))\b)" YEAR);
    static const Expression numeric(
        uR"(\b(?:(20[0-9]{2})-)?)" NUMERIC_DATE
        R"(\b(?!\s*(?:stops?|layovers?|bags?|people|adults|passengers|hours?|days?|nights?|weeks?)\b))");
    QList<Day> days;
    for (const QRegularExpressionMatch &match : named->globalMatch(text)) {
        const auto [month, day] = match.hasCaptured(1) ? std::pair(1, 2) : std::pair(4, 3);
        days << Day{DayNames::month(match.captured(month)), match.captured(day).toInt(), match.captured(5).toInt()};
    }
    for (const QRegularExpressionMatch &match : numeric->globalMatch(text)) {
        days << numericDay(match, 2);
        if (match.hasCaptured(1))
            days.last().year = match.captured(1).toInt();
    }
    days.removeIf([](const Day &day) { return !day.isPossible(); });
    return days;
}

/// The first day of that number from `earliest` on.
QDate matchDayOnly(const QString &text, const Expression &pattern, QDate earliest)
{
    const int day = pattern->match(text).captured(1).toInt();
    const QDate month = day < earliest.day() ? earliest.addMonths(1) : earliest;
    const Day found{month.month(), day};
    return found.isPossible() ? found.in(month.year()) : QDate();
}

QDate departure(const Day &day, QDate today)
{
    return day.in(today.year() + (day.in(today.year()) < today ? 1 : 0));
}

QDate homecoming(const Day &day, QDate depart)
{
    return day.in(depart.year() + (day.month < depart.month() ? 1 : 0));
}

/// "On Friday" and "tomorrow" as dates. Which Friday is the next one, only the user knows.
QString withDates(const QString &text, QDate today, QDate depart)
{
    static const Expression named(
        uR"((?<!\bnext )(?<!\blast )(?<!\bevery )\b(?:(?:the )?(day after tomorrow)|(tomorrow)|today|tonight|(mon|tue|wed|thu|fri|sat|sun)(?:s|nes|rs|ur)?day)\b(?!'))");
    static const Expression homeward(uR"(^(?:(?!\b(?:leav|depart)).)*\b(?:return|returning|back)\b)");
    QDate last = depart.isValid() && text.contains(homeward) ? depart : today; // "from Friday to Tuesday"
    QString dated;
    qsizetype end = 0;
    for (const QRegularExpressionMatch &match : named->globalMatch(text)) {
        QDate day = today.addDays(match.hasCaptured(1) ? 2 : match.hasCaptured(2) ? 1 : 0);
        if (match.hasCaptured(3)) {
            day = last.addDays((DayNames::weekday(match.captured(3)) - last.dayOfWeek() + 6) % 7 + 1);
        }
        last = day;
        dated += text.sliced(end, match.capturedStart() - end) + day.toString(u"M/d/yyyy"_s);
        end = match.capturedEnd();
    }
    return dated + text.sliced(end);
}

} // namespace

void TravelDates::applyDates(const QString &said, QDate today, TravelBrief &brief)
{
    const QString text = withDates(said, today, brief.depart);
    static const Expression throughDay(uR"((?:through|thru)\s+(?:the\s+)?([0-9]{1,2})(?![0-9/-]))");
    static const Expression returnDay(
        uR"((?:return(?:ing)?|coming back)(?:\s+on)?(?:\s+the)?\s+([0-9]{1,2})(?![0-9/-]))");
    static const Expression homeward(uR"(\b(?:return|returning|back)\b)");
    const auto range = matchRange(text);
    const QList<Day> days = range ? QList{range->first, range->second} : matchMonthDay(text);
    if (range)
        brief.trip = TravelBrief::Trip::RoundTrip;

    const bool awaitsReturn = brief.isRoundTrip() && !brief.returnDate.isValid();
    const bool isReturn = days.size() == 1 && brief.depart.isValid() && (awaitsReturn || text.contains(homeward));
    if (!days.isEmpty() && !isReturn)
        brief.depart = departure(days.first(), today);
    if (days.size() >= 2 || isReturn)
        brief.setReturnDate(homecoming(days.value(1, days.first()), brief.depart));
    if (brief.depart.isValid() && !brief.returnDate.isValid()) {
        if (const QDate through = matchDayOnly(text, throughDay, brief.depart); through.isValid())
            brief.setReturnDate(through);
    }
    if (const QDate back = matchDayOnly(text, returnDay, brief.depart.isValid() ? brief.depart : today); back.isValid())
        brief.setReturnDate(back);
    if (brief.depart < today)
        brief.depart = {};
    if (brief.returnDate < brief.depart)
        brief.returnDate = {};
}

bool TravelDates::isDateWord(const QString &word)
{
    static const Expression form(uR"(^(?:[0-9]|(?:)" MONTH
                                 R"(|(?:mon|tues|wednes|thurs|fri|satur|sun|to)day|tomorrow|tonight|next|this)$))");
    return word.contains(form);
}
