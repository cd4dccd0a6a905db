/*
 * Sends readiness checks, warming and transcription to the service of the chosen engine, and
 * brings the answers into one form. The lookups of runtimes and of the API key run in the
 * background and are awaited, so they don't hold up the calling thread. Parakeet's service is held
 * weakly across those waits and checked after them. The choice comes in by value, so a later
 * change of settings doesn't affect a call under way.
 */
#include "Dictation/Services/SpeechEngines.h"

#include "Dictation/AppleSpeechService.h"
#include "Platform/Background.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"
#include "Voice/Engines/Parakeet/ParakeetService.h"
#include "Voice/Engines/Viridu/ViriduError.h"
#include "Voice/Engines/Viridu/ViriduRuntime.h"
#include "Voice/Engines/Viridu/ViriduService.h"
#include "Voice/Engines/Whisper/WhisperService.h"
#include "Voice/Hearing/OpenAICloudSTT.h"

#include <QPointer>

using namespace Qt::StringLiterals;
using enum TranscriptionEngine;

static QCoro::Task<ModelReadyStatus> viriduReadiness()
{
    const bool isAvailable = co_await Background::ResultOf([] { return ViriduRuntime::isAvailable(); });
    co_return {isAvailable,
               isAvailable ? u"Viridu 2 installed — English · local · stays warm"_s
                           : ViriduError::runtimeMissing.sentence + u" English · local transcription."_s};
}

static QCoro::Task<ModelReadyStatus> openAIReadiness()
{
    const auto key = co_await Background::ResultOf([] { return APIKeyStore::openAIAPIKey(); });
    // A missing key and an empty one count alike. The key is not tried out here, so "ready" means
    // only that there is one.
    const bool hasKey = key && !key->isEmpty();
    co_return {hasKey,
               hasKey ? u"OpenAI gpt-4o-transcribe ready"_s : u"Add a Platform OpenAI key for gpt-4o-transcribe"_s};
}

static QCoro::Task<Transcription> hearWithSystem(QString wavPath, QString language, DictationMode mode,
                                                 std::stop_token stop)
{
    const auto text = co_await AppleSpeechService::transcribe(wavPath, language, mode, stop);
    if (text)
        co_return *text;
    // NoResult becomes EmptyOutput, the kind for a recording in which nothing was heard; every
    // other error becomes Failed. The description is kept in both cases.
    const bool isSilence = text.error().kind == AppleSpeechError::NoResult;
    co_return SpeechError{isSilence ? SpeechError::EmptyOutput : SpeechError::Failed, text.error().errorDescription()};
}

static QCoro::Task<ParakeetModel> parakeetModel(ParakeetModel wanted)
{
    // The runtime may name another model than the wanted one. The check, the warming and the
    // transcription all ask here first, so that they follow the same rule.
    co_return co_await Background::ResultOf([wanted] { return ParakeetRuntime::usableModel(wanted); });
}

static QCoro::Task<ModelReadyStatus> parakeetReadiness(ParakeetModel wanted)
{
    // Taken before the wait; the pointer turns null if the service is destroyed during it.
    const QPointer service(&ParakeetService::shared());
    const ParakeetModel model = co_await parakeetModel(wanted);
    if (!service)
        co_return {};
    co_return co_await service->ensureReady(model);
}

static QCoro::Task<Transcription> hearWithParakeet(QString wavPath, ParakeetModel wanted, DictationMode mode,
                                                   std::stop_token stop)
{
    const QPointer service(&ParakeetService::shared());
    const ParakeetModel model = co_await parakeetModel(wanted);
    // A service that is gone is reported in the same way as a stop, as cancelled.
    if (!service || stop.stop_requested())
        co_return SpeechError::cancelled();
    co_return co_await service->transcribe(wavPath, model, mode, stop);
}

QCoro::Task<ModelReadyStatus> SpeechEngines::ensureReady(EngineChoice choice)
{
    // There is no default, so a compiler can warn of an engine that was forgotten. Whisper leaves
    // the switch for the return below, which gives every path a result.
    switch (choice.engine) {
    case Viridu: return viriduReadiness();
    case OpenAI: return openAIReadiness();
    // The system's recognizer is checked for a language, Parakeet and Whisper for a model.
    case AppleSpeech: return AppleSpeechService::ensureReady(choice.language);
    case Parakeet: return parakeetReadiness(choice.parakeetModel);
    case Whisper: break;
    }
    return WhisperService::ensureReady(choice.whisperModel);
}

QCoro::Task<> SpeechEngines::warm(EngineChoice choice)
{
    // Only Viridu and Parakeet are warmed here; for the others the task ends at once.
    // EngineReadiness warms Whisper through ensureReady() instead.
    if (choice.engine == Viridu)
        co_await ViriduService::shared().warm();
    if (choice.engine != Parakeet)
        co_return;
    const QPointer service(&ParakeetService::shared());
    const ParakeetModel model = co_await parakeetModel(choice.parakeetModel);
    // The lookup above may have outlasted the service, in which case there is nothing left to
    // warm.
    if (service)
        co_await service->warm(model);
}

QCoro::Task<Transcription> SpeechEngines::transcribe(EngineChoice choice, QString wavPath, DictationMode mode,
                                                     std::stop_token stop)
{
    switch (choice.engine) {
    case Viridu: return ViriduService::shared().transcribe(wavPath, mode, choice.language, stop);
    // This call gets neither the mode nor the language, so those two have no effect on it.
    case OpenAI: return OpenAICloudSTT::transcribe(wavPath, stop);
    case AppleSpeech: return hearWithSystem(wavPath, choice.language, mode, stop);
    case Parakeet: return hearWithParakeet(wavPath, choice.parakeetModel, mode, stop);
    case Whisper: break;
    }
    return WhisperService::transcribe(wavPath, choice.whisperModel, mode, choice.language, stop);
}
