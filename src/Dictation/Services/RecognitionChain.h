#pragma once

#include "Dictation/Services/SpeechEngines.h"

#include <functional>
#include <memory>

/// Has a recording transcribed by the chosen engine. Whisper stands in for Parakeet, and the system's recognizer, which is
/// poor at free speech, for none.
namespace RecognitionChain {

struct Request
{
    EngineChoice choice;
    QString wavPath;
    DictationMode mode = DictationMode::Transcribe;
    /// Gets the line that says who takes over; never after the stop.
    std::function<void(const QString &)> onFallback;
};

/// A failure is that of the last engine that was tried, unless that heard nothing.
[[nodiscard]] QCoro::Task<Transcription> transcribe(std::shared_ptr<SpeechEngines> engines, Request request,
                                                    std::stop_token stop);

} // namespace RecognitionChain
