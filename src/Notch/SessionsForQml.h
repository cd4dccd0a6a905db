/*
 * Lets QML views declare properties that hold a session or a chat message, as value types.
 */
#pragma once

#include "Sessions/AgentSession.h"

#include <QQmlEngine>

/// `required property agentSession session`
struct AgentSessionForQml
{
    Q_GADGET
    QML_FOREIGN(AgentSession)
    QML_VALUE_TYPE(agentSession)
};

struct SessionChatMessageForQml
{
    Q_GADGET
    QML_FOREIGN(SessionChatMessage)
    QML_VALUE_TYPE(sessionChatMessage)
};
