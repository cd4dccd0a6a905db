#pragma once

#include "Sessions/AgentSession.h"

/// Which cards tell enough to be shown.
namespace CardWorthinessPolicy {

bool isIslandCardWorthy(const AgentSession &card, const QString &home);
QList<AgentSession> filterIslandWorthy(QList<AgentSession> cards, const QString &home);

} // namespace CardWorthinessPolicy
