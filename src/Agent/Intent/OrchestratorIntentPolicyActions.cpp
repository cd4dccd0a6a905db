#include "Agent/Intent/OrchestratorIntentPolicy.h"

#include "Hands/Skills/GitHubProjectOpenPolicy.h"
#include "Hands/Skills/NoteWriteSkill.h"
#include "Agent/Intent/IntentPhrases.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/LiveAgentKind.h"

using namespace Qt::StringLiterals;
using namespace IntentPhrases;
using enum ActionHint;
using Text::containsAny;

/// Whole words, or "do it" would be in "undo items", and "the plan" in "the plane".
template<typename Phrases = std::initializer_list<QStringView>>
static bool says(const QString &text, const Phrases &phrases)
{
    return std::ranges::any_of(phrases,
                               [&text](QStringView phrase) { return Text::containsWord(text, phrase.trimmed()); });
}

/// What may stand behind a thing that is spoken of itself: "send an email to Ann", but not "write an email validator".
#define ITSELF \
    R"((?=[.,:;!?]|$| (?:to|from|about|for|of|that|which|saying|with|and|or|in|on|at|by|called|titled|named|please|now|today|tomorrow|this|next|again)\b))"

/// What is asked, denied or told is no order: "did you do it?", "don't do it", "it crashes when I do that".
static QString ordersIn(QString text)
{
#define CLAUSE_END R"((?=[,;.!?]+(?:\s|$)|\n|$)"
    static const Expression question(
        uR"((?:^|[.!?;]\s|\n)\W*(?:(?:hey|ok|okay|so|and|but|oh|vessa|ilvane)\b\W*)*)"
        uR"((?:how(?! about)|why(?! (?:not|don['’]?t)\b)|what|when|where|who|which|explain|is|are|am|was|were|did|does|has|should)"
        uR"(|(?:do|have) (?:i|you|we|they)|(?:tell|remind) me (?:how|why|what|when|where|who|which))\b.*?)" CLAUSE_END
        ")");
    static const Expression statement(
        uR"((?:(?<!why )\b(?:(?:do|does|did|wo|ca|should)n['’]?t|not|never|cannot|nicht|kein\w*))"
        uR"(|(?:^|[,;.!?]\s|\n|\b(?:and|but|so|then)\s)\W*(?:when(?:ever)?|if|while|because|since|until|unless|once|it|nothing|nobody)"
        uR"(|i(?:['’]?ll| will|['’]?m| am|['’]?ve| have| did| do)(?! execute)))\b.*?)" CLAUSE_END
        R"(|\s(?:and|but|so|then)\s))");
#undef CLAUSE_END
    return text.remove(question).remove(statement);
}

static bool wantsOpenGrok(const QString &text)
{
    const bool grokNamed = containsAny(text, {u"grok", u" quor"}) || text.startsWith("quor "_L1);
    return says(text, grokOpenHints)
        || (grokNamed && containsAny(text, {u"open", u"launch", u"start"})
            && containsAny(text,
                           {u"folder", u"project", u"terminal", u"directory", u"repo", u"cwd", u" in ", u" with "}));
}

static bool wantsOpenAgent(const QString &text)
{
    // Cursor is opened as a program. In "with cursor keys" it is none, nor is one opened with "open codex docs".
    static const auto &inAgent = *new QRegularExpression(Expression::compile(
        uR"(\b(?:(?:folder|project) in (?:%1)|open\b.{0,80} in (?:%1)|(?:in|with) (?:%2)|(?:%2) terminal|claude code|pi agent)\b)"
        R"(|\b(?:open|launch|start)(?: up)?(?: (?:an?|the|my|new|another|second|fresh))* (?:%1)(?: (?:cli|agent|session|terminal|window|tab))?)" ITSELF
        ""_s.arg(LiveAgentKinds::anyName({LiveAgentKind::Grok}),
                 LiveAgentKinds::anyName({LiveAgentKind::Grok, LiveAgentKind::Cursor}))));
    return text.contains(inAgent);
}

