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
    u"[list|{show-me}|which|what|are there|do i have] [any|all] [of] [my|the] (timers|reminders|alarms)"
    " [(and|or) (timers|reminders|alarms)] [do i have|are there|are] [running|set|left|active] [now|today]";

const Phrase cancelBoth = u"(cancel|stop|clear) [all] [the|my] (timers and reminders|reminders and timers)";
const Phrase cancelSome = u"(cancel|stop|clear) [all|both] [of] [the|my|a|an|this|that|these|those] [{name:5}]"
                          " {errands} [(for|to|about|called|at) {label}]";

const Phrase reminders[] = {
    REMIND "(:| to| about) {label}", // which ends with the time
    REMIND " [for] {time}",
    REMIND " [for] {time}(:!({numeral})| to| about) {label}",
    u"{time} remind me (to|about) {label}",
};

const Phrase alarms = u"alarm";

const Phrase timers[] = {
    u"[" SET "] " ANY " " TIMER " [for|of|at] {time} [(for|to|called) {label}]",
    SET " " ANY " " TIMER " for {label} for {time}",
    SET " " ANY " !([a] (repeating|recurring)) {label:3} " TIMER " (for|of|at) {time}",
    u"[" SET "] " ANY " {time} " TIMER " [(for|to|called) {label}]",
    u"[" SET "] " ANY " {time} {label:1} " TIMER,
    u"[" SET "] " ANY " pomodoro [timer]",
};

/// Where a time begins at the end of a text, the longest one: "call Ann[ tomorrow at 9]". None gives -1.
qsizetype endingTime(const QString &text, const QDateTime &now)
{
    qsizetype start = text.indexOf(u' ');
    while (start > 0 && SpokenTime::meaningOf(text.sliced(start + 1), now, now).moments.isEmpty())
        start = text.indexOf(u' ', start + 1);
    return start;
}

/// "Buy milk", "eggs" and "some bread"
QStringList partsOf(const QString &label)
{
    static const Expression joint(uR"((?i)[,;.!?…]+\s+(?:(?:and|or)\s+)?|\s+(?:and|or|then|but)\s+)");
    return label.split(joint);
}

/// Things may be joined, as in "buy milk, eggs and some bread". Only a brain can tell other wishes and times apart.
bool isOneErrand(const QString &label)
{
    static const Phrase thing = u"[the|my|a|an|some|{digits}] {thing:2}";
    static const Phrase notAll[] = {
        u"… (this|that|it|these|those|them|one|ones|both)", // what was just talked about, or is seen beneath
        u"({digits}|{number}) …", // "at ten to nine"
        // "send the plan for tomorrow", "tell Ann the meeting is at 4", "check that the backup ran at 3"
        u"… (for|about|from|by|until|till|since|of|before|after|with|than|to|my|the|is|are)",
        u"(tell …|… (that|if|whether|{asks}) …)",
        u"… ((at|in|by|until|before|after) {numeral}|next|every|each|daily|weekly|monthly) …",
    };
    const QStringList parts = partsOf(label);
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
    const Kind kind = called.startsWith("alarm"_L1) ? Kind::Alarm
        : called.startsWith("reminder"_L1)          ? Kind::Reminder
                                                    : Kind::Timer;
    const QStringList query{match.words("name"_L1), match.words("label"_L1), Cases::rawValue(kind)};
    return Cancel{query.join(u' ').simplified(), !called.endsWith(u's')};
}

/// Which "at 6" is meant, if that is clear: an alarm wakes, and nobody is reminded at night.
std::optional<QDateTime> momentMeant(const SpokenTime::Meaning &time, Kind kind)
{
    const auto isMeant = [&](const QDateTime &moment) {
        const int hour = moment.time().hour();
        return time.isOnOtherDay ? hour >= (kind == Kind::Alarm ? 5 : 9) && hour <= 12
                                 : kind == Kind::Alarm || hour >= 6;
    };
    const QDateTime next = time.moments.first();
    if (time.moments.size() == 1 || isMeant(next))
        return next;
    return time.isOnOtherDay && isMeant(time.moments.last()) ? std::optional(time.moments.last()) : std::nullopt;
}

