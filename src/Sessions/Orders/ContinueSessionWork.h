#pragma once

#include "Desktop/MacActionResult.h"
#include "Platform/Force.h"
#include "Sessions/Orders/OrderRecipient.h"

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
    QString command; ///< the agent's own, which the order is for
    bool wantSidecar = false;
    Force forceDelivery = Force::No;
    QString voice; ///< what the user has said or typed himself
    bool isTyped = false;
    std::optional<QString> desiredCwd; ///< where an agent is to be started
    std::optional<AgentSession> resumed; ///< ended: its conversation is taken up again there
    bool hasLostConversation = false; ///< that could not be done
    bool openFolderOnly = false; ///< without an order
    bool isStop = false; ///< what it is doing is to end
    OrderAddressee addressee;
    std::optional<AgentSession> target;
    std::optional<AgentSession> pane; ///< of Herdr, which is only brought to the front
    bool openedFreshCLI = false;
    MacActionResult openCLINote;
    LiveAgentKind agentKind = LiveAgentKind::Other;
    std::chrono::milliseconds started{};

    void adopt(const AgentSession &card)
    {
        target = card;
        resolvedQuery = card.id;
    }
    /// All that the user has said about it.
    QString haystack() const { return resolvedQuery + u' ' + voice + u' ' + message; }
};
