/*
 * Transcribes with the chosen engine and, if that is Parakeet and it fails, once more with
 * Whisper. Before Whisper runs, a usable model is looked up. The stop token is checked between the
 * steps, so that no further engine starts after a stop, and the shared pointer keeps the engines
 * alive through the waits.
 */
#include "Dictation/Services/RecognitionChain.h"

using namespace Qt::StringLiterals;
using enum TranscriptionEngine;

/// The chosen model, else the first of the catalogue that is usable; none if none is.
static QCoro::Task<std::optional<WhisperModel>> resolvedWhisperModel(std::shared_ptr<SpeechEngines> engines,
                                                                     EngineChoice choice, std::stop_token stop)
{
    QList<WhisperModel> models = Cases::all<WhisperModel>();
    // The chosen model goes to the front and the rest keep their order: with C chosen from A, B,
    // C, the search runs C, A, B.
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

QCoro::Task<Transcription> RecognitionChain::transcribe(std::shared_ptr<SpeechEngines> engines, Request request,
                                                        std::stop_token stop)
{
    EngineChoice choice = request.choice;
    if (choice.engine == Whisper) {
        const auto model = co_await resolvedWhisperModel(engines, choice, stop);
        // If no model is ready, the chosen one is tried all the same, and its failure is what the
        // caller gets.
        choice.whisperModel = model.value_or(choice.whisperModel);
    }
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    const Transcription heard = co_await engines->transcribe(choice, request.wavPath, request.mode, stop);
    // Only a failure of Parakeet goes on from here; a text, a failure of another engine or a stop
    // ends the chain.
    if (heard || choice.engine != Parakeet || stop.stop_requested())
        co_return heard;

    const auto model = co_await resolvedWhisperModel(engines, choice, stop);
    if (stop.stop_requested())
        co_return SpeechError::cancelled();
    // Nobody can take over, so Parakeet's own failure is reported.
    if (!model)
        co_return heard;
    request.onFallback(u"Parakeet missed — Whisper"_s);
    const EngineChoice next{Whisper, *model, choice.parakeetModel, choice.language};
    const Transcription second = co_await engines->transcribe(next, request.wavPath, request.mode, stop);
    // Where Parakeet has failed, it is no proof of silence that Whisper hears nothing.
    co_return !second && second.error().kind == SpeechError::EmptyOutput ? heard : second;
}
