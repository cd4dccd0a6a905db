#pragma once

#include "Platform/Children/ChildProcess.h"
#include "Voice/Engines/SpeechError.h"

/// What a run of whisper.cpp's command has heard.
namespace WhisperOutputPolicy {

inline const SpeechError emptyOutput{SpeechError::EmptyOutput, QStringLiteral("Whisper produced no text")};

/// `textFile` is the content of the file that whisper.cpp was told to write.
Transcription transcript(const ChildProcess::Finished &run, const QByteArray &textFile);

} // namespace WhisperOutputPolicy
