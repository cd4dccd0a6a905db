#pragma once

#include "Voice/Speaking/Services/SpeechSource.h"

/// Microsoft Edge's read-aloud service. It is unofficial, and may refuse us any day. Main thread only.
namespace EdgeTTSClient {

/// Finds the server and learns its time, if it is the one to speak. Returns at once.
void warm();

[[nodiscard]] Synthesis synthesize(QString text, QString voiceId, SoundSink sink, std::stop_token stop);

} // namespace EdgeTTSClient
