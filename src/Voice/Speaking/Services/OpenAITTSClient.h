#pragma once

#include "Voice/Speaking/Services/SpeechSource.h"

/// OpenAI's voices: over HTTP and, once that has said that its model is gone, over Realtime. Main thread only.
namespace OpenAITTSClient {

/// One line on the chosen service and its fallback.
QString readinessDetail();

[[nodiscard]] Synthesis synthesize(QString text, QString voice, SoundSink sink, std::stop_token stop);

} // namespace OpenAITTSClient