static bool wantsPasteCursor(const QString &text)
{
    static const auto &agent =
        *new QRegularExpression(Expression::compile(uR"(\b(?:%1)\b)"_s.arg(LiveAgentKinds::anyName())));
    // `pasteHints` have "in codex" and the like, for the agents that they were written for.
    static const auto &order = *new QRegularExpression(Expression::compile(CodingAgents::completed(
        uR"(\b(?:(?:tell|ask|send to|into) (?:(?:the|my) )?(?:%1){|in agent})\b)"_s.arg(LiveAgentKinds::anyName()))));
    // "Let cursor be 0" and "get pi" are code.
    static const auto &address = *new QRegularExpression(Expression::compile(
        uR"((?:\b(?:have|let|get|send (?:it|this|that) to|sag|frag|lass|bitte) |^(?:hey )?(?=\S+(?:[,:]| should\b| soll\b)))(?:%1)\b)"
        R"(|\b(?:tell|ask) (?:both|everyone|the (?:other|one)|(?:the|my|all)(?: [\w-]+)? (?:agents?|sessions?))\b)"_s
            .arg(LiveAgentKinds::anyName({LiveAgentKind::Cursor, LiveAgentKind::Pi}))));
    // "do it" and "go ahead" need no test of their own: they are among the hints.
    return says(text, pasteHints) || text.contains(order) || text.contains(address)
        || (containsAny(text, {u"paste", u"send to"}) && text.contains(agent)) || says(text, executeWordHints)
        || AgentWorkspacePolicy::looksLikeExecuteHandoff(text);
}

/// "Press Send order" and "open the form, then fill in the name", but not "fix the click handler".
static bool wantsScreen(const QString &text)
{
    static const Expression order(
        uR"((?:^|[,;.!?] (?:then )?|\b(?:and|then|please|you|to|just) )(?:(?:press|click|double-click|right-click|tap|tick|untick) (?!releases?\b|kit\b|handlers?\b|events?\b)\S)"
        R"(|(?:play|pause|resume|skip) (?:(?:the|my|some|this|next) )*(?:music|songs?|tracks?|playlist|podcast|album|radio|video|playback)\b)" ITSELF
        R"(|fill (?:in|out) |(?:type|enter|put) .+ (?:into|in) (?:the|that|this) .*(?:field|box|form|search|dialog|window|input)\b|type .+ into |select .+ (?:from|in) the .*(?:menu|list|dropdown)\b))");
    return says(text, screenHints) || ordersIn(text).contains(order);
}

static bool wantsArrangeTerminals(const QString &text)
{
    // Not "put the settings side by side with the preview", nor "split the terminal module".
    static const Expression windowsInPlaces(
        uR"(\b(?:terminals|tabs|sessions|agents|(?:terminal|shell|agent) windows)\b.*\b(?:side[ -]by[ -]side|next to each other|(?:in|into) (?:a |one )?(?:grid|columns?|rows?)|on (?:one|the same|a single|my|this) screen)"
        R"(|(?:in|into) (?:separate|different|their own|own|single|new) windows?|apart)\b)"
        R"(|\b(?:tile|arrange|organi[sz]e|spread(?: out)?|line up|lay out|separate|detach) (?:all )?(?:(?:my|the|our|these|those|open|of) )*(?:terminals|tabs|sessions|agents|(?:terminal|shell|agent) windows)\b)");
    return text.contains(windowsInPlaces) || says(text, arrangeHints);
}

static bool wantsWebBuild(const QString &text)
{
    return containsAny(text, webBuildVerbs)
        && (containsAny(text, webBuildNouns) || (text.contains(" page"_L1) && containsAny(text, pageQualifiers)));
}

