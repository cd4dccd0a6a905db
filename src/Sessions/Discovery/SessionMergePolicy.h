#pragma once

#include "Sessions/AgentSession.h"

/// Makes one card of what several scanners know about a session.
namespace SessionMergePolicy {

AgentSession merge(AgentSession existing, const AgentSession &discovered, const QString &home);

/// One card for each id, in the order first seen; later cards are merged into the first.
QList<AgentSession> mergeById(const QList<AgentSession> &cards, const QString &home);

/// The card of a process is the base, and that of its transcript fills it in.
QList<AgentSession> mergeDiscoveredSessions(const QList<AgentSession> &live, const QList<AgentSession> &disk,
                                            const QString &home);

} // namespace SessionMergePolicy
