#pragma once

#include "Voice/Engines/Worker/PersistentWorker.h"

/// What all speech workers are asked, and what their replies mean.
namespace STTWorkerProtocol {

constexpr std::chrono::seconds readyTimeout{180};

QJsonObject request(const QString &audioPath);
Transcription transcript(const PersistentWorker::Reply &reply, const SpeechError &emptyOutput);

} // namespace STTWorkerProtocol
