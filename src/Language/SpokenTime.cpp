#include "Language/SpokenTime.h"

#include "Language/DayNames.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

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
      | (?<days> (?&number) | a ) [ ]? (?<dayUnit> day | week )s?\b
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
    const double days = amount(u"days") * (match.captured(u"dayUnit") == "week"_L1 ? 7 : 1);
    const double hours = amount(u"hours") + part(u"hourHalf") + part(u"hourPart") + part(u"quarter");
    const double minutes = amount(u"bareMinutes") + amount(u"minutes") + part(u"minuteHalf") + part(u"minutePart");
    const double seconds = days * 86'400 + hours * 3600 + minutes * 60 + amount(u"seconds");
    const std::chrono::seconds whole(std::llround(std::min(seconds, 1e9)));
    return whole >= 1s ? std::optional(whole) : std::nullopt;
}

static const Expression weekday(uR"((?i)\b)" WEEKDAY R"(\b)");

/// This year or the next.
static QDate upcoming(int month, int day, QDate today)
{
    const QDate date(today.year(), month, day);
    return date < today ? date.addYears(1) : date;
}

/// Takes the day out of the text. None if it names none, invalid if there is no such day.
static std::optional<QDate> takeDay(QString &text, QDate today)
{
    static const Expression dayAndMonth(uR"(\b(\d{1,2})(?:st|nd|rd|th)? (?:of )?()" MONTH_NAME
                                        R"()\b(?:,? (20\d\d))?)");
    static const Expression monthAndDay(uR"(\b()" MONTH_NAME
                                        R"() (?:the )?(\d{1,2})(?:st|nd|rd|th)?\b(?:,? (20\d\d))?)");
    static const Expression isoDate(uR"(\b20\d\d-\d\d-\d\d\b)");
    static const Expression numbers(uR"(\b(\d{1,2})/(\d{1,2})\b)");
    static const Expression dayOfMonth(uR"(on the (\d{1,2})(?:st|nd|rd|th))");
    const auto take = [&text](const QRegularExpression &form) {
        const auto match = form.match(text);
        if (match.hasMatch())
            text.remove(match.capturedStart(), match.capturedLength());
        return match;
    };
    const auto dated = [today](int month, int day, const QString &year) {
        return year.isEmpty() ? upcoming(month, day, today) : QDate(year.toInt(), month, day);
    };

    if (text.contains("day after tomorrow"_L1))
        return today.addDays(2);
    if (text.contains("tomorrow"_L1))
        return today.addDays(1);
    if (Text::containsAny(text, {u"today", u"tonight", u"this morning", u"this afternoon", u"this evening"}))
        return today;
    if (const auto match = take(weekday); match.hasMatch()) {
        if (text.contains("next "_L1)) // that of this week or the one after
            return QDate();
        return today.addDays((DayNames::weekday(match.captured()) - today.dayOfWeek() + 7) % 7);
    }
    if (const auto match = take(dayAndMonth); match.hasMatch())
        return dated(DayNames::month(match.captured(2)), match.captured(1).toInt(), match.captured(3));
    if (const auto match = take(monthAndDay); match.hasMatch())
        return dated(DayNames::month(match.captured(1)), match.captured(2).toInt(), match.captured(3));
    if (const auto match = take(isoDate); match.hasMatch())
        return QDate::fromString(match.captured(), Qt::ISODate);
    if (const auto match = take(numbers); match.hasMatch())
        return upcoming(match.captured(1).toInt(), match.captured(2).toInt(), today);
    if (const auto match = take(dayOfMonth); match.hasMatch()) {
        const QDate month = match.captured(1).toInt() < today.day() ? today.addMonths(1) : today;
        return QDate(month.year(), month.month(), match.captured(1).toInt());
    }
    return std::nullopt;
}

std::optional<QDateTime> SpokenTime::momentNamed(const QString &text, const QDateTime &now)
{
    static const Expression clockTime(uR"((\d{1,2})(?:[:.](\d\d))? ?(?:([ap])\.?m\b)?)");
    QString rest = text.toLower();
    const auto day = takeDay(rest, now.date());
    const auto at = [&now](QDate date, int hour, int minute) {
        return QDateTime(date, QTime(hour, minute), now.timeZone());
    };
    const auto orNone = [&now](const QDateTime &moment) {
        return moment.isValid() && now.msecsTo(moment) > 4000 ? std::optional(moment) : std::nullopt;
    };
    const auto next = [&](int hour, int minute) { // on the day that was said, else when it next comes
        const QDateTime moment = at(day.value_or(now.date()), hour, minute);
        return day || orNone(moment) ? orNone(moment) : orNone(at(now.date().addDays(1), hour, minute));
    };
    if (Text::containsAny(rest, {u"noon", u"midday"}) && !rest.contains("afternoon"_L1))
        return next(12, 0);
    if (rest.contains("midnight"_L1)) // "tomorrow at midnight" may be either end of the day
        return day && day != now.date() ? std::nullopt : orNone(at(now.date().addDays(1), 0, 0));

    const auto time = clockTime->match(rest);
    if (!time.hasMatch())
        return std::nullopt;
    const int hour = time.captured(1).toInt(), minute = time.captured(2).toInt();
    if (!QTime::isValid(hour, minute, 0))
        return std::nullopt;
    const bool isEarly = time.captured(3) == "a"_L1 || text.contains("morning"_L1, Qt::CaseInsensitive);
    const bool isLate =
        time.captured(3) == "p"_L1 || Text::containsAny(text.toLower(), {u"afternoon", u"evening", u"night"});
    if (isEarly)
        return next(hour == 12 ? 0 : hour, minute);
    if (isLate)
        return next(hour < 12 ? hour + 12 : hour, minute);
    if (hour == 0 || hour > 12)
        return next(hour, minute);

    // "At 11", said at 22:30, is not tomorrow's.
    const bool isAnotherDay = day && *day != now.date();
    if (const QDateTime soon = at(now.date().addDays(hour == 12 ? 1 : 0), (hour + 12) % 24, minute);
        !isAnotherDay && orNone(soon) && now.secsTo(soon) < 3600)
        return soon;
    if (isAnotherDay && hour <= 7) { // too far away in either case, or for the brain to ask
        const auto later = next(hour + 12, minute);
        return later && now.secsTo(*later) > 36 * 3600 ? later : std::nullopt;
    }
    const bool isLikelyLate = hour <= 7 && now.time().hour() > 7;
    if (!isAnotherDay && isLikelyLate) {
        if (const auto today = orNone(at(now.date(), hour + 12, minute)))
            return today;
    }
    if (const auto said = next(hour, minute))
        return said;
    if (weekday->match(text).hasMatch()) // "Monday at 9", later on a Monday
        return std::nullopt;
    return next(hour == 12 ? hour : hour + 12, minute); // "today at 9", in the afternoon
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
