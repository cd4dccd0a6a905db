#include "Errands/Schedule/SpokenSchedulePolicy.h"

#include "Errands/Schedule/SpokenTime.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace SpokenSchedulePolicy;
using SpokenTime::Marked;

#define WEEKDAYS "(?:mon|tues|wednes|thurs|fri|satur|sun)days?"

static std::optional<Intent> parseCancel(const WholeCommand &command)
{
    // Not "clear the timer in that hook".
    static const Expression form(
        uR"((?i)^(?:cancel|stop|clear) (.*\b(?:timer|reminder|alarm|countdown)s?)(?: (?:for|to|about|called) (.+))?$)");
    static const Expression filler(
        uR"((?i)\b(?:timers?|reminders?|alarms?|countdowns?)\b|^(?:(?:all|both|of|the|an?|my|every|this|that|these|those)\b\s*)+)");
    static const Expression joiningWords(uR"((?i)^(?:(?:and|all|the|my)\b\s*)*$)");
    const auto match = command.match(form);
    if (!match.hasMatch())
        return std::nullopt;
    const QString named = match.captured(1).toLower();
    const bool hasReminder = named.contains("reminder"_L1);
    const auto kind = hasReminder ? Kind::Reminder : Kind::Timer;
    const QString query = match.hasCaptured(2) ? match.captured(2) : QString(named).remove(filler).simplified();
    if (!query.contains(joiningWords))
        return Cancel{query, kind};
    if (hasReminder && named.contains("timer"_L1))
        return Cancel();
    static const Expression several(uR"(s$|\b(?:all|both|every)\b)");
    return Cancel{Cases::rawValue(kind), kind, !named.contains(several)};
}

static bool isList(const WholeCommand &command)
{
    // Not "what timers does the scheduler start", nor "make sure we don't leak any timers".
    static const Expression form(
        uR"((?i)^(?:(?:list|show|what|what's|which|how many|are|is|do|i|have|there|tell|give|me|any|all|my|the) )*)"
        R"((?:timers|reminders))"
        R"((?: (?:and|or|timers|reminders|do|i|have|are|there|running|set|left|pending|active|right|now|today|coming|up))*$)");
    return command.is(form);
}

/// Until the time in words: "in 10 minutes" or "tomorrow at 9".
static std::optional<std::chrono::seconds> delayUntil(const QString &time, const QDateTime &now)
{
    static const Expression leadIn(uR"((?i)^(?:in|for) )");
    if (const auto duration = SpokenTime::durationSeconds(QString(time).remove(leadIn)))
        return duration;
    const auto moment = SpokenTime::momentNamed(time, now);
    return moment ? std::optional(timeLeft(*moment, now)) : std::nullopt;
}

/// "Email Ann every day at 9" would be done once, "pay next week at 9" tomorrow, and "5 minutes before" too late.
static bool saysMoreOfTheTime(const QString &label)
{
    static const Expression otherTimes(
        uR"((?i)^(?:before|after|ago|earlier|later|and|or|from|if|when|unless|until|past|every|[0-9]+ to)\b)"
        R"(|\b(?:before|after|again|and|or|by|until|till|since|every|each|daily|weekly|monthly)$)"
        R"(|\b(?:every|each|next|this|on|in|the) (?:other |[0-9]+ )?(?:days?|weeks?|months?|year|weekends?|weekdays?|)" WEEKDAYS
        R"(|morning|evening|night)$)"
        R"(| and (?:then |also )*(?:(?:set|start) (?:an?|another)|remind me) )");
    return label.contains(otherTimes);
}

