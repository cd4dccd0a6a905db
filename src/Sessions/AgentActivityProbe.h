#pragma once

#include "Sessions/AgentSession.h"

#include <chrono>

struct DiscoveryCaches;

/// Whether the agent of a card works right now, told between two scans from the files beside its transcript.
/// Looks at the disk: not for the main thread. The caches are `SessionDiscovery::caches()`.
namespace AgentActivityProbe {

/// None where only a scan can tell.
std::optional<SessionAgentStatus> inferredStatus(const AgentSession &session, const QDateTime &now,
                                                 DiscoveryCaches &caches);

QDateTime latestActivityDate(const AgentSession &session);

/// The main sessions that were at work within `hot`, in ascending order.
QStringList activeAgentIDs(const QList<AgentSession> &sessions, const QDateTime &now, std::chrono::seconds hot,
                           DiscoveryCaches &caches);

} // namespace AgentActivityProbe
