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

static std::optional<std::chrono::seconds> rounded(double seconds)
{
    const std::chrono::seconds whole(std::llround(std::min(seconds, 1e9)));
    return whole >= 1s ? std::optional(whole) : std::nullopt;
}

std::optional<std::chrono::seconds> SpokenTime::durationSeconds(const QString &text)
{
    static const Expression minutesAfterHours(uR"(hour[s]?\s+(?:and\s+)?(\d+)\s*min)");
    if (text.contains(halfAnHour))
        return 30min;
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
    for (const Expression *duration : {&halfAnHour, &anHour, &aMinute, &aSecond, &amount})
        rest.remove(*duration);
    return rest.remove("and"_L1).trimmed().isEmpty();
}

std::optional<std::chrono::seconds> SpokenTime::clockDelaySeconds(const QString &text, const QDateTime &now)
{
    static const Expression clockTime(uR"(\b(at\s+)?([0-9]{1,2})(?::([0-9]{2}))?\s*(?:([ap])\.?m\.?)?(?!\w))");
    QRegularExpressionMatch time = clockTime->match(text);
    for (const QRegularExpressionMatch &each : clockTime->globalMatch(text)) {
        if (each.hasCaptured(1) || each.hasCaptured(3) || each.hasCaptured(4)) { // more than a bare number
            time = each;
            break;
        }
    }
    int hour = time.captured(2).toInt();
    const bool isAfternoon = time.hasCaptured(4) ? time.captured(4) == "p"_L1 : hour <= 7 && now.time().hour() > 7;
    if (isAfternoon && hour <= 11)
        hour += 12;
    else if (time.captured(4) == "a"_L1 && hour == 12)
        hour = 0;
    const QTime timeOfDay(hour, time.captured(3).toInt());
    if (!time.hasMatch() || !timeOfDay.isValid())
        return std::nullopt;

    QDateTime target(now.date(), timeOfDay, now.timeZone());
    if (now.msecsTo(target) <= 4000)
        target = QDateTime(now.date().addDays(1), timeOfDay, now.timeZone());
    return rounded(double(now.msecsTo(target)) / 1000);
}
