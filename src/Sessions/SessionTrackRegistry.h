#pragma once

#include "Sessions/AgentSession.h"

/// The work that was handed to agents. Nothing can be handed over yet, so it keeps no tracks.
namespace SessionTrackRegistry {

enum class TrackStatus { Running, Waiting, Done, Error, Idle };

inline void syncDiscovered(const QList<AgentSession> &) {}

} // namespace SessionTrackRegistry
