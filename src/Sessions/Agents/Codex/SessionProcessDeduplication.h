#pragma once

#include "Sessions/AgentSession.h"

#include <functional>

/// Codex starts helpers that look like sessions of their own.
namespace SessionProcessDeduplication {

/// Without the bare Codex processes below one that has a card for the same folder. `parentPID` gives 0 for none.
QList<AgentSession> deduplicated(QList<AgentSession> cards, const std::function<int(int)> &parentPID,
                                 const QString &home);

} // namespace SessionProcessDeduplication
