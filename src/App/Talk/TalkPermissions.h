#pragma once

class ActivityState;

/// Asks for what talk needs and tells the user what is missing. Talk goes on without it.
namespace TalkPermissions {

/// Whether the microphone may be used.
bool ensureForPress(ActivityState &activity);

} // namespace TalkPermissions
