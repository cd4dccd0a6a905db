#pragma once

/// Takes the user to the pages of the system's settings on which permissions are granted.
namespace PermissionDoctor {

void openMicrophoneSettings();
void openSpeechRecognitionSettings();

} // namespace PermissionDoctor