/// "Say 6:30 am or 6:30 pm."
Unclear whichHalf(const SpokenTime::Meaning &time)
{
    QStringList halves;
    for (const QDateTime &moment : time.moments)
        halves << moment.time().toString(moment.time().minute() == 0 ? u"h ap"_s : u"h:mm ap"_s);
    return {u"Say %1."_s.arg(halves.join(" or "_L1))};
}

std::optional<Intent> reminder(const QString &label, const QString &time, const QDateTime &now,
                               Kind kind = Kind::Reminder)
{
    const SpokenTime::Meaning said = SpokenTime::meaningOf(time, now, now);
    const QStringList parts = partsOf(label);
    const auto hasTime = [&now](const QString &part) { return endingTime(part, now) > 0; };
    // "Call Ann tomorrow and Bob on Friday": each of these has its own time.
    if (said.moments.isEmpty() || !isOneErrand(label) || (parts.size() > 1 && std::ranges::any_of(parts, hasTime)))
        return std::nullopt;
    const bool isMoment =
        !SpokenTime::durationSeconds(time.sliced(std::min<qsizetype>(time.size(), 3))); // "in 5 minutes"
    // "Pay the rent on February first at ten": a day that isn't understood must not become today.
    static const Phrase mayHaveDay[] = {
        u"… (on|at|in|this|before|after) [{which:4}] (day[s]|week[s]|weekend|month|year['s]|holiday[s]|vacation|birthday"
        "|anniversary|payday|eve|christmas|easter|thanksgiving|halloween|{month}) …",
        u"… ({ordinal}|last|later|mon|tue[s]|wed|thu[r|rs]|fri|sat|sun|{digits}(st|nd|rd|th))",
        u"{verb:1} {object:1} … on {day:1}", // "call Ann on Diwali", but not "put on sunscreen"
    };
    if (isMoment && !said.isOnOtherDay && Phrase::whole(mayHaveDay, label))
        return std::nullopt;
    const auto moment = momentMeant(said, kind);
    if (!moment)
        return whichHalf(said);
    if (*moment <= now)
        return std::nullopt;
    return Add{kind, atLeastShortest(timeLeft(*moment, now)), label, isMoment};
}

std::optional<Intent> parseReminder(const Utterance &said, const QDateTime &now)
{
    static const Phrase namedDay =
        u"… on !({weekday}|next|this) (the ({ordinal}|last)|{name:1}) {weekday} …"; // "on Black Friday"
    for (const Phrase &form : reminders) {
        const auto match = said.takenBy(form);
        const QString time = match.words("time"_L1), label = match.words("label"_L1);
        if (!match || namedDay.whole(label))
            continue;
        if (const qsizetype end = endingTime(label, now); end > 0) { // "[Tomorrow] call Ann at 9"
            if (auto found = reminder(label.first(end), (time + label.sliced(end)).trimmed(), now))
                return found;
        }
        if (auto found = reminder(label, time, now))
            return found;
    }
    return std::nullopt;
}

std::optional<Intent> parseTimer(const Utterance &said, const QDateTime &now)
{
    for (const Phrase &form : timers) {
        const auto match = said.takenBy(form);
        if (!match)
            continue;
        const QString time = match.words("time"_L1), label = match.words("label"_L1);
        const bool isAlarm = alarms.in(said.request()) && !alarms.in(label);
        if (const auto duration = time.isEmpty() ? 25min : SpokenTime::durationSeconds(time))
            return isOneErrand(label)
                ? std::optional<Intent>(Add{isAlarm ? Kind::Alarm : Kind::Timer, atLeastShortest(*duration), label})
                : std::nullopt;
        if (!SpokenTime::meaningOf(label, now, now).moments.isEmpty()) // "an alarm for 8 for tomorrow"
            return std::nullopt;
        // An alarm "for 7" rings at that hour. A timer "for 3:30" may have minutes and seconds.
        if (auto found = isAlarm ? reminder(label, "at "_L1 + time, now, Kind::Alarm) : std::nullopt)
            return found;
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
    auto intent = parseReminder(request, now);
    if (!intent)
        intent = parseTimer(request, now);
    auto *add = intent ? std::get_if<Add>(&*intent) : nullptr;
    if (add)
        add->saidAt = now;
    if (add && add->label.isEmpty() && add->kind == Kind::Reminder)
        add->label = Cases::label(Kind::Reminder);
    else if (add)
        add->label = request.asSaid(add->label);
    return intent;
}