static std::optional<Intent> parseReminder(const Marked &request, const QDateTime &now)
{
// The time stands at one end: "catch the 5:30 train at 5".
#define TIME_FIRST "(?<time>(?:in |for )?" SPOKEN_DURATION "|(?:for )?" SPOKEN_MOMENT ")"
#define TIME_LAST "(?<time>in " SPOKEN_DURATION "|" SPOKEN_MOMENT ")"
#define ABOUT "(?:to |about |that |of |for |called )?(?<label>.+?)"
#define REMIND \
    R"((?:(?:i|i'm|i've|we|the|my|there|it)\b[^,;.?!]{2,60}[,;.!] )?remind(?: me|(?= (?:to |in |[\x{E100}-\x{E1FF}]))))"
#define REMINDER "(?:(?:set|add|create|make)(?: me)? )?(?:(?:an?|another|the) )?reminder"
    static const Expression forms[] = {
        Expression(uR"((?i)^)" REMIND ",? " TIME_FIRST "(?:[,:]? " ABOUT ")?$"),
        Expression(uR"((?i)^)" REMINDER ",? " TIME_FIRST "(?:[,:]? " ABOUT ")?$"),
        Expression(uR"((?i)^)" TIME_FIRST ",? " REMIND "(?: " ABOUT ")?$"),
        Expression(uR"((?i)^(?:set |add |create )?(?:an? )?(?<time>)" SPOKEN_DURATION ") reminder(?: " ABOUT ")?$"),
        Expression(uR"((?i)^)" REMIND " " ABOUT ",? " TIME_LAST "$"),
        Expression(uR"((?i)^)" REMINDER "(?::|(?= (?:to|about|that|of|for|called) )) " ABOUT ",? " TIME_LAST "$"),
    };
#undef TIME_FIRST
#undef TIME_LAST
#undef ABOUT
#undef REMIND
#undef REMINDER
    static const Expression question(uR"((?i)^(?:of )?(?:what|where|who|why|which|how)\b)");
    static const Expression clockAtTheEnd(uR"( ()" SPOKEN_MOMENT ")$");
    const WholeCommand command(request.text());
    for (const Expression &form : forms) {
        const auto match = command.match(form);
        if (!match.hasMatch())
            continue;
        QString label = match.captured(u"label");
        QString time = request.inWords(match.captured(u"time"));
        auto delay = delayUntil(time, now);
        if (const auto clock = clockAtTheEnd->match(label); !delay && clock.hasMatch()) { // "tomorrow to call Ann at 9"
            delay = delayUntil(time + u' ' + request.inWords(clock.captured(1)), now);
            label.chop(clock.capturedLength());
        }
        if (!delay || label.contains(question) || saysMoreOfTheTime(request.inWords(label)))
            return std::nullopt;
        // What is to be done "at 5" is still told so.
        const bool isAtAnHour = match.capturedStart(u"time") > match.capturedStart(u"label")
            && !time.startsWith("in "_L1, Qt::CaseInsensitive);
        label = request.inWords(isAtAnHour && !label.isEmpty() ? label + u' ' + match.captured(u"time") : label);
        return Add{Kind::Reminder, atLeastShortest(*delay), label.isEmpty() ? u"Reminder"_s : Text::first(label, 80)};
    }
    return std::nullopt;
}

static std::optional<Intent> parseTimer(const Marked &request)
{
#define SET "(?:(?:set|start|begin|give)(?: me| up)? )?"
#define TIMER "(?:timer|countdown|pomodoro|alarm)"
#define DURATION "(?<duration>" SPOKEN_DURATION ")"
#define PURPOSE "(?:,? (?:for|to|called|named) (?<label>.+))?"
// Not "set the poll timer to 5 seconds", nor "start a timer in the hook that refetches after 10".
#define A_NAMED \
    R"((?:(?:an?|another|one|new|quick|short) )*(?<name>(?:(?!(?:the|an?|in|on|with|that|which|for|to|of|and|or|add|create|make|build|write|fix|change|remove|use|show)\b)[\w'-]+ ){0,4}?))"
    static const Expression forms[] = {
        Expression(uR"((?i)^)" SET A_NAMED TIMER "[,:]?(?: for| of| at| in| with| from)? " DURATION PURPOSE "$"),
        Expression(uR"((?i)^)" SET "(?:(?:an?|another) )?" DURATION " " A_NAMED TIMER PURPOSE "$"),
        Expression(uR"((?i)^)" SET A_NAMED TIMER "(?: for| called| named) (?<label>.+?),? (?:for )?" DURATION "$"),
        Expression(uR"((?i)^)" SET "(?:the|my) " TIMER " for " DURATION PURPOSE "$"),
        Expression(uR"((?i)^)" SET "an? " TIMER " to " DURATION "$"),
        Expression(uR"((?i)^(?:wait |set |start )?for )" DURATION "$"),
        Expression(uR"((?i)^)" SET "(?:(?:an?|another|the|my|new) )*pomodoro(?: timer)?$"),
    };
#undef SET
#undef TIMER
#undef DURATION
#undef PURPOSE
#undef A_NAMED
    static const Expression anotherTime(uR"([\x{E000}-\x{E0FF}])");
    const WholeCommand command(request.text());
    for (const Expression &form : forms) {
        const auto match = command.match(form);
        if (!match.hasMatch())
            continue;
        const QString said = request.inWords(match.captured(u"duration"));
        const auto duration = said.isEmpty() ? 25min : SpokenTime::durationSeconds(said);
        const QString name = match.captured(u"name").trimmed();
        const QString label = name.isEmpty() ? match.captured(u"label") : name;
        if (!duration || label.contains(anotherTime))
            return std::nullopt;
        return Add{Kind::Timer, atLeastShortest(*duration),
                   label.isEmpty() ? said : Text::first(request.inWords(label), 80)};
    }
    return std::nullopt;
}

std::optional<Intent> SpokenSchedulePolicy::parse(const WholeCommand &request, const QDateTime &now)
{
    static const Expression subject(uR"((?i)remind|timer|countdown|pomodoro|alarm|^(?:(?:wait|set|start) )?for )");
    if (request.text().size() > 400
        || !request.text().contains(subject)) // or a pasted text that happens to hold such words
        return std::nullopt;
    const WholeCommand command(SpokenTime::withDigits(request.text().simplified()));
    if (auto cancel = parseCancel(command))
        return cancel;
    if (isList(command))
        return List();
    const Marked marked(command.text());
    const auto reminder = parseReminder(marked, now);
    return reminder ? reminder : parseTimer(marked);
}
