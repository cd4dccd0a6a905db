#pragma once

#include "Voice/Engines/DictationMode.h"
#include "Voice/Engines/ModelReadyStatus.h"
#include "Voice/Engines/SpeechError.h"
#include "Voice/Engines/Whisper/WhisperModel.h"

#include <QCoroTask>

#include <stop_token>

/// Runs whisper.cpp's command once for each recording. Nothing is kept between runs. Main thread only.
namespace WhisperService {

[[nodiscard]] QCoro::Task<ModelReadyStatus> ensureReady(WhisperModel model);
[[nodiscard]] QCoro::Task<Transcription> transcribe(QString audioPath, WhisperModel model, DictationMode mode,
                                                    QString language, std::stop_token stop = {});

} // namespace WhisperService
