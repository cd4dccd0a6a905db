/*
 * Judges a card by its own marks first, then by its process, and last by evidence that depends on
 * the agent. Where each session has its own process, a live one or a matching window is enough;
 * where one process serves many, there must be a further sign that this session is open.
 * `openSurfaces` applies the same test to a list and keeps its order.
 */
#include "Sessions/SessionOpenSurfacePolicy.h"

#include "Platform/Facilities/Processes.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/SessionResumePolicy.h"

static bool isSessionInTerminal(LiveAgentKind kind, int pid, const Processes &processes)
{
    // Arguments that cannot be read count as none.
    const QString path = processes.executable(pid);
    return LiveAgentKinds::isExecutableOf(kind, path.toLower())
        && !LiveAgentKinds::shouldSkipProcess(kind, path, processes.arguments(pid).value_or(QStringList()));
}

bool SessionOpenSurfacePolicy::hasOpenSurface(const AgentSession &card,
                                              const TerminalWindowLiveness::Evidence &evidence,
                                              const Processes &processes)
{
    // These are refused even if their process runs.
    if ((card.isSubagent() && !card.isHostedByApp()) || card.isPersonaCard() || card.isHostAppCard())
        return false;
    if (SessionHostAppPolicy::isHerdrSurface(card)) // it lists no pane that is closed
        return true;
    // True only if there is a pid, which the last return relies on when it reads `*card.cliPid`.
    const bool isAlive = SessionResumePolicy::isProcessLive(card.cliPid, card.source, processes);
    const LiveAgentKind kind = LiveAgentKinds::fromSource(card.source);
    if (!CodingAgents::of(kind).servesManySessions)
        return isAlive || TerminalWindowLiveness::matches(card, evidence);
    // A server has closed sessions too; only a process in a terminal has its own.
    return isAlive
        && (card.isBusy() || card.subtitleText().contains(u"open window", Qt::CaseInsensitive)
            || isSessionInTerminal(kind, *card.cliPid, processes));
}

QList<AgentSession> SessionOpenSurfacePolicy::openSurfaces(QList<AgentSession> cards,
                                                           const TerminalWindowLiveness::Evidence &evidence,
                                                           const Processes &processes)
{
    cards.removeIf([&](const AgentSession &card) { return !hasOpenSurface(card, evidence, processes); });
    return cards;
}
