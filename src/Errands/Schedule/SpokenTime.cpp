/*
 * Finds durations and clock times in a lower-case sentence with regular expressions and returns
 * them as whole seconds. Number words must pass through `withDigits` first, because the other
 * functions read digits, apart from fixed phrases such as "half an hour". `durationSeconds` and
 * `isOnlyADuration` share their expressions, so what one counts the other can strip. A sentence
 * with no usable time gives `nullopt`.
 */
#include "Errands/Schedule/SpokenTime.h"

#include "Platform/Expression.h"

#include <QTimeZone>

#include <cmath>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static const Expression amount(uR"(([0-9]+(?:\.[0-9]+)?)[\s-]*(seconds?|secs?|s|minutes?|mins?|m|hours?|hrs?|h)\b)");
static const Expression halfAnHour(uR"(\bhalf an hour\b)");
static const Expression anHour(uR"((?<![\w.-])(?:an|one|1) hour\b)");
static const Expression aMinute(uR"((?<![\w-])(?:a|one) minute\b)");
static const Expression aSecond(uR"((?<![\w-])(?:a|one) second\b(?! (?!to |timer)))"); // not "a second monitor"

#define NUMBER_WORD                                                                                                                                    \
    R"((?:(?:twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety)(?:[ -](?:one|two|three|four|five|six|seven|eight|nine))?|one|two|three|four|five)" \
    R"(|six(?:teen)?|seven(?:teen)?|eight(?:een)?|nine(?:teen)?|ten|eleven|twelve|thirteen|fourteen|fifteen))"

// Up to "twenty" a word's place in the list is its value, and the tens follow: "forty-five" is
// place 22, (22 - 18) * 10 = 40, plus 5. An unknown word adds 0.
static int numberNamed(const QString &words)
{
    static const QStringList names =
        u"one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen "
        "eighteen nineteen twenty thirty forty fifty sixty seventy eighty ninety"_s.split(u' ');
    int sum = 0;
    for (const QString &word : QString(words).replace(u'-', u' ').split(u' ')) {
        const int place = int(names.indexOf(word)) + 1;
        sum += place > 20 ? (place - 18) * 10 : place;
    }
    return sum;
}

QString SpokenTime::withDigits(const QString &text)
{
    // The branch reset `(?|` numbers the groups alike in both branches, so group 1 is the number
    // in either case. Group 2, the minutes, exists only behind "at". "at five to six" stays as it
    // is.
    static const Expression time(uR"((?|\bat ()" NUMBER_WORD R"()(?: ()" NUMBER_WORD R"())?\b(?! to )" NUMBER_WORD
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

static std::optional<std::chrono::seconds> rounded(double seconds)
{
    // The cap keeps the value within what `llround` can return. 0.4 seconds round to 0 and count
    // as no duration.
    const std::chrono::seconds whole(std::llround(std::min(seconds, 1e9)));
    return whole >= 1s ? std::optional(whole) : std::nullopt;
}

std::optional<std::chrono::seconds> SpokenTime::durationSeconds(const QString &text)
{
    static const Expression minutesAfterHours(uR"(hour[s]?\s+(?:and\s+)?(\d+)\s*min)");
    // Has to come before `anHour`, which also matches inside "half an hour".
    if (text.contains(halfAnHour))
        return 30min;
    // "an hour and 15 minutes" gives 3600 + 60 * 15 = 4500. Without minutes the capture is empty
    // and adds 0.
    if (text.contains(anHour))
        return rounded(3600 + 60 * minutesAfterHours->match(text).captured(1).toDouble());
    if (text.contains(aMinute))
        return 1min;
    if (text.contains(aSecond))
        return 5s;
    double sum = 0;
    for (const QRegularExpressionMatch &match : amount->globalMatch(text)) {
        const QChar unit = match.capturedView(2).front();
        sum += match.captured(1).toDouble() * (unit == u'h' ? 3600 : unit == u'm' ? 60 : 1);
    }
    return rounded(sum);
}

bool SpokenTime::isOnlyADuration(const QString &text)
{
    QString rest = text;
    // The longer phrase goes first here too, or "half" would be left over.
    for (const Expression *duration : {&halfAnHour, &anHour, &aMinute, &aSecond, &amount})
        rest.remove(*duration);
    return rest.remove("and"_L1).trimmed().isEmpty();
}

std::optional<std::chrono::seconds> SpokenTime::clockDelaySeconds(const QString &text, const QDateTime &now)
{
    static const Expression clockTime(uR"(\b(at\s+)?([0-9]{1,2})(?::([0-9]{2}))?\s*(?:([ap])\.?m\.?)?(?!\w))");
    // "Remind me to buy 2 eggs" names no time.
    static const Expression bareHour(uR"(\b(?:me|reminder|for|around|by|before|until|till) ([0-9]{1,2}))"
                                     R"((?=$|[,.;]| (?:to|about|that|today|tomorrow|tonight|in the)\b))");
    QRegularExpressionMatch time;
    for (const QRegularExpressionMatch &each : clockTime->globalMatch(text)) {
        if (each.hasCaptured(1) || each.hasCaptured(3) || each.hasCaptured(4)) { // more than a bare number
            time = each;
            break;
        }
    }
    const QString said = time.hasMatch() ? time.captured(2) : bareHour->match(text).captured(1);
    int hour = said.toInt();
    // Without "am" or "pm", an hour up to 7 means the afternoon once it is 8:00 or later: "at 5"
    // said at 10:00 is 17:00, but said at 6:00 it stays 5:00.
    const bool isAfternoon = time.hasCaptured(4) ? time.captured(4) == "p"_L1 : hour <= 7 && now.time().hour() > 7;
    if (isAfternoon && hour <= 11)
        hour += 12;
    else if (time.captured(4) == "a"_L1 && hour == 12)
        hour = 0;
    // An hour of 25 or a minute of 75 makes this invalid. A missing hour reads as 0, which is
    // valid, so `said` is tested as well.
    const QTime timeOfDay(hour, time.captured(3).toInt());
    if (said.isEmpty() || !timeOfDay.isValid())
        return std::nullopt;

    QDateTime target(now.date(), timeOfDay, now.timeZone());
    // A time that has passed, or is at most four seconds away, means tomorrow. Building it from
    // the date keeps the time of day when the clocks change overnight.
    if (now.msecsTo(target) <= 4000)
        target = QDateTime(now.date().addDays(1), timeOfDay, now.timeZone());
    return rounded(double(now.msecsTo(target)) / 1000);
}
