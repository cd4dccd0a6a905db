#include "Agent/Intent/OrchestratorIntentPolicy.h"

#include "Hands/Skills/GitHubProjectOpenPolicy.h"
#include "Agent/Intent/IntentPhrases.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/LiveAgentKind.h"

using namespace Qt::StringLiterals;
using namespace IntentPhrases;
using enum ActionHint;
using Text::containsAny;

static const Expression asksHow(
    uR"(^(?:\W*(?:hey|ok|so|and|vessa|ilvane)\b)*\W*(?:how|why|what|when|explain|where)\b)");

static bool wantsOpenGrok(const QString &text)
{
    const bool grokNamed = containsAny(text, {u"grok", u" quor"}) || text.startsWith("quor "_L1);
    return containsAny(text, grokOpenHints)
        || (grokNamed && containsAny(text, {u"open", u"launch", u"start"})
            && containsAny(text,
                           {u"folder", u"project", u"terminal", u"directory", u"repo", u"cwd", u" in ", u" with "}));
}

static bool wantsOpenAgent(const QString &text, std::optional<LiveAgentKind> named)
{
    // Cursor is opened as a program. In "with cursor keys" it is none.
    static const auto &inAgent = *new QRegularExpression(Expression::compile(
        uR"(\b(?:(?:open|(?:folder|project) in) (?:%1)|(?:in|with) (?:%2)|(?:%2) terminal|claude code|pi agent)\b)"_s
            .arg(LiveAgentKinds::anyName({LiveAgentKind::Grok}),
                 LiveAgentKinds::anyName({LiveAgentKind::Grok, LiveAgentKind::Cursor}))));
    return text.contains(inAgent) || (text.contains("open"_L1) && named && named != LiveAgentKind::Grok);
}

static bool wantsPasteCursor(const QString &text)
{
    static const auto &agent =
        *new QRegularExpression(Expression::compile(uR"(\b(?:%1)\b)"_s.arg(LiveAgentKinds::anyName())));
    // `pasteHints` have "in codex" and the like, for the agents that they were written for.
    static const auto &order = *new QRegularExpression(Expression::compile(CodingAgents::completed(
        uR"(\b(?:(?:tell|ask|send to|into) (?:(?:the|my) )?(?:%1){|in agent})\b)"_s.arg(LiveAgentKinds::anyName()))));
    // "do it" and "go ahead" need no test of their own: they are among the hints.
    return containsAny(text, pasteHints) || text.contains(order)
        || (containsAny(text, {u"paste", u"send to"}) && text.contains(agent)) || containsAny(text, executeWordHints)
        || AgentWorkspacePolicy::looksLikeExecuteHandoff(text);
}

/// "Press Send order" and "open the form, then fill in the name", but not "fix the click handler".
static bool wantsScreen(const QString &text)
{
    static const Expression order(
        uR"((?:^|[,;.!?] (?:then )?|\b(?:and|then|please|you|to|just) )(?:(?:press|click|double-click|right-click|tap|tick|untick) (?!releases?\b|kit\b|handlers?\b|events?\b)\S)"
        R"(|fill (?:in|out) |(?:type|enter|put) .+ (?:into|in) (?:the|that|this) .*(?:field|box|form|search|dialog|window|input)\b|type .+ into |select .+ (?:from|in) the .*(?:menu|list|dropdown)\b))");
    return containsAny(text, screenHints) || (text.contains(order) && !text.contains(asksHow));
}

static bool wantsArrangeTerminals(const QString &text)
{
    // Not "put the settings side by side with the preview", nor "split the terminal module".
    static const Expression windowsInPlaces(
        uR"(\b(?:terminals|tabs|sessions|agents|(?:terminal|shell|agent) windows)\b.*\b(?:side[ -]by[ -]side|next to each other|(?:in|into) (?:a |one )?(?:grid|columns?|rows?)|on (?:one|the same|a single|my|this) screen)"
        R"(|(?:in|into) (?:separate|different|their own|own|single|new) windows?|apart)\b)"
        R"(|\b(?:tile|arrange|spread(?: out)?|line up|lay out|separate|detach) (?:all )?(?:(?:my|the|our|these|those|open|of) )*(?:terminals|tabs|sessions|agents|(?:terminal|shell|agent) windows)\b)");
    if (text.contains(windowsInPlaces) && !text.contains(asksHow))
        return true;
    return containsAny(text, arrangeHints) || (containsAny(text, {u"arrange", u"tile"}) && text.contains("terminal"_L1))
        || (text.contains("organize"_L1) && containsAny(text, organizeWords))
        || (text.contains("organise"_L1) && containsAny(text, organiseWords));
}

static bool wantsWebBuild(const QString &text)
{
    return containsAny(text, webBuildVerbs)
        && (containsAny(text, webBuildNouns) || (text.contains(" page"_L1) && containsAny(text, pageQualifiers)));
}

static bool wantsOpenPath(const QString &text)
{
    return containsAny(text, pathOpenHints) || containsAny(text, {u"http://", u"https://"})
        || (text.contains("open "_L1) && (containsAny(text, localPlaceWords) || containsAny(text, webHostMarks)))
        || (text.contains("hub"_L1) && GitHubProjectOpenPolicy::parse(text));
}

static bool wantsNotes(const QString &text)
{
    return containsAny(text, notesHints) || (text.contains("note"_L1) && containsAny(text, noteVerbs));
}

static bool wantsMail(const QString &text)
{
    return containsAny(text, mailHints) || (text.contains("mail"_L1) && containsAny(text, mailVerbs));
}

static bool wantsCalendar(const QString &text)
{
    return containsAny(text, calendarHints) || (text.contains("calendar"_L1) && containsAny(text, calendarWords))
        || (text.contains("meeting"_L1) && containsAny(text, meetingVerbs));
}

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
    const std::optional<LiveAgentKind> named = LiveAgentKinds::mentionedIn(text);

    add(OpenGrok, wantsOpenGrok(text));
    add(OpenAgent, wantsOpenAgent(text, named) && !(actions.contains(OpenGrok) && named == LiveAgentKind::Grok));
    add(PasteCursor, wantsPasteCursor(text));
    add(Screen, wantsScreen(text));
    add(ArrangeTerminals, wantsArrangeTerminals(text));
    add(RunAgent, containsAny(text, runAgentHints));
    add(PasteCursor, containsAny(text, codingDiyHints));
    add(PasteCursor, !actions.contains(PasteCursor) && wantsWebBuild(text));
    add(FileWrite, !actions.contains(PasteCursor) && containsAny(text, writeHints));
    add(OpenPath, wantsOpenPath(text));
    add(OpenTerminal, containsAny(text, {u"open terminal", u"new terminal", u"open a shell"}));
    add(OpenFinder, containsAny(text, {u"open finder", u"reveal in finder", u"show in finder"}));
    add(OpenApp, containsAny(text, {u"open cursor", u"open safari", u"open chrome", u"open app", u"launch "}));
    suppressPathAndTerminalForNamedAgent(actions, text, named);
    add(Notes, wantsNotes(text));
    add(Mail, wantsMail(text));
    add(Calendar, wantsCalendar(text));
    add(GenericOpen, actions.isEmpty() && containsAny(text, {u"open the", u"open that", u"open this"}));
    return actions;
}
