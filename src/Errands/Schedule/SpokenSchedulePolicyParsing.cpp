#include "Errands/Schedule/SpokenSchedulePolicy.h"

#include "Errands/Schedule/SpokenTime.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace SpokenSchedulePolicy;

static QString withoutPunctuation(const QString &text)
{
    static const Expression atTheEnds(uR"(^[\s\p{P}]+|[\s\p{P}]+$)");
    return text.simplified().remove(atTheEnds);
}

/// From its first word that counts, to its last.
static QString bareRequest(const QString &text)
{
    // A greeting may have a name after it, or the request.
    static const Expression courtesy(
        uR"(^(?:(?:please|(?:can|could|would) you|(?:hey|ok|okay)(?:[\s,]+(?![0-9]|(?:please|can|could|would|set|start)"
        R"(|remind|reminder|timer|cancel|stop|clear|list|show|what)\b)\w+)?)[\s,]+)+|[\s,]+please$)");
    return withoutPunctuation(text).remove(courtesy);
}

static std::optional<Intent> parseCancel(const QString &request)
{
    // Not "clear the timer in that hook".
    static const Expression form(
        uR"(^(?:cancel|stop|clear) (.*\b(?:timer|reminder)s?)(?: (?:for|to|about|called) (.+))?$)");
    static const Expression filler(
        uR"(\b(?:timers?|reminders?)\b|^(?:(?:all|both|of|the|an?|my|every|this|that|these|those)\b\s*)+)");
    static const Expression joiningWords(uR"(^(?:(?:and|all|the|my)\b\s*)*$)");
    const auto match = form->match(request);
    if (!match.hasMatch())
        return std::nullopt;
    const QString named = match.captured(1);
    const QString query = match.hasCaptured(2) ? match.captured(2) : QString(named).remove(filler).simplified();
    if (!query.contains(joiningWords))
        return Cancel{query};
    const bool hasTimer = named.contains("timer"_L1);
    if (hasTimer && named.contains("reminder"_L1))
        return Cancel();
    return Cancel{Cases::rawValue(hasTimer ? Kind::Timer : Kind::Reminder)};
}

static bool isList(const QString &request)
{
    // Not "what timers does the scheduler start", nor "make sure we don't leak any timers".
    static const Expression form(
        uR"(^(?:(?:list|show|what|what's|which|how many|are|is|do|i|have|there|tell|give|me|any|all|my|the) )*)"
        R"((?:timers|reminders))"
        R"((?: (?:and|or|timers|reminders|do|i|have|are|there|running|set|left|pending|active|right|now|today|coming|up))*$)");
    return request.contains(form);
}

static QString extractLabel(QString text, std::initializer_list<QLatin1StringView> dropping)
{
    bool hasFoundItsTo = false;
    for (const auto leadIn :
         {"remind me to "_L1, "remind me "_L1, "reminder to "_L1, "timer for "_L1, "timer of "_L1}) {
        if (text.contains(leadIn)) {
            text = text.section(leadIn, 1);
            hasFoundItsTo = leadIn.endsWith("to "_L1);
            break;
        }
    }
    if (const QString purpose = text.section(" to "_L1, 1).trimmed(); !hasFoundItsTo && purpose.size() >= 2)
        text = purpose;
    for (const QLatin1StringView word : dropping)
        text.replace(word, " "_L1);
    static const Expression durationPhrase(
        uR"(\b(in|for|at)\s+(?:\d+(?:\.\d+)?\s*(seconds?|secs?|minutes?|mins?|hours?|hrs?|h|m|s)|half an hour|an hour|a minute)\b)");
    static const Expression filler(uR"(\b(set an?|start an?|start|set|please|hey vessa|ok vessa)\b)");
    text = withoutPunctuation(text.replace(durationPhrase, u" "_s).replace(filler, u" "_s));
    const bool isLabel = Text::isLongerThan(text, 1) && !Text::isAmong(text, {u"a", u"the", u"for", u"in", u"me"});
    return isLabel ? Text::first(text, 80) : QString();
}

/// "An hour and a half", "2 days": some other number of the sentence would be taken for the time.
/// "Every 5 minutes" would be done once, and "5 minutes before" something at the wrong time.
static bool hasUnreadAmount(QString request)
{
    static const Expression unread(
        uR"(\b(?:half|quarters?|few|couple|hundred)(?: of)?(?: an?)?[ -](?:[0-9]+ )?(?:second|minute|hour)s?\b)"
        R"(|\b(?:second|minute|hour)s? and a (?:half|quarter)\b|\bin \w+ (?:day|week|month)s?\b|\bpast )"
        R"(|\b(?:second|minute|min|hour)s? (?:before|after|ago|earlier)\b)"
        R"(|\bevery (?:other |[0-9]+ )?(?:second|minute|hour|day|week|month|morning|evening|night|(?:mon|tues|wednes|thurs|fri|satur|sun)day))");
    return request.remove("half an hour"_L1).contains(unread);
}