static bool wantsOpenPath(const QString &text)
{
    return says(text, pathOpenHints) || containsAny(text, {u"http://", u"https://"})
        || (text.contains("open "_L1) && (containsAny(text, localPlaceWords) || containsAny(text, webHostMarks)))
        || (text.contains("hub"_L1) && GitHubProjectOpenPolicy::parse(text));
}

#define SOME "(?: (?:me|us|an?|the|my|our|any|some|all|new|next|last|latest|quick|short|unread))*"

static bool wantsNotes(const QString &text)
{
    // "Write the release notes" does not speak of these.
    static const Expression order(uR"(\b(?:create|make|write|take|add|search|open|find|show|read))" SOME
                                  " notes?" ITSELF);
    return says(text, notesHints) || (text.contains(order) && !NoteWriteSkill::belongsElsewhere(text));
}

static bool wantsMail(const QString &text)
{
    static const Expression order(
        uR"(\b(?:send|compose|draft|write|open|check|read|show|search|find|get|got|answer|new|unread))" SOME
        R"( (?:e-?mails?|mail)\b)" ITSELF);
    return says(text, mailHints) || text.contains(order);
}

static bool wantsCalendar(const QString &text)
{
    static const Expression order(uR"(\b(?:schedule|add|create|book|plan|set up|arrange|move|cancel|new))" SOME
                                  R"((?: (?!code|pull)\w+)? (?:meeting|appointment|event|call)\b)" ITSELF);
    return says(text, calendarHints) || (says(text, {u"calendar"}) && says(text, calendarWords))
        || text.contains(order);
}
#undef ITSELF
#undef SOME

/// The folder and the terminal in "open the folder in a Claude terminal" are the agent's.
static void suppressPathAndTerminalForNamedAgent(QList<ActionHint> &actions, const QString &text,
                                                 std::optional<LiveAgentKind> named)
{
    if (!actions.contains(OpenGrok) && !actions.contains(OpenAgent))
        return;
    if (!containsAny(text, {u"http://", u"https://", u"www."}))
        actions.removeAll(OpenPath);
    if (actions.contains(OpenGrok) || named != LiveAgentKind::Cursor)
        actions.removeAll(OpenTerminal);
}

QList<ActionHint> OrchestratorIntentPolicy::detectActions(const QString &text)
{
    QList<ActionHint> actions;
    const auto add = [&actions](ActionHint action, bool isWanted) {
        if (isWanted)
            actions << action;
    };
    const QString orders = ordersIn(text);
    const std::optional<LiveAgentKind> named = LiveAgentKinds::mentionedIn(orders);

    add(OpenGrok, wantsOpenGrok(orders));
    add(OpenAgent, wantsOpenAgent(orders) && !(actions.contains(OpenGrok) && named == LiveAgentKind::Grok));
    add(PasteCursor, wantsPasteCursor(orders));
    add(Screen, wantsScreen(text));
    add(ArrangeTerminals, wantsArrangeTerminals(orders));
    add(RunAgent, says(orders, runAgentHints));
    add(PasteCursor, says(orders, codingDiyHints));
    add(PasteCursor, !actions.contains(PasteCursor) && wantsWebBuild(orders));
    add(FileWrite, !actions.contains(PasteCursor) && says(orders, writeHints));
    add(OpenPath, wantsOpenPath(orders));
    add(OpenTerminal, says(orders, {u"open terminal", u"new terminal", u"open a shell"}));
    add(OpenFinder, says(orders, {u"open finder", u"reveal in finder", u"show in finder"}));
    add(OpenApp,
        says(orders, {u"open cursor", u"open safari", u"open chrome", u"open app"}) || orders.startsWith("launch "_L1));
    suppressPathAndTerminalForNamedAgent(actions, orders, named);
    add(Notes, wantsNotes(text));
    add(Mail, wantsMail(text));
    add(Calendar, wantsCalendar(text));
    add(GenericOpen, actions.isEmpty() && says(orders, {u"open the", u"open that", u"open this"}));
    return actions;
}
