#pragma once

#include <functional>

struct PermissionSnapshot;

/// Asks for the permissions that dictation and talk need, or takes the user to where they are granted. Nothing waits
/// for the user; a completion runs later, on the main thread.
namespace PermissionDoctor {

void requestMicrophone(std::function<void()> completion = {});
void requestSpeech(std::function<void()> completion = {});

void openMicrophoneSettings();

/// The system's speech recognition, besides the microphone.
enum class SpeechNeeded { No, Yes };
/// The state before the user has answered what this asks.
PermissionSnapshot ensureOnHotkeyPress(SpeechNeeded speech = SpeechNeeded::No);

} // namespace PermissionDoctor
