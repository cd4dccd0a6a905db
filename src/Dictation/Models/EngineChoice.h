#pragma once

#include "Dictation/Models/TranscriptionEngine.h"
#include "Voice/Engines/Parakeet/ParakeetModel.h"
#include "Voice/Engines/Whisper/WhisperModel.h"

/// The settings that recognition goes by, as they were at one moment.
struct EngineChoice
{
    TranscriptionEngine engine;
    WhisperModel whisperModel;
    ParakeetModel parakeetModel;
    QString language;

    EngineChoice with(TranscriptionEngine other) const { return {other, whisperModel, parakeetModel, language}; }
};
