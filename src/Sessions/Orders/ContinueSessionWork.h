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
    bool wantSidecar = false;
    Force forceDelivery = Force::No;
    QString voice; ///< the user's own words, said or typed
    std::optional<QString> desiredCwd; ///< where an agent is to be started
    std::optional<AgentSession> resumed; ///< an ended agent, whose conversation the started one takes up
    bool hasLostConversation = false; ///< the conversation of the ended agent could not be taken up
    bool openFolderOnly = false; ///< without an order
    bool isStop = false; ///< the agent is to end what it is doing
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
    /// For an agent that the user's card didn't show: the order answers no question of it.
    void adoptUnseen(AgentSession card)
    {
        card.recentMessages.clear();
        adopt(card);
    }
    /// All words that may name a pane of Herdr.
    QString haystack() const { return resolvedQuery + u' ' + voice + u' ' + message; }
};
