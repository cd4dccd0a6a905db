#pragma once

namespace MicVoiceIsolation {

/// Shows the system's picker of microphone modes, once for each user.
void promptMicModeIfNeeded();

} // namespace MicVoiceIsolation
