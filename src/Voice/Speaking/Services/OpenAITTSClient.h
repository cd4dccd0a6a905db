#pragma once

#include "Voice/Speaking/Services/SpeechSource.h"

/// OpenAI's voices: by the speech model over HTTP or, once OpenAI has ended that model, over Realtime. Main thread
/// only.
namespace OpenAITTSClient {

/// One line on the chosen service and its fallback.
QString readinessDetail();

[[nodiscard]] Synthesis synthesize(QString text, QString voice, SoundSink sink, std::stop_token stop);

} // namespace OpenAITTSClient
