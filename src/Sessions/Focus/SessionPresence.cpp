#include "Sessions/Focus/SessionPresence.h"

#include "Platform/Platform.h"
#include "Sessions/SessionResumePolicy.h"

using namespace Qt::StringLiterals;

QString SessionPresence::word() const
{
    if (processLive && windowLive)
        return u"process+window"_s;
    return processLive ? u"process"_s : u"window"_s;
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

    // A title names the project, not the session: the windows of the agents that run there are not this one's.
    evidence.runningPids.remove(session.cliPidOrZero());
    const auto neighbours = std::ranges::count_if(cards, [&](const AgentSession &card) {
        return card.cwd == session.cwd && !card.isPersonaCard() && evidence.isRunning(card);
    });
    return {evidence.scan, false,
            matches(session, evidence) && countMatchingTitles(evidence.scan.titles, session, home) > neighbours};
}
