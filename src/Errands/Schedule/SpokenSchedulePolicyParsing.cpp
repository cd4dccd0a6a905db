#include "Errands/Schedule/SpokenSchedulePolicy.h"

#include "Language/SpokenTime.h"
#include "Platform/Expression.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace SpokenSchedulePolicy;

namespace {

#define TIMER "(timer|countdown|pomodoro|alarm)"
#define SET u"((set|start) [me|up])"
#define ANY "[a|an|another|the|my] [new|quick]"
#define REMIND u"(remind me|[set|add|create|make] [me] [a|an|another] reminder)"

const Phrase listings =
    u"[list|show [me]|which|what|are there|do i have] [any|all] [of] [my|the] (timers|reminders)"
    " [(and|or) (timers|reminders)] [do i have|are there|are] [running|set|left|active] [now|today]";

const Phrase cancelBoth = u"(cancel|stop|clear) [all] [the|my] (timers and reminders|reminders and timers)";
const Phrase cancelSome = u"(cancel|stop|clear) [all|both] [of] [the|my|a|an|this|that|these|those] [{name:5}]"
                          " {errands} [(for|to|about|called) {label}]";

const Phrase reminders[] = {
    REMIND "(:| to| about) {label}", // which ends with the time
    REMIND " [for] {time}",
    REMIND " [for] {time}(:!({digits})| to| about) {label}",
    u"{time} remind me (to|about) {label}",
};

const Phrase timers[] = {
    u"[" SET "] " ANY " " TIMER " [for|of|at] {time} [(for|to|called) {label}]",
    SET " " ANY " " TIMER " for {label} for {time}",
    SET " " ANY " !([a] (repeating|recurring)) {label:3} " TIMER " (for|of|at) {time}",
    u"[" SET "] " ANY " {time} " TIMER " [(for|to|called) {label}]",
    u"[" SET "] " ANY " {time} {label:1} " TIMER,
    u"[" SET "] " ANY " pomodoro [timer]",
};

/// "Buy milk, eggs and some bread". Whatever else is joined to it, and another time in it, only the brain can tell apart.
bool isOneErrand(const QString &label)
{
    static const Expression joint(uR"((?i)[,;.!?…]+\s+(?:(?:and|or)\s+)?|\s+(?:and|or|then|but)\s+)");
    static const Phrase thing = u"[the|my|a|an|some|{digits}] {thing:2}";
    static const Phrase notAll[] = {
        u"… (this|that|it|these|those|them)", // what was just talked about, or is seen in the window beneath
        u"({digits}|{number}) …", // "at ten to nine"
        u"… (for|from|by|until|till|since|of|before|after|with|than)", // "send the plan for tomorrow"
        u"… ((at|in|by|until|before|after) {digits}|next|every|each|daily|weekly|monthly) …",
    };
    const QStringList parts = label.split(joint);
    return !Phrase::whole(notAll, label)
        && std::all_of(parts.begin() + 1, parts.end(), [](const QString &part) { return bool(thing.whole(part)); });
}

std::optional<Intent> parseCancel(const Utterance &said)
{
    if (said.takenBy(cancelBoth))
        return Cancel();
    const auto match = said.takenBy(cancelSome);
    if (!match)
        return std::nullopt;
    const QString called = match.words("errands"_L1).toLower();
    const Kind kind = called.startsWith("reminder"_L1) ? Kind::Reminder : Kind::Timer;
    const bool isOne = !called.endsWith(u's');
    const QString query = match.words("label"_L1) + match.words("name"_L1);
    if (!query.isEmpty())
        return isOneErrand(query) || SpokenTime::durationSeconds(query)
            ? std::optional<Intent>(Cancel{query, kind, isOne})
            : std::nullopt;
    // "The alarm" may be a reminder: one that was set for a time of day is kept as such.
    return isOne && called == "alarm"_L1 ? Cancel{{}, {}, isOne} : Cancel{Cases::rawValue(kind), kind, isOne};
}

std::optional<Add> reminder(const QString &label, const QString &time, const QDateTime &now)
{
    const auto moment = SpokenTime::parseFlexibleDate(time, now, now);
    if (!moment || *moment <= now || !isOneErrand(label))
        return std::nullopt;
    const bool isMoment =
        !SpokenTime::durationSeconds(time.sliced(std::min<qsizetype>(time.size(), 3))); // "in 5 minutes"
    return Add{Kind::Reminder, atLeastShortest(timeLeft(*moment, now)), label, isMoment};
}

std::optional<Add> parseReminder(const Utterance &said, const QDateTime &now)
{
    for (const Phrase &form : reminders) {
        const auto match = said.takenBy(form);
        const QString time = match.words("time"_L1), label = match.words("label"_L1);
        if (!match)
            continue;
        if (!time.isEmpty()) {
            if (auto add = reminder(label, time, now))
                return add;
        }
        // "[Tomorrow] call Ann at 9": the longest end that is a time.
        for (qsizetype end = label.indexOf(u' '); end > 0; end = label.indexOf(u' ', end + 1)) {
            const QString clock = label.sliced(end + 1);
            if (!SpokenTime::parseFlexibleDate(clock, now, now))
                continue;
            return reminder(label.first(end), (time + u' ' + clock).trimmed(), now);
        }
    }
    return std::nullopt;
}

std::optional<Add> parseTimer(const Utterance &said, const QDateTime &now)
{
    static const Phrase alarms = u"alarm";
    for (const Phrase &form : timers) {
        const auto match = said.takenBy(form);
        if (!match)
            continue;
        const QString time = match.words("time"_L1), label = match.words("label"_L1);
        if (const auto duration = time.isEmpty() ? 25min : SpokenTime::durationSeconds(time))
            return isOneErrand(label) ? std::optional(Add{Kind::Timer, atLeastShortest(*duration), label})
                                      : std::nullopt;
        // An alarm "for 7" rings at that hour. A timer "for 5" may have minutes.
        if (const auto alarm = reminder(label, alarms.in(said.request()) ? "at "_L1 + time : time, now))
            return alarm;
    }
    return std::nullopt;
}

} // namespace

std::optional<Intent> SpokenSchedulePolicy::parse(const Utterance &request, const QDateTime &now)
{
    static const Phrase subject = u"remind|{errands}|pomodoro";
    // Each line may be a wish of its own; and a pasted text may happen to hold such words.
    if (request.request().size() > 400 || request.request().contains(u'\n') || !subject.in(request.request()))
        return std::nullopt;
    if (auto cancel = parseCancel(request))
        return cancel;
    if (request.takenBy(listings))
        return List();
    auto add = parseReminder(request, now);
    if (!add)
        add = parseTimer(request, now);
    if (add)
        add->label = add->label.isEmpty() && add->kind == Kind::Reminder ? u"Reminder"_s : request.asSaid(add->label);
    return add;
}
