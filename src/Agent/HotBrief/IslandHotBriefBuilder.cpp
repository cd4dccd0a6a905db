/*
 * Builds a brief of the sessions that matter most now and of the newest chat lines. Sessions are
 * filtered, ranked by heat and cut to a few; each becomes a line whose focus comes from its task,
 * its messages or its subtitle. The user's newest chat line then helps to choose the active
 * project, and that project gives the overall focus. All input comes in as arguments, the time
 * included.
 */
#include "Agent/HotBrief/IslandHotBriefBuilder.h"

#include "Platform/Text.h"
#include "Sessions/Questions/SessionVoiceControl.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/Watching/SessionWatchService.h"
#include "Sessions/WorkOrder.h"
#include "Voice/SpeechSanitizer.h"

#include <ranges>

using namespace Qt::StringLiterals;
using SessionLine = IslandHotBrief::SessionLine;
using Role = OrchestratorChatMessage::Role;

namespace {

constexpr qsizetype mostLines = 6;
constexpr qsizetype searchedMessages = 12;
/// A brief is built on the main thread, and a line of the chat may be a pasted file.
constexpr qsizetype readOfAChatLine = 2000;

/// An agent that waits for the user must not be missing among the many that work.
qint64 heat(const AgentSession &session)
{
    // The bonus is in seconds, like the activity time it is added to. A session that needs the
    // user outranks a running one unless its last activity is more than 1,000,000 seconds, about
    // eleven and a half days, older.
    const qint64 bonus = SessionWatchService::needsUser(session) ? 2'000'000
        : session.status == SessionAgentStatus::Running          ? 1'000'000
        : session.isBusy()                                       ? 500'000
                                                                 : 0;
    return session.lastActivity.toSecsSinceEpoch() + bonus;
}

bool isUseful(const QString &text)
{
    // Very short texts and bare courtesies tell nothing of the work. Ten characters are more than
    // the longest courtesy has, so "Thanks" is dropped but "Thanks for the fix" is kept.
    const QString words = text.trimmed();
    return Text::isLongerThan(words, 3)
        && !Text::isAmong(words.left(10).toLower(), {u"okay", u"thanks", u"thank you", u"ready"});
}

/// What the agent said before the last prompt is no answer to it.
std::optional<QString> snippet(const AgentSession &session, bool ofUser)
{
    // Runs from the newest message back. For the user it passes over the agent's messages; for the
    // agent it stops at the first useful message of either side. After "All fixed" from the agent
    // and "Now run the tests" from the user, there is no agent snippet.
    for (const SessionChatMessage &message :
         session.recentMessages | std::views::reverse | std::views::take(searchedMessages)) {
        if (isUseful(message.text) && (message.isUser || !ofUser))
            return message.isUser == ofUser ? std::optional(Text::clippedLine(message.text, 120)) : std::nullopt;
    }
    return {};
}

QString deriveFocus(const AgentSession &session, const SessionLine &line, const QString &trackedTask)
{
    const QString subtitle = isUseful(session.subtitleText()) ? session.subtitleText() : QString();
    // The order is the ranking: the tracked goal, the user's words, the subtitle, then the agent's
    // words. The first that is not empty wins.
    for (const QString &text : {WorkOrder::goalOf(trackedTask.trimmed()), line.userSnippet.value_or(QString()),
                                subtitle, line.assistantSnippet.value_or(QString())}) {
        if (!text.isEmpty())
            return Text::clippedLine(text, 140);
    }
    return IslandHotBrief::noFocus.toString();
}

std::optional<QString> newestLine(const QList<OrchestratorChatMessage> &chat, Role role)
{
    for (const OrchestratorChatMessage &line : chat | std::views::reverse) {
        // A line that is only an ellipsis holds no words yet, so the search goes on to an older
        // one.
        if (line.role == role && !line.text.isEmpty() && line.text != u"…")
            return line.text.left(readOfAChatLine);
    }
    return {};
}

std::optional<QString> resolveActiveProject(const QString &hint, const QList<SessionLine> &lines,
                                            const std::optional<QString> &lastUser)
{
    // The lines come hottest first, so among several matches the hottest gives its name.
    const auto firstThat = [&lines](const auto &test) {
        const auto line = std::ranges::find_if(lines, test);
        return line == lines.end() ? std::nullopt : std::optional(line->name);
    };
    // The hint and the name may each contain the other, so "api" finds "api-server" and the
    // reverse. An empty hint is ruled out because every name contains it.
    if (const auto hinted = firstThat([&hint](const SessionLine &line) {
            return !hint.isEmpty()
                && (line.name.contains(hint, Qt::CaseInsensitive) || hint.contains(line.name, Qt::CaseInsensitive));
        }))
        return hinted;
    const QString said = lastUser.value_or(QString()).toLower();
    if (const auto named = firstThat([&said](const SessionLine &line) { return line.isNamedIn(said); }))
        return named;
    // With neither hint nor name to go by, the hottest line is taken. If the user spoke of the
    // product itself, only a line with a fitting name will do, and otherwise there is no active
    // project.
    const bool isAboutProduct = IslandHotBrief::namesProduct(said);
    return firstThat([=](const SessionLine &line) {
        return !isAboutProduct || Text::containsAny(line.name.toLower(), {u"brill", u"haven"});
    });
}

QString globalFocus(const IslandHotBrief &brief, const std::optional<QString> &lastUser)
{
    // Returning here also makes sure that `first` below has a line to give.
    if (brief.sessions.isEmpty())
        return lastUser ? u"chat · "_s + Text::clippedLine(*lastUser, 100) : u"island clear · no hot sessions"_s;
    const auto active = std::ranges::find_if(brief.sessions, [&brief](const SessionLine &line) {
        return brief.activeProject && line.name.compare(*brief.activeProject, Qt::CaseInsensitive) == 0;
    });
    const SessionLine &line = active == brief.sessions.end() ? brief.sessions.first() : *active;
    return line.name + u" · "_s + line.focus;
}

} // namespace

