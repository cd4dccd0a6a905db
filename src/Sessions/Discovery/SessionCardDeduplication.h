#pragma once

#include "Sessions/AgentSession.h"

namespace SessionCardDeduplication {

/// The newest first. Of Claude Code a folder keeps the sessions that run, or else only its last one.
QList<AgentSession> recentCards(QList<AgentSession> cards, const QString &home);

} // namespace SessionCardDeduplication
