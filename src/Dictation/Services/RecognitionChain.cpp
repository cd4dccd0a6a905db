#include "Dictation/Services/RecognitionChain.h"

using namespace Qt::StringLiterals;
using enum TranscriptionEngine;

/// The chosen model, else the first of the catalogue that is usable; none if none is.
static QCoro::Task<std::optional<WhisperModel>> resolvedWhisperModel(std::shared_ptr<SpeechEngines> engines,
                                                                     EngineChoice choice, std::stop_token stop)
{
    QList<WhisperModel> models = Cases::all<WhisperModel>();
    models.move(models.indexOf(choice.whisperModel), 0);
    for (const WhisperModel model : std::as_const(models)) {
        if (stop.stop_requested())
            break;
        choice.whisperModel = model;
        const ModelReadyStatus readiness = co_await engines->ensureReady(choice.with(Whisper));
        if (readiness.isReady)
            co_return model;
    }
    co_return std::nullopt;
}

static QString missedLine(TranscriptionEngine missed, TranscriptionEngine next)
{
    const auto name = missed == OpenAI ? "OpenAI STT"_L1 : missed == Parakeet ? "Parakeet"_L1 : "Whisper"_L1;
    return u"%1 missed — %2"_s.arg(name, next == Whisper ? "Whisper"_L1 : "System Speech"_L1);
}

QCoro::Task<Transcription> RecognitionChain::transcribe(std::shared_ptr<SpeechEngines> engines, Request request,
                                                        std::stop_token stop)
{
    EngineChoice choice = request.choice;
    if (choice.engine == Whisper) {
        const auto model = co_await resolvedWhisperModel(engines, choice, stop);
        choice.whisperModel = model.value_or(choice.whisperModel);
    }
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    const Transcription heard = co_await engines->transcribe(choice, request.wavPath, request.mode, stop);
    if (heard || choice.engine == Viridu || choice.engine == AppleSpeech)
        co_return heard;

    EngineChoice next = choice.with(AppleSpeech);
    if (choice.engine == Parakeet) {
        if (const auto model = co_await resolvedWhisperModel(engines, choice, stop))
            next = {Whisper, *model, choice.parakeetModel, choice.language};
    }
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    if (next.engine == AppleSpeech && request.reader == Reader::Brain)
        co_return heard;
    request.onFallback(missedLine(choice.engine, next.engine));
    const Transcription second = co_await engines->transcribe(next, request.wavPath, request.mode, stop);
    // One that hears nothing doesn't make silence of what the other has failed at.
    co_return !second && second.error().kind == SpeechError::EmptyOutput ? heard : second;
}
