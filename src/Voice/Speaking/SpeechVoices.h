#pragma once

#include "Voice/Speaking/Services/SpeechSource.h"

class SpeechClip;

/// Which voice speaks a reply, and which steps in when it fails. Main thread only.
namespace SpeechVoices {

SpeechVoice chosen();
/// The chosen voice, the other service's, the system's. A service that has just stalled or refused comes last.
QList<SpeechVoice> inOrder(const std::optional<QString> &openAIVoice = {});

void noteFailure(const SpeechClip &clip);
/// The status line for a voice that steps in: once, until the chosen one has spoken again.
std::optional<QString> noteSpeaking(const SpeechClip &clip);

} // namespace SpeechVoices
