#pragma once

#include "Voice/Engines/SpeechError.h"

#include <QCoroTask>

#include <stop_token>

/// Has OpenAI transcribe a recording.
namespace OpenAICloudSTT {

[[nodiscard]] QCoro::Task<Transcription> transcribe(QString path, std::stop_token stop);

} // namespace OpenAICloudSTT
