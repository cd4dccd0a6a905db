#pragma once

#include "Sessions/AgentSession.h"

/// Cursor's agents in the cloud. They can't be fetched yet, so none is known.
namespace CursorCloudAgentClient {

/// The cards fetched last. Never waits for the network.
inline QList<AgentSession> cachedSessions()
{
    return {};
}

/// For a new key: what the old one fetched is dropped, however fresh it is.
inline void discardAndRefresh() {}

} // namespace CursorCloudAgentClient
