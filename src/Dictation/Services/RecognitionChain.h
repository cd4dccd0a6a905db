#pragma once

#include "Dictation/Services/SpeechEngines.h"

#include <functional>
#include <memory>

/// Has a recording transcribed by the chosen engine, and by one other if that misses.
namespace RecognitionChain {

/// What is typed can be read before it is sent; a brain would act on wrong words at once. So `SystemSpeech`, which
/// is poor at free speech, never steps in for one.
enum class Reader { User, Brain };

struct Request
{
    EngineChoice choice;
    QString wavPath;
    DictationMode mode = DictationMode::Transcribe;
    /// Gets the line that says who takes over; never after the stop.
    std::function<void(const QString &)> onFallback;
    Reader reader = Reader::User;
};

/// A failure is that of the last engine that was tried, unless that heard nothing.
[[nodiscard]] QCoro::Task<Transcription> transcribe(std::shared_ptr<SpeechEngines> engines, Request request,
                                                    std::stop_token stop);

} // namespace RecognitionChain
