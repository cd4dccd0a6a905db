/*
 * Wraps a request into the sections of a work order. Outer blanks and Windows line breaks go
 * first, since the later steps split at plain line breaks. A request that already reads like a
 * work order gets a project line at most. Any other one gets its goal, the project's context, the
 * recent conversation, the steps of the task and fixed constraints, in that order. The sidecar's
 * text builds on the live agent's if there is a session, and is a short form without project facts
 * if there is none.
 */
#include "Sessions/Orders/AgentPromptComposer.h"

#include "Language/Utterance.h"
#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/OutsideText.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/Orders/WorkOrderTexts.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"
#include "Sessions/WorkOrder.h"

using namespace Qt::StringLiterals;

namespace {

// Used twice: goalLine() clips to it, and taskSteps() relies on it to know whether the goal
// section shows the whole request.
constexpr qsizetype longestGoal = 320;

QString normalized(QString message)
{
    return message.replace("\r\n"_L1, "\n"_L1).trimmed();
}

QStringList trimmedLines(const QString &text)
{
    QStringList lines;
    for (const QString &line : text.split(u'\n'))
        lines << line.trimmed();
    return lines;
}

// Any of three signs will do: two different markers, 500 characters with a line break among them,
// or 200 characters with three numbered lines. A marker counts once however often it occurs, so a
// request with a single block of code is not taken for a work order by that alone.
bool looksLikeAgentPrompt(const QString &text)
{
    static constexpr QStringView markers[] = {u"## goal",
                                              u"## task",
                                              u"## context",
                                              u"## constraints",
                                              u"definition of done",
                                              u"acceptance criteria",
                                              u"do not:",
                                              u"steps:",
                                              u"working directory",
                                              u"```"};
    static const Expression numbered(uR"(^\d+[\.\)]\s+\S)");
    const QString lower = text.toLower();
    if (std::ranges::count_if(markers, [&](QStringView marker) { return lower.contains(marker); }) >= 2)
        return true;
    if (Text::isLongerThan(text, 499) && text.contains(u'\n'))
        return true;
    return Text::isLongerThan(text, 199) && trimmedLines(text).filter(numbered).size() >= 3;
}

// "Fix the login\n\nand the logout" becomes "Fix the login and the logout": a run of line breaks
// turns into one space before the text is clipped.
QString goalLine(QString text)
{
    static const Expression lineBreaks(uR"(\n+)");
    return Text::clipped(text.replace(lineBreaks, u" "_s).trimmed(), longestGoal);
}

QString wrapKnownGood(const QString &text, const AgentSession &session)
{
    // Nothing is added if the text already names the project, in upper or lower case, or holds its
    // folder.
    if (session.projectName.isEmpty() || Text::containsWord(text.toLower(), session.projectName.toLower())
        || Text::containsAny(text, {session.cwd}))
        return text;
    const QString folder = session.cwd.isEmpty() ? QString() : u" · "_s + OutsideText::oneLine(session.cwd);
    return text + u"\n\n[Project: %1%2]"_s.arg(OutsideText::oneLine(session.projectName), folder);
}

QString recentThread(const AgentSession &session, qsizetype limit)
{
    const QList<SessionChatMessage> &messages = session.recentMessages;
    QStringList lines;
    // QList::last() must not be asked for more than the list has, hence the smaller of the two
    // numbers. The messages stay in their order, and a session without any gives an empty text,
    // for which forLiveAgent() leaves out the section.
    for (const SessionChatMessage &message : messages.last(std::min(limit, messages.size())))
        lines << (message.isUser ? "- User: "_L1 : "- Agent: "_L1)
                + Text::clipped(OutsideText::oneLine(WorkOrder::goalOf(message.text)), 180);
    return lines.join(u'\n');
}

/// How to go about the kind of work that the goal orders: "explain why the build is broken" wants nothing built or
/// fixed.
std::optional<QString> intentStep(const QString &goal)
{
    static const struct
    {
        Phrase order;
        QStringView step;
    } steps[] = {
        {u"fix", u"Reproduce or locate the failure, then apply a minimal fix with a verification path."},
        {u"refactor", u"Keep behavior identical; note any public API impact."},
        {u"(implement|add|build)", u"Implement the smallest vertical slice that satisfies the goal."},
        {u"(review|audit)", u"Inspect, then report findings with file:line evidence — no drive-by edits unless asked."},
    };
    const Utterance said(goal);
    // The phrases are tried one by one, as the step belongs to the one that matched. The first
    // match wins, so the order of the table decides where two would fit.
    for (const auto &[order, step] : steps) {
        if (said.ordersAtStart(std::span(&order, 1)))
            return step.toString();
    }
    return std::nullopt;
}

// A list of two or more steps in the request is taken over as it is. Otherwise the request itself
// becomes one step, between reading the code and a summary at the end, with advice on the kind of
// work if intentStep() has some.
QStringList taskSteps(const QString &goal, const AgentSession &session)
{
    static const Expression bullet(uR"(^[-•]\s+)");
    static const Expression number(uR"(^\d+[\.\)]\s+)");
    static const Expression form(uR"(\n(?:[ \t]+\S|```))"); // that of code, which is no list of steps
    const auto isStep = [](const QString &line) { return line.contains(bullet) || line.contains(number); };
    QStringList lines = trimmedLines(goal);
    // A null QString equals an empty one, so this drops the blank lines.
    lines.removeAll(QString());
    // The form is looked for in the goal, not in the lines, because these have lost their
    // indentation by now.
    if (std::ranges::count_if(lines, isStep) >= 2 && !goal.contains(form)) {
        // What leads to the list stands in the goal, if that has room for all of it.
        if (!Text::isLongerThan(goal, longestGoal))
            lines.erase(lines.begin(), std::ranges::find_if(lines, isStep));
        // The bullet goes before the number, so "- 1. Build" loses both. Lines that are no steps
        // but follow the first one stay, and become items too.
        for (QString &line : lines)
            line.remove(bullet).remove(number);
        return lines;
    }

    QStringList steps{u"Read the relevant code in %1 before editing."_s.arg(OutsideText::oneLine(session.projectName)),
                      goal};
    if (const auto step = intentStep(goal))
        steps << *step;
    return steps << u"When done, summarize changes and how to verify."_s;
}

QString projectContext(const AgentSession &session)
{
    QStringList lines{u"- Tooling: %1 (live — stay in this window)"_s.arg(OutsideText::oneLine(session.sourceLabel())),
                      "- Project: "_L1 + OutsideText::oneLine(session.projectName)};
    // A fact that the session lacks gives no line at all, rather than a label with nothing behind
    // it.
    const auto addIfKnown = [&](QLatin1StringView label, const QString &value) {
        if (!value.isEmpty())
            lines << label + OutsideText::oneLine(value);
    };
    addIfKnown("- Working directory: "_L1, session.cwd);
    // This note directly follows the working directory, which it is about.
    if (AgentWorkspacePolicy::isWeakWorkspace(session.cwd, Platform::current().folders.home))
        lines << WorkOrderTexts::weakWorkspaceNote.toString();
    addIfKnown("- Branch: "_L1, session.gitBranchText());
    addIfKnown("- Model hint: "_L1, session.modelText());
    addIfKnown("- Current task thread: "_L1, Text::clipped(session.subtitleText(), 160));
    addIfKnown("- Session id: "_L1, session.shortId());
    if (const auto track = SessionTrackRegistry::shared().track(session.id))
        lines << u"- Brillhaven track: %1 (%2)"_s.arg(track->code(), Cases::label(track->status()));
    return lines.join(u'\n');
}

} // namespace

