#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/LiveAgentKind.h"

/// An agent that can get an order.
struct OrderRecipient
{
    std::optional<AgentSession> agent; ///< may have ended; none stands for a new agent, to be started in `folder`
    LiveAgentKind kind = LiveAgentKind::Other;
    QString folder;
    bool isAnother = false; ///< it is started even if one runs there by then
};

/// Whom an order means.
struct OrderAddressee
{
    enum Certainty {
        Sure, ///< there is one recipient
        Unsure, ///< the recipients are choices for the brain, and nobody gets anything yet
        Unknown, ///< the query fits nobody; the recipients are all that run, as choices for the brain
        Absent, ///< it means an agent that doesn't run, and that is not to be started for this or can't be
    };

    Certainty certainty = Sure;
    QList<OrderRecipient> recipients;
};
