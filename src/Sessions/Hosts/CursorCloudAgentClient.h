#pragma once

#include "Sessions/AgentSession.h"

/// Cursor's agents in the cloud. They can't be fetched yet, so none is known.
namespace CursorCloudAgentClient {

/// The cards fetched last. Never waits for the network.
inline QList<AgentSession> cachedSessions()
{
    return {};
}

} // namespace CursorCloudAgentClient
