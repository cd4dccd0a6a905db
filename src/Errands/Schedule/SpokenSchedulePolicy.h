#pragma once

#include "Language/Utterance.h"
#include "Platform/Cases.h"

#include <QDateTime>

#include <chrono>
#include <variant>

/// Timers, reminders and alarms that the user asks for in words.
namespace SpokenSchedulePolicy {

enum class Kind { Timer, Reminder, Alarm };
CASES(Kind, {Timer, u"timer", u"Timer"}, {Reminder, u"reminder", u"Reminder"}, {Alarm, u"alarm", u"Alarm"})

/// Only reminders from former times repeat.
enum class Repeat { Once, Day, Weekday, Week, Month };
CASES(Repeat, {Once, u"once"}, {Day, u"day"}, {Weekday, u"weekday"}, {Week, u"week"}, {Month, u"month"})

struct Add
{
    Kind kind = Kind::Timer;
    std::chrono::seconds delay{};
    QString label = {};
    bool isMoment = false; ///< "at 5", not "in 10 minutes"
    QDateTime saidAt = {}; ///< from which the delay counts, if that isn't now
};
struct Cancel
{
    QString query; ///< "tea timer"; an empty one names all
    bool isOne = false; ///< "the timer" is not all of them
};
struct List
{
};
/// "Tomorrow at 5" may be either half of the day. A brain can tell; without one the user gets this answer.
struct Unclear
{
    QString answer;
};
using Intent = std::variant<Add, Cancel, List, Unclear>;

/// None unless the text is plainly such a request: the rest goes to the brain, which has tools for it.
/// A time of day is one in the zone of `now`.
std::optional<Intent> parse(const Utterance &request, const QDateTime &now);

/// Five seconds.
std::chrono::seconds atLeastShortest(std::chrono::seconds delay);
QString confirmSpeak(const Add &request, const QDateTime &now);
/// With a full stop, unless a sign of its own ends it.
QString asASentence(const QString &label);
/// Why it can't be set: nothing is kept for longer than a year.
std::optional<QString> refusal(const Add &request, const QDateTime &now);
/// The first one after `now`, at the same time of day as `first`.
QDateTime nextTime(const QDateTime &first, Repeat repeat, const QDateTime &now);
/// "every Monday at 09:00"
QString formatRepeat(const QDateTime &first, Repeat repeat);
/// "today at 17:05"
QString formatMoment(const QDateTime &moment, const QDateTime &now);

/// Rounded up, and never negative.
std::chrono::seconds timeLeft(const QDateTime &until, const QDateTime &now);
/// "2 minutes and 5 seconds"
QString formatDurationForSpeech(std::chrono::seconds duration);

} // namespace SpokenSchedulePolicy
