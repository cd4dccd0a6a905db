/*
 * Tells whether an ended or running session still has its process or a terminal window. of()
 * gathers processes and window titles once for all cards, checks the process first, and without
 * one falls back on agentTitles() to see whether a window is left over.
 */
#include "Sessions/Focus/SessionPresence.h"

#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/SessionResumePolicy.h"

using namespace Qt::StringLiterals;

// Says "window" even if neither is live, so isLive() has to be asked first.
QString SessionPresence::word() const
{
    if (processLive && windowLive)
        return u"process+window"_s;
    return processLive ? u"process"_s : u"window"_s;
}

QStringList SessionPresence::agentTitles(const TerminalWindowLiveness::Scan &scan, const AgentSession &session,
                                         const QString &home)
{
    using namespace TerminalWindowLiveness;
    const QStringList &hints = LiveAgentKinds::titleHints(LiveAgentKinds::fromSource(session.source));
    QStringList titles = isWeakWindowMatchIdentity(session, home) ? QStringList() : scan.titles;
    // A title must match the session and contain one of the agent's hints as a word. An agent
    // without hints therefore keeps no title.
    titles.removeIf([&](const QString &title) {
        return !titleScanMatches({title}, session, home)
            || std::ranges::none_of(hints, [&](const QString &hint) { return Text::containsWord(title, hint); });
    });
    return titles;
}

SessionPresence SessionPresence::of(const AgentSession &session, const QList<AgentSession> &cards)
{
    using namespace TerminalWindowLiveness;
    const Platform &platform = Platform::current();
    const QString &home = platform.folders.home;
    const bool processLive = SessionResumePolicy::isProcessLive(session.cliPid, session.source, *platform.processes);
    Evidence evidence = Evidence::gather(cards, *platform.processes, home);
    if (processLive) {
        evidence.runningPids << session.cliPidOrZero();
        return {evidence.scan, true, matches(session, evidence)};
    }

    // A title names the project, not the session: each agent that runs there has one of the windows.
    evidence.runningPids.remove(session.cliPidOrZero());
    // Three matching titles with two running neighbours leave one window for this session; two
    // titles leave none. Its own process id is removed first, so that it isn't counted as its own
    // neighbour.
    const auto neighbours = std::ranges::count_if(cards, [&](const AgentSession &card) {
        return card.cwd == session.cwd && card.source == session.source && evidence.isRunning(card);
    });
    return {evidence.scan, false, agentTitles(evidence.scan, session, home).size() > neighbours};
}
