#include "Sessions/SessionOpenSurfacePolicy.h"

#include "Sessions/LiveAgentKind.h"
#include "Sessions/SessionResumePolicy.h"

bool SessionOpenSurfacePolicy::hasOpenSurface(const AgentSession &card,
                                              const TerminalWindowLiveness::Evidence &evidence,
                                              const Processes &processes)
{
    if (card.isSubagent() || card.isPersonaCard() || card.isHostAppCard())
        return false;
    const bool isAlive = SessionResumePolicy::isProcessLive(card.cliPid, card.source, processes);
    const LiveAgentKind kind = LiveAgentKinds::fromSource(card.source);
    if (kind != LiveAgentKind::Cursor && kind != LiveAgentKind::Codex)
        return isAlive || TerminalWindowLiveness::matches(card, evidence);
    // One process of these serves many sessions, closed ones too.
    return isAlive && (card.isBusy() || card.subtitleText().contains(u"open window", Qt::CaseInsensitive));
}

QList<AgentSession> SessionOpenSurfacePolicy::openSurfaces(QList<AgentSession> cards,
                                                           const TerminalWindowLiveness::Evidence &evidence,
                                                           const Processes &processes)
{
    cards.removeIf([&](const AgentSession &card) { return !hasOpenSurface(card, evidence, processes); });
    return cards;
}
