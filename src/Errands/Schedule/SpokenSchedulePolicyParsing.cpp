#include "Errands/Schedule/SpokenSchedulePolicy.h"

#include "Language/SpokenTime.h"
#include "Platform/Expression.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace SpokenSchedulePolicy;
using SpokenTime::Marked;

namespace {

const Phrase anySubject[] = {u"(remind|reminder[s]|timer[s]|countdown[s]|pomodoro|alarm[s])", u"[wait|set|start] for"};

const Phrase listings[] = {
    (u"[list|show [me]|tell me|which|how many|what [are|'s]|are there|do i have|have i] [any|all] [of] [my|the]"
     " (timers|reminders) [(and|or) (timers|reminders)]"
     " [do i have|have i|are there|are] [running|set|left|pending|active|coming up] [right now|now|today]"),
};

// Not "clear the timer in that hook".
const Phrase cancelBoth =
    u"(cancel|stop|clear) [all] [of] [the|my] (timers and [the|my] reminders|reminders and [the|my] timers)";
const Phrase cancelSome = u"(cancel|stop|clear) [{several}] [of] [the|my|a|an|this|that|these|those] [{name:5}]"
                          " {errands} [(for|to|about|called) {label}]";

const Phrase reminders[] = {
    u"({remind}|{reminder}) ([in|for] {duration}|[for] {moment}) [please] [[to|about|that|of|for|called] {label}]",
    u"([in|for] {duration}|[for] {moment}) {remind} [[to|about|that|of|for|called] {label}]",
    u"[set|add|create] [a|an] {duration} reminder [[to|about|that|of|for|called] {label}]",
    // The time stands at one end: "catch the 5:30 train at 5".
    u"({remind} [to|about|that|of|for|called]|{reminder}(:| to| about| that| of| for| called)) {label} (in {duration}|{moment})",
};

/// "Email Ann every day at 9" would be done once, "pay next week at 9" tomorrow, and "5 minutes before" too late.
const Phrase otherTimes[] = {
    u"(before|after|ago|earlier|later|and|or|from|if|when|unless|until|past|every|{digits} to) …",
    u"… (before|after|again|and|or|by|until|till|since|every|each|daily|weekly|monthly)",
    (u"… (every|each|next|this|on|in|the) [other|{digits}]"
     " (day|week|month|year|weekend|weekday|{weekday}|morning|evening|night)[s]"),
};
/// "Take the pill at 8 and lock the door at 10" are two.
const Phrase anotherOrder[] = {
    u"({duration}|{moment})(,| and| then| or) {what}",
    u"(and|then) … ({duration}|{moment})",
    u"{what:1}, ([in] {duration}|{moment})",
    u"in {digits} (to|for)",
};

const Phrase timers[] = {
    (u"{set} [a|an|another|one] [new|quick|short] [{name:4}] {timer} [for|of|at|in|with|from]"
     " [about|around|roughly|exactly|like|maybe|just|uh|um|another|the next] {duration} [(for|to|called|named) {label}]"),
    u"{set} [a|an|another] {duration} [{name:4}] {timer} [(for|to|called|named) {label}]",
    u"{set} [a|an|another|one] [new|quick|short] [{name:4}] {timer} (for|called|named) {label} [for|in] {duration}",
    u"{set} (the|my) {timer} for {duration} [(for|to|called|named) {label}]",
    u"{set} (a|an) {timer} to {duration}",
    u"[wait|set|start] for {duration}",
    u"{set} [a|an|another|the|my] [new] pomodoro [timer]",
};
/// Not "set the poll timer to 5 seconds", nor "start a timer in the hook that refetches after 10".
const Phrase noName = u"(the|a|an|in|on|with|that|which|for|to|of|and|or|add|create|make|build|write|fix|change"
                      "|remove|use|show|repeating|recurring|hourly|daily|silent)";

/// "Buy milk, eggs and some bread", "call Ann and tell her the news". Whatever else is joined to it may be wished for at
/// once, which only the brain can judge.
bool isOneErrand(const QString &label)
{
    static const Expression joint(
        uR"((?i)[,;.!?…]+\s+(?:(?:and|or|then|but|also)\s+)*|\s+(?:and|or|then|but|also|plus|while)\s+)");
    static const Phrase moreOfIt[] = {u"{thing:1}", u"(the|my|a|an|some|{digits}) {thing:2}",
                                      u"{do:1} (it|them|her|him) …"};
    const QStringList parts = label.split(joint);
    return std::all_of(parts.begin() + 1, parts.end(), [](const QString &part) {
        return Phrase::whole(moreOfIt, part) && Utterance(part).isOnly(Utterance::Sense::Order);
    });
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
    const bool isOne = !called.endsWith(u's') && match.words("several"_L1).isEmpty();
    for (const auto slot : {"label"_L1, "name"_L1}) {
        if (const QString query = match.words(slot); !query.isEmpty())
            return isOneErrand(query) ? std::optional<Intent>(Cancel{query, kind, isOne}) : std::nullopt;
    }
    // One that was set by the clock is kept as a reminder.
    return isOne && called == "alarm"_L1 ? Cancel{{}, {}, isOne} : Cancel{Cases::rawValue(kind), kind, isOne};
}

std::optional<std::chrono::seconds> delayUntil(const QString &name, const QDateTime &now)
{
    const auto moment = SpokenTime::momentNamed(name, now);
    return moment ? std::optional(timeLeft(*moment, now)) : std::nullopt;
}

/// "Remind me in 10 minutes. The pasta is on." But "#42 needs a review", and so does what is quoted.
QString withoutLeadingSigns(const QString &text)
{
    const auto letter =
        std::ranges::find_if_not(text, [](QChar sign) { return sign.isSpace() || u".,;:!?-–—"_s.contains(sign); });
    return text.sliced(letter - text.begin());
}

/// "There's a cake in the oven" is what he wants to hear again.
QString newsBefore(const QString &text)
{
    static const Phrase news = u"{telling} {news:12}(,|;|.|!) remind";
    const auto match = news.atStart(text);
    return match ? text.first(match.start("news"_L1) + match.words("news"_L1).size()).trimmed() : QString();
}

std::optional<Add> parseReminder(const Marked &request, const QDateTime &now)
{
    static const Phrase clockAtTheEnd = u"{label} {moment}";
    static const Phrase elseToDo = u"[of] {asks}|and|then"; // "in 10 minutes, then run the tests"
    static const Phrase correction = u"(no|not|sorry|wait|rather|actually|i mean|make (it|that))"
                                     " (no|sorry|wait|rather|actually|i mean|make (it|that))*"
                                     " [at|in] ({digits}|{duration}|{moment})"; // "at 3, no, 4"
    static const Phrase clock = u"{moment}";
    // "At 3 pm EST", "at 3 pm London time to join the call", "at 9 weekdays to stretch". An errand that looks alike only
    // takes as long as the brain does.
    static const Expression moreOfTheTime(
        uR"((?i)\A\W*(?:[a-z][sd]t|(?:a[cekw]|ce|ee|nz)[sd]t|[cew]et|[ecmp]t|gmt|utc|eastern|central|mountain)"
        R"(|pacific|weekdays|(?:\S+ ){1,3}time)\b)");
    static const Phrase reference =
        u"(this|that|it|these|those|them)"; // what was just talked about, as the brain knows
    // Its own time, and too late to be reminded of it.
    static const Phrase happensThen[] = {
        u"… ({happens}|is|was)",
        u"((i|we) have|(i|we)'ve [got]|there's|there (is|are)) !(to) …", // a call
        u"… (i|we|he|she|they) {does:2}", // "tell the team we ship"
    };
    const auto match = Utterance(request.text()).takenBy(reminders);
    if (!match)
        return std::nullopt;
    QString label = withoutLeadingSigns(match.words("label"_L1));
    const QString moment = match.words("moment"_L1);
    const bool isRightBehind = match.start("label"_L1) == match.start("moment"_L1) + 2; // each time is one character
    if ((moment.isEmpty() && clock.atStart(label)) // "in a day at 9 to call Ann"
        || (!moment.isEmpty() && isRightBehind && moreOfTheTime->match(label).hasMatch()))
        return std::nullopt;
    const QString time = request.inWords(match.words("duration"_L1) + moment);
    auto delay = moment.isEmpty() ? SpokenTime::durationSeconds(time) : delayUntil(time, now);
    if (const auto end = clockAtTheEnd.whole(label);
        !delay && !moment.isEmpty() && end) { // "tomorrow to call Ann at 9"
        delay = delayUntil(time + u' ' + request.inWords(end.words("moment"_L1)), now);
        label = end.words("label"_L1);
    }
    if (!delay || !isOneErrand(label) || reference.whole(label) || elseToDo.atStart(label) || correction.atStart(label)
        || Phrase::in(anotherOrder, label) || Phrase::whole(otherTimes, request.inWords(label)))
        return std::nullopt;
    // What is to be done "at 5" is still told so.
    if (!label.isEmpty() && match.start("moment"_L1) > match.start("label"_L1)) {
        if (Phrase::whole(happensThen, label))
            return std::nullopt;
        if (!time.contains("tomorrow"_L1, Qt::CaseInsensitive)) // by then it is today
            label += u' ' + moment;
    }
    label = request.inWords(label.isEmpty() ? newsBefore(request.text()) : label);
    return Add{Kind::Reminder, atLeastShortest(*delay), label.isEmpty() ? u"Reminder"_s : label, !moment.isEmpty()};
}

std::optional<Add> parseTimer(const Marked &request)
{
    static const Phrase anotherTime =
        u"{duration}|and [for] {digits}|{digits} and|(and|then) [a|an] (another|one|1)"; // "for the eggs and 10 for the potatoes"
    // "Three quarters of an hour", "a hundred and twenty minutes", "10, no, 15 minutes"
    static const Phrase partOfTheTime = u"… (half|quarter|hundred|thousand|dozen|of|and|or|to|than|times|minus"
                                        "|no|sorry|wait|rather|actually|i mean|make (it|that))";
    const Utterance said(request.text());
    for (const Phrase &form : timers) {
        const auto match = said.takenBy(form);
        const QString name = match.words("name"_L1);
        if (!match || noName.in(name))
            continue;
        const QString time = request.inWords(match.words("duration"_L1));
        const auto duration = time.isEmpty() ? 25min : SpokenTime::durationSeconds(time);
        const QString label = name.isEmpty() ? match.words("label"_L1) : name;
        if (!duration || anotherTime.in(label) || partOfTheTime.whole(label) || !isOneErrand(label))
            return std::nullopt;
        return Add{Kind::Timer, atLeastShortest(*duration), label.isEmpty() ? time : request.inWords(label)};
    }
    return std::nullopt;
}

} // namespace

std::optional<Intent> SpokenSchedulePolicy::parse(const Utterance &request, const QDateTime &now)
{
    const QString text = request.request().simplified();
    // Each line may be a wish of its own; and a pasted text may happen to hold such words.
    if (text.size() > 400 || request.request().contains(u'\n') || !Phrase::in(anySubject, text))
        return std::nullopt;
    const Utterance said(SpokenTime::withDigits(text));
    if (auto cancel = parseCancel(said))
        return cancel;
    if (said.takenBy(listings))
        return List();
    const Marked marked(said.request());
    auto add = parseReminder(marked, now);
    if (!add)
        add = parseTimer(marked);
    if (add && !SpokenTime::durationSeconds(add->label))
        add->label = request.asSaid(add->label);
    return add;
}
