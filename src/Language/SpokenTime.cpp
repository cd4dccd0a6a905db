#include "Language/SpokenTime.h"

#include "Language/DayNames.h"
#include "Platform/Expression.h"

#include <QTimeZone>

#include <cmath>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

#define MONTH_NAME "(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*"
#define WEEKDAY "(?:mon|tues|wednes|thurs|fri|satur|sun)day"

// From the largest unit to the smallest: "5 minutes and 10 minutes" are two durations.
static const Expression duration(uR"((?ix)
    (?(DEFINE) (?<number> \d+(?:[.,]\d+)? ) (?<and> ,?[ ]and[ ] | ,[ ] | [ ] ))
    (?<![\w.,:/$€\#-]) (?= \d | an?[ ] | half[ ] )
    (?: (?<quarter> a[ ]quarter[ ]of[ ]an[ ]hour )
      | (?<days> (?&number) | a ) [ ]? (?<dayUnit> day | week | fortnight )s?\b
      | (?: (?<hours> (?&number) | an | half[ ]an ) (?<hourHalf> [ ]and[ ]a[ ]half )? [ -]? (?:hours?|hrs?|h)(?![a-z])
            (?: [ ]and[ ]a[ ](?<hourPart> half | quarter )\b
              | [ ]?(?<bareMinutes> [0-5]?\d ) (?! [\w.,:%-] | [ ]?(?:minutes?|mins?|m|seconds?|secs?|s)\b ) )? )?
        (?: (?&and)? (?<minutes> (?&number) | a ) (?<minuteHalf> [ ]and[ ]a[ ]half )? [ -]? (?:minutes?|mins?|m)(?![a-z])
            (?: [ ]and[ ]a[ ](?<minutePart> half )\b )? )?
        (?: (?&and)? (?<seconds> (?&number) | a ) [ -]? (?:seconds?|secs?|s)(?![a-z]) )? ))");

static const Expression moment(uR"((?ix)
    (?(DEFINE)
      (?<clock> (?:at[ ]|around[ ]|@[ ]?)?
                (?: \d{1,2}(?:[:.]\d\d)?[ ]?[ap]\.?m\b\.? | \d{1,2}:\d\d(?![:\d]) | (?:noon|midday|midnight)\b )
              | (?:at[ ]|around[ ]|@[ ]?) \d{1,2}(?:\.\d\d)? (?:[ ]?o'?clock)? (?:[ ]sharp)? (?! [\w:%] | [.,]\d ) )
      (?<day> (?: the[ ]day[ ]after[ ]tomorrow | today | tonight | tomorrow | at[ ]night
                | (?: (?:this|in[ ]the)[ ] )? (?:morning|afternoon|evening) | (?: (?:on|next|this)[ ] )? )" WEEKDAY R"(
                | (?:on[ ])? (?:the[ ])? \d{1,2}(?:st|nd|rd|th)?[ ](?:of[ ])? )" MONTH_NAME R"(\b (?: ,?[ ]20\d\d )?
                | (?:on[ ])? )" MONTH_NAME R"([ ](?:the[ ])? \d{1,2}(?:st|nd|rd|th)? (?: ,?[ ]20\d\d )?
                | on[ ]the[ ]\d{1,2}(?:st|nd|rd|th) | (?:on[ ])? (?: 20\d\d-\d\d-\d\d | \d{1,2}/\d{1,2} ) ) \b ))
    (?<![\w.,:/$€\#-])
    (?: (?&clock) | (?&day) (?: ,?[ ] (?&day) )* (?: ,?[ ] (?&clock) )? ) (?: ,?[ ] (?&day) )*)"); // "leave at 5 at 4:45" has two

#define NUMBER_WORD                                                                                                                                    \
    R"((?:(?:twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety)(?:[ -](?:one|two|three|four|five|six|seven|eight|nine))?|one|two|three|four|five)" \
    R"(|six(?:teen)?|seven(?:teen)?|eight(?:een)?|nine(?:teen)?|ten|eleven|twelve|thirteen|fourteen|fifteen))"

int SpokenTime::numberNamed(const QString &words)
{
    static const QStringList names =
        u"one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen "
        "eighteen nineteen twenty thirty forty fifty sixty seventy eighty ninety"_s.split(u' ');
    int sum = 0;
    for (const QString &word : words.toLower().replace(u'-', u' ').split(u' ')) {
        const int place = int(names.indexOf(word)) + 1;
        sum += place > 20 ? (place - 18) * 10 : place;
    }
    return sum;
}

QString SpokenTime::withDigits(const QString &text)
{
    static const Expression time(uR"((?i)(?|\bat ()" NUMBER_WORD R"()(?: ()" NUMBER_WORD R"())?\b(?! to )" NUMBER_WORD
                                 R"(\b)|\b()" NUMBER_WORD
                                 R"()(?=[ -](?:seconds?|minutes?|hours?|days?|weeks?|[ap]\.?m)\b)))");
    QString result;
    qsizetype end = 0;
    for (const QRegularExpressionMatch &match : time->globalMatch(text)) {
        result += text.sliced(end, match.capturedStart(1) - end) + QString::number(numberNamed(match.captured(1)));
        if (match.hasCaptured(2))
            result += u":%1"_s.arg(numberNamed(match.captured(2)), 2, 10, QChar(u'0'));
        end = match.capturedEnd();
    }
    return result + text.sliced(end);
}

static double amountOf(const QString &said)
{
    static const Expression thousands(uR"(,(?=\d{3}$))");
    if (said.startsWith("half"_L1))
        return 0.5;
    return said.startsWith(u'a') ? 1 : QString(said).remove(thousands).replace(u',', u'.').toDouble();
}

std::optional<std::chrono::seconds> SpokenTime::durationSeconds(const QString &text)
{
    const QString said = text.trimmed().toLower();
    const auto match = duration->match(said);
    if (said.isEmpty() || match.capturedLength() != said.size())
        return std::nullopt;
    const auto amount = [&match](QStringView group) { return amountOf(match.captured(group)); };
    const auto part = [&match](QStringView group) {
        const QString words = match.captured(group);
        return words.endsWith("half"_L1) ? 0.5 : words.contains("quarter"_L1) ? 0.25 : 0;
    };
    const QString dayUnit = match.captured(u"dayUnit");
    const double days = amount(u"days") * (dayUnit == "week"_L1 ? 7 : dayUnit == "fortnight"_L1 ? 14 : 1);
    const double hours = amount(u"hours") + part(u"hourHalf") + part(u"hourPart") + part(u"quarter");
    const double minutes = amount(u"bareMinutes") + amount(u"minutes") + part(u"minuteHalf") + part(u"minutePart");
    const double seconds = days * 86'400 + hours * 3600 + minutes * 60 + amount(u"seconds");
    const std::chrono::seconds whole(std::llround(std::min(seconds, 1e9)));
    return whole >= 1s ? std::optional(whole) : std::nullopt;
}

static const Expression weekday(uR"(\b)" WEEKDAY R"(\b)");
static const Expression partOfDay(uR"(\b(?:to)?(morning|afternoon|evening|night)\b)"); // not "in a fortnight at 10"

/// An hour that summer time leaves out gives the one after it.
static QDateTime at(QDate day, QTime time, const QTimeZone &zone)
{
    const QDateTime exact(day, time, zone);
    return exact.isValid() ? exact : QDateTime(day, time.addSecs(3600), zone);
}

/// This year or the next.
static QDate upcoming(int month, int day, QDate today)
{
    const QDate date(today.year(), month, day);
    return date.isValid() && date >= today ? date : QDate(today.year() + 1, month, day);
}

static QRegularExpressionMatch take(QString &text, const QRegularExpression &form)
{
    auto match = form.match(text);
    if (match.hasMatch())
        text.remove(match.capturedStart(), match.capturedLength());
    return match;
}

/// Takes the date out of the text. None if it names none, invalid if there is no such day.
static std::optional<QDate> takeDate(QString &text, QDate today)
{
    static const Expression dayAndMonth(uR"((?<![:.])\b(\d{1,2})(?:st|nd|rd|th)? (?:of )?()" MONTH_NAME
                                        R"()\b(?:,? (20\d\d))?)");
    static const Expression monthAndDay(uR"(\b()" MONTH_NAME
                                        R"() (?:the )?(\d{1,2})(?:st|nd|rd|th)?\b(?![:.]\d)(?:,? (20\d\d))?)");
    static const Expression isoDate(uR"(\b(20\d\d)-(\d\d?)-(\d\d?)\b)");
    static const Expression numbers(uR"(\b(\d{1,2})/(\d{1,2})(?:/(20\d\d))?\b(?!/))");
    static const Expression dayOfMonth(uR"(on the (\d{1,2})(?:st|nd|rd|th))");
    const auto dated = [today](int month, int day, const QString &year) {
        return year.isEmpty() ? upcoming(month, day, today) : QDate(year.toInt(), month, day);
    };

    if (const auto match = take(text, dayAndMonth); match.hasMatch())
        return dated(DayNames::month(match.captured(2)), match.captured(1).toInt(), match.captured(3));
    if (const auto match = take(text, monthAndDay); match.hasMatch())
        return dated(DayNames::month(match.captured(1)), match.captured(2).toInt(), match.captured(3));
    if (const auto match = take(text, isoDate); match.hasMatch())
        return dated(match.captured(2).toInt(), match.captured(3).toInt(), match.captured(1));
    if (const auto match = take(text, numbers); match.hasMatch())
        return dated(match.captured(1).toInt(), match.captured(2).toInt(), match.captured(3));
    if (const auto match = take(text, dayOfMonth); match.hasMatch()) {
        const QDate month = match.captured(1).toInt() < today.day() ? today.addMonths(1) : today;
        return QDate(month.year(), month.month(), match.captured(1).toInt());
    }
    return std::nullopt;
}

/// The same for a day that is named in any way. Weekdays are counted from `firstWeekday` on.
static std::optional<QDate> takeDay(QString &text, QDate today, QDate firstWeekday)
{
    static const Expression near(
        uR"(\b(?:(?:the )?(day after tomorrow)|(tomorrow)|today|tonight|this (?:morning|afternoon|evening))\b)");
    if (const auto match = take(text, near); match.hasMatch())
        return today.addDays(match.hasCaptured(1) ? 2 : match.hasCaptured(2) ? 1 : 0);
    const auto named = take(text, weekday);
    const auto date = takeDate(text, today);
    if (!named.hasMatch())
        return date;
    const int number = DayNames::weekday(named.captured());
    if (date) // "Friday, March 6"
        return date->dayOfWeek() == number ? date : QDate();
    return firstWeekday.addDays((number - firstWeekday.dayOfWeek() + 7) % 7);
}

namespace {

struct ClockTime
{
    int hour = 0, minute = 0;
    bool isExact = false; ///< "at 5" may be either half of the day

    QTime time() const { return {hour, minute}; }
};

} // namespace

/// "Tonight at 1" is tomorrow, and "in the evening at 12" perhaps.
static bool isWithin(const QString &part, int hour)
{
    return part == "morning"_L1  ? hour >= 1 && hour < 12
        : part == "afternoon"_L1 ? hour >= 12 && hour < 19
        : part == "evening"_L1   ? hour >= 16
        : part == "night"_L1     ? hour >= 18
                                 : true;
}

/// Takes the time of day out of the text, which is a part of what was said.
static std::optional<ClockTime> takeClock(QString &text, const QString &said)
{
    static const Expression noon(uR"(\b(?:noon|midday)\b)");
    static const Expression digits(uR"((\d{1,2})(?:[:.](\d\d))? ?(?:([ap])\.?m\b)?)");
    if (take(text, noon).hasMatch())
        return ClockTime{12, 0, true};
    const auto match = digits->match(text);
    ClockTime clock{match.captured(1).toInt(), match.captured(2).toInt()};
    if (!match.hasMatch() || !clock.time().isValid())
        return std::nullopt;
    const QString part = partOfDay->match(said).captured(1);
    const QString half = match.captured(3);
    const bool isEarly = half == "a"_L1 || (half.isEmpty() && part == "morning"_L1);
    const bool isLate = half == "p"_L1 || (half.isEmpty() && !part.isEmpty() && !isEarly);
    clock.isExact = isEarly || isLate || clock.hour > 12 || match.captured(1).startsWith(u'0');
    if (isEarly)
        clock.hour %= 12;
    else if (isLate && clock.hour > 0 && clock.hour < 12)
        clock.hour += 12;
    if (!isWithin(part, clock.hour))
        return std::nullopt;
    text.remove(match.capturedStart(), match.capturedLength());
    return clock;
}

std::optional<QDateTime> SpokenTime::momentNamed(const QString &text, const QDateTime &now)
{
    static const Expression nextWeekday(uR"(\bnext )" WEEKDAY R"(\b)");
    const QString said = text.toLower();
    if (nextWeekday->match(said).hasMatch()) // which one, only the user knows
        return std::nullopt;
    QString rest = said;
    const auto day = takeDay(rest, now.date(), now.date());
    const auto at = [&now](QDate date, int hour, int minute) { return ::at(date, {hour, minute}, now.timeZone()); };
    const auto orNone = [&now](const QDateTime &moment) {
        return moment.isValid() && now.msecsTo(moment) > 4000 ? std::optional(moment) : std::nullopt;
    };
    const auto next = [&](int hour, int minute) { // on the day that was said, else when it next comes
        const QDateTime moment = at(day.value_or(now.date()), hour, minute);
        return day || orNone(moment) ? orNone(moment) : orNone(at(now.date().addDays(1), hour, minute));
    };
    if (rest.contains("midnight"_L1)) // "tomorrow at midnight" may be either end of the day
        return day && day != now.date() ? std::nullopt : orNone(at(now.date().addDays(1), 0, 0));

    const auto clock = takeClock(rest, said);
    if (!clock)
        return std::nullopt;
    const auto [hour, minute, isExact] = *clock;
    if (isExact)
        return next(hour, minute);

    if (day && *day != now.date()) {
        if (hour > 7)
            return next(hour, minute);
        const auto later = next(hour + 12, minute); // too far away in either case, or for the brain to ask
        return later && now.secsTo(*later) > 36 * 3600 ? later : std::nullopt;
    }
    // "At 8", said at 10, is not tomorrow's: a reminder that comes too early does less harm than one that comes too late.
    QDateTime soon;
    for (int half = 0; half < 4 && !orNone(soon); ++half)
        soon = at(now.date().addDays(half / 2), hour % 12 + half % 2 * 12, minute);
    const bool isOver = day && soon.date() != *day && hour != 12;
    const bool isDoubtful = weekday->match(said).hasMatch()
        ? soon.time().hour() >= 20 // "Monday at 9", later on a Monday
        : hour % 12 < 6 && soon.time().hour() < 6; // "at 12", in the afternoon
    return isOver || (isDoubtful && now.secsTo(soon) >= 3 * 3600) ? std::nullopt : orNone(soon);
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
    const QDateTime read = QDateTime::fromString(wallTime + u'Z', Qt::ISODate);
    return read.isValid() ? at(read.date(), read.time(), zone) : QDateTime();
}

/// "In 3 days" is at the same time of day. What follows it stays in the text.
static QDateTime takeSpan(QString &text, const QDateTime &now)
{
    static const Expression inDays(uR"((?:day|week|fortnight)s?\z)");
    const auto match =
        duration->match(text, 3, QRegularExpression::NormalMatch, QRegularExpression::AnchorAtOffsetMatchOption);
    const auto length = SpokenTime::durationSeconds(match.captured());
    if (!length || *length >= 1'000'000'000s)
        return {};
    text.remove(0, match.capturedEnd());
    const bool isInDays = inDays->match(match.captured()).hasMatch() && *length % 24h == 0s;
    if (!text.isEmpty() && !isInDays)
        return {};
    return isInDays ? now.addDays(*length / 24h) : now.addSecs(length->count());
}

/// On a Monday, "Monday at 10" may be in a week. "Monday, March 30" is not.
static bool namesOnlyTodaysWeekday(QString text, QDate today)
{
    const auto name = weekday->match(text);
    return name.hasMatch() && DayNames::weekday(name.captured()) == today.dayOfWeek() && !takeDate(text, today);
}

std::optional<QDateTime> SpokenTime::parseFlexibleDate(const QString &text, const QDateTime &now, const QDateTime &from)
{
    static const Expression linkWords(
        uR"(\b(?:(?:in the |at )?(?:morning|afternoon|evening|night)|at|around|on|this|o'?clock)\b|[\s,.@])");
    const auto orNone = [](const QDateTime &moment) { return moment.isValid() ? std::optional(moment) : std::nullopt; };
    static const Expression fromNow(uR"(\A(.+) from now\b)");
    static const Expression number(uR"(\A\d+\z)");
    static const Expression midnight(uR"(\A(?:at )?midnight\z)");
    const QString said = withDigits(text.simplified()).toLower().replace(fromNow, u"in \\1"_s);
    if (said == "now"_L1)
        return now;
    if (number->match(said).hasMatch())
        return std::nullopt;
    if (midnight->match(said).hasMatch())
        return momentNamed(said, from);
    if (const QDateTime stamp = timeStamp(said, now.timeZone()); stamp.isValid())
        return stamp;
    QString rest = said;
    const bool isSpan = said.startsWith("in "_L1);
    const QDateTime later = isSpan ? takeSpan(rest, now) : QDateTime();
    if (isSpan && (!later.isValid() || rest.isEmpty()))
        return orNone(later);
    if (from == now && namesOnlyTodaysWeekday(said, now.date()))
        return std::nullopt;
    const auto day = isSpan ? later.date() : takeDay(rest, now.date(), from.date());
    const bool hasPartOfDay = partOfDay->match(said).hasMatch();
    const auto clock = takeClock(rest, said);
    if (!rest.remove(linkWords).isEmpty() || (!clock && (!day || hasPartOfDay)))
        return std::nullopt;
    if (!clock)
        return orNone(at(*day, {9, 0}, now.timeZone()));
    if (!day) {
        const auto next = momentNamed(said, from);
        // In the evening, "at 7" may be for breakfast or dinner. An end has its start to go by.
        const bool isDoubtful =
            from == now && !clock->isExact && clock->hour <= 7 && next && next->date() != now.date();
        return isDoubtful ? std::nullopt : next;
    }
    if (!clock->isExact && from != now && *day == from.date()) {
        const int hour = clock->hour % 12;
        const QDateTime early = at(*day, {hour, clock->minute}, now.timeZone());
        const QDateTime late = at(*day, {hour + 12, clock->minute}, now.timeZone());
        return early > from ? std::optional(early) : late > from ? std::optional(late) : std::nullopt;
    }
    if (!clock->isExact && *day == now.date())
        return momentNamed(said, now);
    if (!clock->isExact && clock->hour <= 7)
        return std::nullopt;
    return orNone(at(*day, clock->time(), now.timeZone()));
}

SpokenTime::Marked::Marked(const QString &sentence)
{
    static const Expression reserved(uR"([\x{E000}-\x{E1FF}])");
    m_text = QString(sentence).remove(reserved);
    const auto mark = [this](const QRegularExpression &form, char16_t first) {
        for (qsizetype at = 0; m_times.size() < 256;) {
            const auto match = form.match(m_text, at);
            if (!match.hasMatch())
                return;
            at = match.capturedStart() + 1;
            if (match.capturedLength() == 0)
                continue;
            m_text.replace(match.capturedStart(), match.capturedLength(), QChar(char16_t(first + m_times.size())));
            m_times << match.captured();
        }
    };
    mark(duration, u'\uE000');
    mark(moment, u'\uE100');
}

QString SpokenTime::Marked::inWords(const QString &part) const
{
    QString words;
    for (const QChar character : part) {
        const bool isMark = character >= u'\uE000' && character <= u'\uE1FF';
        words += isMark ? m_times.value(character.unicode() & 0xFF) : QString(character);
    }
    return words;
}
