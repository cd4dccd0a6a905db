#pragma once

#include "Dictation/Models/EngineChoice.h"
#include "Voice/Engines/DictationMode.h"
#include "Voice/Engines/ModelReadyStatus.h"
#include "Voice/Engines/SpeechError.h"

#include <QCoroTask>

#include <stop_token>

/// The five engines behind one face, each on its own: `RecognitionChain` knows which stands in for which.
class SpeechEngines
{
public:
    virtual ~SpeechEngines() = default;

    [[nodiscard]] virtual QCoro::Task<ModelReadyStatus> ensureReady(EngineChoice choice);
    /// Starts the worker of an engine that has one.
    virtual QCoro::Task<> warm(EngineChoice choice);
    [[nodiscard]] virtual QCoro::Task<Transcription> transcribe(EngineChoice choice, QString wavPath,
                                                                DictationMode mode, std::stop_token stop);
};
