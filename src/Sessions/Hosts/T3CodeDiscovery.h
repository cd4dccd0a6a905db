#pragma once

#include "Sessions/AgentSession.h"

/// The application T3 Code. Its database can't be read yet: its agents show as plain processes.
namespace T3CodeDiscovery {

inline QList<AgentSession> discoverAndMerge(QList<AgentSession> cards)
{
    return cards;
}

} // namespace T3CodeDiscovery
