#pragma once

#include "Voice/Engines/Whisper/WhisperModel.h"

#include <QCoroTask>

#include <optional>

/// Whisper as dictation has it set up, with its model, language and dictionary, for other parts of the program.
namespace PressToTypeSTT {

WhisperModel preferredModel();
/// A quick look at the disk, which promises no text. Not for the main thread.
bool isAvailable();

void warm();
/// Failures go to the log.
[[nodiscard]] QCoro::Task<std::optional<QString>> transcribe(QString path);

} // namespace PressToTypeSTT
