/*
 * Finds out whether the chosen speech engine could work now, and publishes the answer as
 * `isReady`. A change of engine or model, or news from `EngineReadiness`, leads to `refresh`, as
 * does a call from the owner. The check runs in the background and its result comes back through
 * `setIsReady`, unless its token has been stopped meanwhile.
 */
#include "App/Settings/Dictation/SpeechEngineStatus.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Services/EngineReadiness.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Platform.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"
#include "Voice/Engines/Viridu/ViriduRuntime.h"
#include "Voice/Engines/Whisper/ModelDownloadService.h"

// Runs off the main thread, so it gets the choice as a value and doesn't read the settings itself.
static bool hasWhatItNeeds(const EngineChoice &choice)
{
    switch (choice.engine) {
    case TranscriptionEngine::Viridu: return ViriduRuntime::isAvailable();
    // A missing key and an empty one count the same.
    case TranscriptionEngine::OpenAI: return !APIKeyStore::openAIAPIKey().value_or(QString()).isEmpty();
    case TranscriptionEngine::AppleSpeech:
        return Platform::current().permissions->isGranted(Permission::SpeechRecognition);
    case TranscriptionEngine::Parakeet:
        // Parakeet needs its runtime and at least one model, whichever that is.
        return ParakeetRuntime::isRuntimeInstalled()
            && std::ranges::any_of(Cases::all<ParakeetModel>(), ParakeetRuntime::isModelReady);
    // Whisper leaves the switch for the check below, which also gives the function a return after
    // the last case.
    case TranscriptionEngine::Whisper: break;
    }
    return ModelDownloadService::isDownloaded(choice.whisperModel);
}

SpeechEngineStatus::SpeechEngineStatus()
{
    const DictationController &dictation = DictationController::shared();
    connect(&dictation.settings(), &DictationSettings::engineSwitched, this, &SpeechEngineStatus::refresh);
    connect(&dictation.settings(), &DictationSettings::selectedModelChanged, this, &SpeechEngineStatus::refresh);
    // Each installation and download ends in a check of the engine.
    connect(&dictation.readiness(), &EngineReadiness::modelReadyChanged, this, &SpeechEngineStatus::refresh);
}

QString SpeechEngineStatus::label()
{
    return Cases::label(DictationController::shared().settings().transcriptionEngine());
}

void SpeechEngineStatus::refresh()
{
    // The choice is read here, before the work is handed over, so a later change of the settings
    // can't alter a check under way.
    Background::run(
        this, [choice = DictationController::shared().settings().engineChoice()] { return hasWhatItNeeds(choice); },
        [this, stop = m_look.renew()](bool isReady) {
            // An older check may end after a newer one; its stopped token keeps it from
            // overwriting the newer result.
            if (!stop.stop_requested())
                setIsReady(isReady);
        });
}

#include "moc_SpeechEngineStatus.cpp"
