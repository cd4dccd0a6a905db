#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/LiveAgentKind.h"

/// Somebody who can get an order.
struct OrderRecipient
{
    std::optional<AgentSession> agent; ///< it may have ended; none: a new one, which is to start in the folder
    LiveAgentKind kind = LiveAgentKind::Other;
    QString folder;
};

/// Whom an order means.
struct OrderAddressee
{
    enum Certainty {
        Sure, ///< the one recipient
        Unsure, ///< the recipients are choices for the brain, and nobody gets anything yet
        Unknown, ///< the same, but the query fits none of them
    };

    Certainty certainty = Sure;
    QList<OrderRecipient> recipients;
};
