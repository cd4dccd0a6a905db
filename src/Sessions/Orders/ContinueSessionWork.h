#pragma once

#include "Desktop/MacActionResult.h"
#include "Platform/Force.h"
#include "Sessions/AgentSession.h"
#include "Sessions/LiveAgentKind.h"

#include <QSet>

#include <chrono>

/// One request to hand work to a session, as it goes from step to step.
struct ContinueSessionWork
{
    QString originalQuery;
    QString message;
    QList<AgentSession> sessions; ///< hidden ones too, if they run
    QSet<QString> visibleIds;
    QString resolvedQuery; ///< a card's id once a step has chosen the card itself
    bool wantSidecar = false;
    Force forceDelivery = Force::No;
    QString voice; ///< what the user has said or typed himself
    bool isTyped = false;
    std::optional<QString> desiredCwd;
    bool openFolderOnly = false;
    bool wantsNewAgent = false; ///< "start another Codex in lantern", whoever runs there
    QList<AgentSession> matched; ///< with several, the user is asked
    std::optional<AgentSession> target;
    bool openedFreshCLI = false;
    MacActionResult openCLINote;
    LiveAgentKind agentKind = LiveAgentKind::Other;
    std::chrono::milliseconds started{};
    bool executeHandoff = false;

    void setMatched(const QList<AgentSession> &cards)
    {
        matched = cards;
        target = cards.isEmpty() ? std::nullopt : std::optional(cards.constFirst());
    }
    void adopt(const AgentSession &card)
    {
        setMatched({card});
        resolvedQuery = card.id;
    }
    /// All that the user has said about it.
    QString haystack() const { return resolvedQuery + u' ' + voice + u' ' + message; }
};