/// A time of day alone is the next such time, which "tomorrow" or "on friday" may not mean.
static bool isOnTheDayNamed(const QString &request, const QDateTime &time, const QDateTime &now)
{
    static const Expression laterDay(
        uR"(\b(?:(?:on|next|this) (?:(?:mon|tues|wednes|thurs|fri|satur|sun)day|week|month|weekend))"
        R"(|(?:mon|tues|wednes|thurs|fri|satur|sun)day at)\b)");
    const bool isTomorrow = time.date() > now.date();
    const int hour = time.time().hour();
    return !request.contains(laterDay) && (isTomorrow || !Text::containsWord(request, u"tomorrow"))
        && (hour >= 17 || !Text::containsAny(request, {u"tonight", u"this evening", u"in the evening"}))
        && (hour < 12 || !Text::containsAny(request, {u"in the morning", u"tomorrow morning"}));
}

static std::optional<Intent> parseReminder(const QString &request, const QDateTime &now)
{
    static const Expression question(uR"(\bremind me,? (?:of )?(?:what|where|who|why|which|how)\b)");
    // Not "remind users after 5 minutes", nor "add a button that says remind me in 10 minutes".
    static const Expression form(
        uR"((?:^|[,;.?!] |\b(?:and|then|so|please|you|you to) )remind me\b|^remind (?:to|in|at)\b)"
        R"(|^(?:(?:set|add) (?:me )?(?:a )?)?reminder(?=$|[,:]| (?:to|for|at|about|called|[0-9]|in [0-9a])))");
    if (!request.contains(form) || request.contains(question))
        return std::nullopt;
    auto delay = SpokenTime::durationSeconds(request);
    if (!delay) {
        delay = SpokenTime::clockDelaySeconds(request, now);
        if (!delay || !isOnTheDayNamed(request, now.addSecs(delay->count()), now))
            return std::nullopt;
    }
    const QString label = extractLabel(request, {"reminder"_L1, "remind me"_L1, "remind"_L1});
    return Add{Kind::Reminder, clamped(*delay), label.isEmpty() ? u"Reminder"_s : label};
}

static std::optional<Intent> parseTimer(const QString &request)
{
    // Not "set the poll timer to 5 seconds", nor "timer leaks after 10 minutes".
    static const Expression named(
        uR"(^(?:(?:set|start) (?!the (?!timer for ))((?:(?!(?:in|on|with|that|which)\b)\S+ ){0,6})|[0-9](?:\S* ){1,4})?)"
        R"((?:timer|countdown|pomodoro|alarm))"
        R"((?=$|[,:]| (?:for|of|at|to|called|named|with|from|so|[0-9]+\w*|half|an?|in (?:[0-9]+\w*|an?|half))\b))");
    static const Expression onlyAWait(uR"(^(?:wait |set |start )?for (.+)$)");
    const auto timer = named->match(request);
    const auto wait = onlyAWait->match(request);
    if (!timer.hasMatch() && !(wait.hasMatch() && SpokenTime::isOnlyADuration(wait.captured(1))))
        return std::nullopt;
    auto duration = SpokenTime::durationSeconds(request);
    if (!duration && request.contains("pomodoro"_L1))
        duration = 25min;
    if (!duration)
        return std::nullopt;
    QString label = extractLabel(request, {"timer"_L1, "countdown"_L1, "pomodoro"_L1});
    // "Set a tea timer for 3 minutes" is about the tea.
    static const Expression noName(
        uR"(\b(?:an?|the|my|me|up|new|another|second|quick|short)\b|\b[0-9]\S*(?: (?:second|minute|min|hour)s?\b)?)");
    const QString name = timer.captured(1).remove(noName).simplified();
    const bool isNamed = Text::isLongerThan(name, 1) && !SpokenTime::isOnlyADuration(name);
    if (isNamed && (label.isEmpty() || SpokenTime::durationSeconds(label)))
        label = name;
    return Add{Kind::Timer, clamped(*duration), label};
}

std::optional<Intent> SpokenSchedulePolicy::parse(const QString &utterance, const QDateTime &now)
{
    if (utterance.size() > 400) // a pasted text that happens to hold such words
        return std::nullopt;
    const QString request = SpokenTime::withDigits(bareRequest(utterance.toLower().replace(u'’', u'\'')));
    if (auto cancel = parseCancel(request))
        return cancel;
    if (isList(request))
        return List();
    if (hasUnreadAmount(request)) // the brain reads it, and has the tools
        return std::nullopt;
    const auto reminder = parseReminder(request, now);
    return reminder ? reminder : parseTimer(request);
}
