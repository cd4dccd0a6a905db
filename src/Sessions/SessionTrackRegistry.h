#pragma once

/// The work that was handed to agents. Nothing can be handed over yet, so it keeps no tracks.
namespace SessionTrackRegistry {

enum class TrackStatus { Running, Waiting, Done, Error, Idle };

} // namespace SessionTrackRegistry
