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
    static const Expression courtesy(uR"(^(?:(?:please|can you|could you|(?:hey|ok) \w+)[\s,]+)+|[\s,]+please$)");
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
    // Not "what timers does the scheduler start".
    static const Expression form(
        uR"((?:^|\b(?:list|what|any|show|my) )(?:timers|reminders))"
        R"((?: (?:and|or|timers|reminders|do|i|have|are|there|running|set|left|pending|active|right|now|today|coming|up))*$)");
    return request.contains(form) && request.count(u' ') < 10;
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

/// "An hour and a half", "ten minutes", "2 days": some other number of the sentence would be taken for the time.
static bool hasUnreadAmount(QString request)
{
    static const Expression unread(
        uR"(\b(?:half|quarters?|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|\w+teen|few|couple)"
        uR"(|(?:twen|thir|for|fif|six|seven|eigh|nine)ty(?:[ -]one)?)(?: of)?(?: an?)?[ -](?:second|minute|hour)s?\b)"
        uR"(|\b(?:second|minute|hour)s? and a (?:half|quarter)\b|\bin \w+ (?:day|week|month)s?\b)");
    return request.remove("half an hour"_L1).contains(unread);
}

static std::optional<Intent> parseReminder(const QString &request, const QDateTime &now)
{
    static const Expression question(uR"(\bremind me,? (?:what|where|who|why|which|how)\b)");
    static const Expression opening(uR"(^remind(?:er)?\b)");
    const bool isAskedFor = request.contains(opening)
        || Text::containsAny(request, {u"remind me", u"set a reminder", u"set reminder", u"add a reminder"});
    if (!isAskedFor || request.contains(question))
        return std::nullopt;
    const auto duration = SpokenTime::durationSeconds(request);
    const auto delay = duration ? duration : SpokenTime::clockDelaySeconds(request, now);
    if (!delay)
        return std::nullopt;
    const QString label = extractLabel(request, {"reminder"_L1, "remind me"_L1, "remind"_L1});
    return Add{Kind::Reminder, clamped(*delay), label.isEmpty() ? u"Reminder"_s : label};
}

static std::optional<Intent> parseTimer(const QString &request)
{
    // Not "set the poll timer to 5 seconds", nor "start the server and wait for 5 seconds".
    static const Expression named(
        uR"(^(?:(?:set|start) (?!the (?!timer for ))(?:\S+ ){0,6}|[0-9](?:\S* ){1,4})?(?:timer|countdown|pomodoro|alarm)\b)");
    static const Expression onlyAWait(uR"(^(?:wait |set |start )?for (.+)$)");
    const auto wait = onlyAWait->match(request);
    if (!request.contains(named) && !(wait.hasMatch() && SpokenTime::isOnlyADuration(wait.captured(1))))
        return std::nullopt;
    auto duration = SpokenTime::durationSeconds(request);
    if (!duration && request.contains("pomodoro"_L1))
        duration = 25min;
    if (!duration)
        return std::nullopt;
    return Add{Kind::Timer, clamped(*duration), extractLabel(request, {"timer"_L1, "countdown"_L1, "pomodoro"_L1})};
}

std::optional<Intent> SpokenSchedulePolicy::parse(const QString &utterance, const QDateTime &now)
{
    if (utterance.size() > 400) // a pasted text that happens to hold such words
        return std::nullopt;
    const QString request = bareRequest(utterance.toLower().replace(u'’', u'\''));
    if (auto cancel = parseCancel(request))
        return cancel;
    if (isList(request))
        return List();
    if (hasUnreadAmount(request)) // the brain reads it, and has the tools
        return std::nullopt;
    const auto reminder = parseReminder(request, now);
    return reminder ? reminder : parseTimer(request);
}
