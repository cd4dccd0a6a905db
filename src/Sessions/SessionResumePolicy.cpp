/*
 * Works out how an agent can go back to a session, and whether its process is still its own.
 * `modeForReopen` asks for a token first and falls back on the latest session in the card's
 * folder. The token comes from the transcript's file name or from the card's id, depending on the
 * agent.
 */
#include "Sessions/SessionResumePolicy.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Processes.h"
#include "Platform/Text.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/Hosts/T3CodeDiscovery.h"
#include "Sessions/LiveAgentKind.h"

using namespace Qt::StringLiterals;

bool SessionResumePolicy::isProcessLive(std::optional<int> pid, const QString &source, const Processes &processes)
{
    if (!pid || *pid < 1 || !processes.isAlive(*pid))
        return false;
    const LiveAgentKind kind = LiveAgentKinds::fromSource(source);
    // For agents outside a terminal, and for servers, a running process is enough; its path is not
    // looked at.
    if (!LiveAgentKinds::runsInTerminal(kind) || CodingAgents::of(kind).servesManySessions)
        return true;

    const QString path = processes.executable(*pid).toLower();
    const QStringList &needles = LiveAgentKinds::pathSubstrings(kind);
    // A path that cannot be read gets the benefit of the doubt, and so does a script runtime,
    // since an agent may run inside one.
    if (path.isEmpty() || Text::containsAny(path, needles)
        || Text::containsAny(path, {u"node", u"python", u"deno", u"bun", u"ruby"}))
        return true;
    // Here the path is known and fits neither. If the agent has known paths, the process is taken
    // for another's; if it has none, only a shell or login rules it out.
    return needles.isEmpty()
        && !Text::containsAny(path, {u"/bin/zsh", u"/bin/bash", u"/bin/sh", u"/bin/fish", u"login"});
}

std::optional<QString> SessionResumePolicy::resumeToken(const QString &sessionId)
{
    // Everything after the first colon: "claude:sub:x" gives "sub:x", which is refused below.
    // Without a colon the rest is empty and fails the length test, which asks for at least 8
    // characters.
    const QString rest = sessionId.section(u':', 1).trimmed();
    // With a "-" in front, the tool would read it as an option.
    if (sessionId.startsWith("vessa"_L1) || !Text::isLongerThan(rest, 7)
        || Text::startsWithAny(rest, {u"sub:", u"open-", u"dead-", u"hand:", u"-"})
        || Text::containsAny(rest, {u":sub:", u"/", u" "}))
        return std::nullopt;
    return rest;
}

std::optional<QString> SessionResumePolicy::resumeToken(const AgentSession &session)
{
    // "rollout-2026-01-31T10-20-30-0198c1d2-7a3b-7c4d-8e5f-0123456789ab.jsonl"
    static const Expression idInFileName(
        uR"(([0-9a-fA-F]{8}(?:-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12})\.jsonl(?:\.zst)?$)");
    // "claude:1a2b-6699", see `CLIAgentSessions::processKey`
    static const Expression processKey(uR"(^[^:]+:[0-9a-f]{4}-[0-9]+$)");
    // Such agents get no fallback to the card's id: a file name without an id gives no token.
    if (CodingAgents::of(LiveAgentKinds::fromSource(session.source)).fileNameHoldsId) {
        const auto match = idInFileName->match(session.transcriptPathText());
        return match.hasMatch() ? std::optional(match.captured(1)) : std::nullopt;
    }
    // A card that is named after its process means nothing to the agent.
    return session.id.contains(processKey) ? std::nullopt : resumeToken(session.id);
}

QString SessionResumePolicy::agentFolder(const AgentSession &session)
{
    // "~/.claude/projects/-home-me-lantern/….jsonl", "~/.pi/agent/sessions/--home-me-lantern--/….jsonl",
    // "~/.codex/sessions/2026/01/31/….jsonl"
    static const Expression place(uR"(^(.+)/(?:projects/[^/]+|sessions/(?:--[^/]*--|\d+/\d+/\d+))/[^/]+$)");
    // "~/.claude/projects/-home-me-lantern/a.jsonl" gives "~/.claude"; a path of another shape
    // gives an empty string.
    return place->match(session.transcriptPathText()).captured(1);
}

SessionResumeMode SessionResumePolicy::modeForReopen(const AgentSession &session)
{
    // Tested before the token, so these stay at `None` even if their id would pass for one.
    if (T3CodeDiscovery::isThread(session) || SessionHostAppPolicy::isHerdrSurface(session))
        return {};
    if (const auto token = resumeToken(session))
        return {SessionResumeMode::SessionId, *token};
    if (!LiveAgentKinds::runsInTerminal(LiveAgentKinds::fromSource(session.source)) || session.cwd.trimmed().isEmpty())
        return {};
    return {SessionResumeMode::MostRecentForCwd, {}};
}