QList<AgentSession> IslandHotBriefBuilder::hottest(QList<AgentSession> sessions)
{
    // Filtered before the cut, so that subagents and persona cards take none of the six places.
    sessions.removeIf([](const AgentSession &session) { return session.isSubagent() || session.isPersonaCard(); });
    // The negated heat puts the hottest first.
    return SessionOrder::sortedBy(std::move(sessions), [](const AgentSession &session) { return -heat(session); })
        .mid(0, mostLines);
}

IslandHotBrief IslandHotBriefBuilder::build(const QList<AgentSession> &sessions,
                                            const QList<OrchestratorChatMessage> &chat,
                                            const std::optional<QString> &activeProjectHint, const Lookups &lookups,
                                            const QDateTime &now)
{
    IslandHotBrief brief{.generatedAt = now};
    for (const AgentSession &session : hottest(sessions)) {
        SessionLine line{.name = SessionVoiceControl::friendlyProject(session.projectName),
                         .source = session.sourceLabel(),
                         .status = SessionWatchService::stateText(session),
                         .timeAgo = session.timeAgo(now),
                         .about = lookups.about(session),
                         .userSnippet = snippet(session, true),
                         .assistantSnippet = snippet(session, false),
                         .sessionId = session.id,
                         .cwd = session.cwd};
        // Must follow the snippets above, as the focus may be taken from them.
        line.focus = deriveFocus(session, line, lookups.trackedTask(session));
        brief.sessions << line;
    }

    const std::optional<QString> lastUser = newestLine(chat, Role::User);
    // The active project must be set before the global focus, which reads it from the brief.
    brief.activeProject = resolveActiveProject(activeProjectHint.value_or(QString()), brief.sessions, lastUser);
    brief.globalFocus = globalFocus(brief, lastUser);
    if (lastUser)
        brief.lastUserChat = Text::clippedLine(*lastUser, 140);
    // Cleaned before it is clipped, so that the 140 characters are spent on text that is shown.
    if (const auto answer = newestLine(chat, Role::Assistant))
        brief.lastVessaChat = Text::clippedLine(SpeechSanitizer::sanitizeForDisplay(*answer), 140);
    return brief;
}

std::optional<QString> IslandHotBriefBuilder::projectNamedInChat(const QList<OrchestratorChatMessage> &chat,
                                                                 const QList<AgentSession> &sessions)
{
    const QString said = newestLine(chat, Role::User).value_or(QString()).toLower();
    // The product is tested before the sessions, so it wins even if the same line names a project
    // too.
    if (IslandHotBrief::namesProduct(said) || said.contains("brill-haven"_L1))
        return u"Brillhaven"_s;
    for (const AgentSession &session : sessions) {
        // The line is a throwaway that has only a name, enough for the same naming test as in
        // `build`. Sessions are tried in the caller's order.
        if (const SessionLine line{.name = SessionVoiceControl::friendlyProject(session.projectName)};
            line.isNamedIn(said))
            return line.name;
    }
    return {};
}
