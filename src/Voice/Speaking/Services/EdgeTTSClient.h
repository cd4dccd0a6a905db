#pragma once

#include "Voice/Speaking/Services/SpeechSource.h"

/// Microsoft Edge's read-aloud service. It is unofficial, and may refuse us any day. Main thread only.
namespace EdgeTTSClient {

/// Opens the way to the server and learns its time, if this service is the chosen one. Returns at once.
void warm();

[[nodiscard]] Synthesis synthesize(QString text, QString voiceId, SoundSink sink, std::stop_token stop);

} // namespace EdgeTTSClient
