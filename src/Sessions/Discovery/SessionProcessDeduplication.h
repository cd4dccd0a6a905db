#pragma once

#include "Sessions/AgentSession.h"
#include "Sessions/LiveAgentKind.h"

#include <functional>

/// Codex starts helpers that look like sessions of their own.
namespace SessionProcessDeduplication {

/// Stands in a card's id for what the agent calls its session.
QString processKey(int pid);
/// How the subtitle of a card begins that is known by its process alone: "live Codex · pid ".
QString processSubtitlePrefix(LiveAgentKind kind);

/// Without the bare Codex processes below one that has a card for the same folder. `parentPID` gives 0 for none.
QList<AgentSession> deduplicated(QList<AgentSession> cards, const std::function<int(int)> &parentPID,
                                 const QString &home);

} // namespace SessionProcessDeduplication