QString AgentPromptComposer::forLiveAgent(const QString &rawMessage, const AgentSession &session)
{
    const QString request = normalized(rawMessage);
    if (request.isEmpty())
        return {};
    // Tested before a section is built: otherwise a finished work order would be packed into a
    // second one.
    if (looksLikeAgentPrompt(request))
        return wrapKnownGood(request, session);

    // The goal comes first: the agents' own lists name a session after its first words.
    QStringList sections{goalLine(request), WorkOrder::opening(OutsideText::oneLine(session.sourceLabel())),
                         "## Goal\n"_L1 + goalLine(request), "## Project context\n"_L1 + projectContext(session)};
    if (const QString thread = recentThread(session, 6); !thread.isEmpty())
        sections << u"## Recent conversation (for continuity — do not re-litigate)\n"_s + thread;
    sections << "## Task\n- "_L1 + taskSteps(request, session).join("\n- "_L1)
             << WorkOrderTexts::constraintsAndDefinitionOfDone.toString();
    return sections.join("\n\n"_L1);
}

QString AgentPromptComposer::forSidecarAgent(const QString &rawMessage, const std::optional<AgentSession> &session)
{
    if (session)
        return forLiveAgent(rawMessage, *session).append(WorkOrderTexts::sidecarRuntimeNotes);
    QString request = normalized(rawMessage);
    if (looksLikeAgentPrompt(request))
        return request;
    // The three texts are put in at one go, so a "%3" within the request stays as it is and isn't
    // taken for a place to fill.
    return u"## Goal\n%1\n\n## Task\n- %2%3"_s.arg(goalLine(request), request, WorkOrderTexts::sidecarConstraints);
}
