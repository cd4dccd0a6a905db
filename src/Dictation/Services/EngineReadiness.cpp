/*
 * Keeps the published readiness in step with the chosen engine, and passes what is lacking on to
 * the dictation's status line. Changed settings, finished installs and downloads lead to
 * refreshModelStatus(), which asks the engines and publishes their answer. The engines may take
 * long, so a task that goes on after a wait takes a stop token beforehand and checks it before it
 * touches any member. Answers for an engine that is no longer chosen are dropped.
 */
#include "Dictation/Services/EngineReadiness.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Services/SpeechEngines.h"
#include "Voice/Engines/Parakeet/ParakeetInstaller.h"
#include "Voice/Engines/Viridu/ViriduInstaller.h"
#include "Voice/Engines/Whisper/ModelDownloadService.h"

using namespace Qt::StringLiterals;
using enum TranscriptionEngine;

EngineReadiness::EngineReadiness(DictationController &dictation) : m_dictation(dictation)
{
    const auto refresh = [this] { refreshModelStatus(PromptForPermissions::Yes); };
    const DictationSettings *settings = &dictation.settings();
    // These connections are queued, so the handlers run after the code that switched the setting
    // has finished, and read the settings as they are by then.
    connect(settings, &DictationSettings::parakeetModelSwitched, this, refresh, Qt::QueuedConnection);
    connect(settings, &DictationSettings::engineSwitched, this, refresh, Qt::QueuedConnection);
    connect(settings, &DictationSettings::engineSwitched, this, [this] { warmChosenEngine(); }, Qt::QueuedConnection);
}

void EngineReadiness::bindModelDownload()
{
    const ModelDownloadService *downloader = &ModelDownloadService::shared();
    const auto mirror = [this, downloader] {
        setModelDownloadProgress(downloader->state().progress);
        setModelDownloadStatus(downloader->state().status());
    };
    connect(downloader, &ModelDownloadService::stateChanged, this, mirror);
    // The signal tells only of later changes, so the present state is copied once by hand.
    mirror();
}

void EngineReadiness::followInstaller()
{
    connect(&ViriduInstaller::shared(), &SpeechInstaller::afterInstall, this, [this] {
        refreshModelStatus(PromptForPermissions::No);
        // Without this check, an install of Viridu would warm Whisper where that is the chosen
        // engine.
        if (m_dictation.settings().transcriptionEngine() == Viridu)
            warmChosenEngine();
    });
    connect(&ParakeetInstaller::shared(), &SpeechInstaller::afterInstall, this,
            [this] { refreshModelStatus(PromptForPermissions::No); });
}

QCoro::Task<> EngineReadiness::checkAtLaunch()
{
    const std::stop_token stop = m_life.token();
    co_await refreshModelStatus(PromptForPermissions::No);
    if (stop.stop_requested())
        co_return;
    const DictationSettings &settings = m_dictation.settings();
    // Viridu is warmed whatever the check has found. Any other engine must be ready and the
    // setting on, and even then warmChosenEngine() acts only for Whisper.
    if (settings.transcriptionEngine() == Viridu || (modelReady() && settings.warmModelOnLaunch()))
        co_await warmChosenEngine();
}

QCoro::Task<> EngineReadiness::refreshModelStatus(PromptForPermissions prompt)
{
    if (prompt == PromptForPermissions::Yes)
        m_dictation.refreshPermissions();
    const std::stop_token stop = m_life.token();
    const EngineChoice choice = m_dictation.settings().engineChoice();
    const ModelReadyStatus readiness = co_await m_dictation.engines()->ensureReady(choice);
    // The user may have switched during the wait, and a late answer must not replace the status of
    // the engine now chosen.
    if (stop.stop_requested() || choice.engine != m_dictation.settings().transcriptionEngine())
        co_return;

    // Once the model is there, no line may ask for its download any more, nor tell that a dictation failed without it.
    const bool isComplaintShown = !m_complaint.isEmpty() && m_dictation.statusText().endsWith(m_complaint);
    // The error is cleared only if it is this very complaint, so that a message about something
    // else stays.
    if (readiness.isReady && m_dictation.errorMessage() == m_complaint)
        m_dictation.setErrorMessage({});
    // Must follow the comparisons above, which need the complaint of the previous check.
    m_complaint = readiness.isReady ? QString() : readiness.status;
    publish(readiness);
    // A lack is always shown. Once ready, the line goes back to rest only if it still ended with
    // the old complaint, so that other news is not wiped out.
    if (!readiness.isReady)
        m_dictation.setStatusText(readiness.status);
    else if (isComplaintShown)
        m_dictation.setStatusText(m_dictation.restingStatus());
}

QCoro::Task<> EngineReadiness::warmWhisper()
{
    const EngineChoice choice = m_dictation.settings().engineChoice();
    if (choice.engine != Whisper)
        co_return;
    setModelStatus(u"Warming Whisper…"_s);
    const std::stop_token stop = m_life.token();
    ModelReadyStatus readiness = co_await m_dictation.engines()->ensureReady(choice);
    if (stop.stop_requested() || m_dictation.settings().transcriptionEngine() != Whisper)
        co_return;
    // Success gets a line of its own; otherwise the engine's status stays, as it says what is
    // lacking.
    if (readiness.isReady)
        readiness.status = Cases::label(choice.whisperModel) + " warm"_L1;
    // Unlike refreshModelStatus(), this leaves the complaint and the dictation's status line
    // alone.
    publish(readiness);
}

QCoro::Task<> EngineReadiness::warmParakeet()
{
    const EngineChoice choice = m_dictation.settings().engineChoice();
    if (choice.engine != Parakeet)
        co_return;
    setModelStatus(u"Warming Parakeet…"_s);
    const std::stop_token stop = m_life.token();
    co_await m_dictation.engines()->warm(choice);
    // warm() returns no result, so a new check finds out whether it worked, and replaces the
    // warming line.
    if (!stop.stop_requested())
        co_await refreshModelStatus(PromptForPermissions::Yes);
}

QCoro::Task<> EngineReadiness::warmForDictation()
{
    const EngineChoice choice = m_dictation.settings().engineChoice();
    if (choice.engine != Parakeet)
        co_return co_await warmChosenEngine();
    const std::stop_token stop = m_life.token();
    co_await warmParakeet();
    // Whisper takes over when Parakeet fails to transcribe, so it is made ready if Parakeet still
    // is not. modelReady() is up to date here through the refresh in warmParakeet().
    if (!stop.stop_requested() && !modelReady())
        co_await m_dictation.engines()->ensureReady(choice.with(Whisper));
}

/// Parakeet is left cold: it takes much memory, and goes to sleep again unless it is used.
QCoro::Task<> EngineReadiness::warmChosenEngine()
{
    const EngineChoice choice = m_dictation.settings().engineChoice();
    // warmWhisper() checks the choice itself, so for the remaining engines this ends without doing
    // anything.
    return choice.engine == Viridu ? m_dictation.engines()->warm(choice) : warmWhisper();
}

QCoro::Task<> EngineReadiness::downloadWhisperModel(WhisperModel model, Force force)
{
    DictationSettings &settings = m_dictation.settings();
    // Noted before the download, to tell afterwards whether a selection was made meanwhile.
    const quint64 generation = settings.modelSelectionGeneration();
    const std::stop_token stop = m_life.token();
    const auto failure = co_await ModelDownloadService::shared().download(model, force, stop);
    if (stop.stop_requested())
        co_return;
    if (failure) {
        // A cancelled download shows no error. After any failure the selection stays as it was.
        if (failure->kind != SpeechError::Cancelled)
            m_dictation.setErrorMessage(failure->sentence);
        co_return;
    }
    // If the generation was 4 at the start and still is, the downloaded model is selected; if it
    // is 5 by now, the current selection is kept.
    settings.setSelectedModel(generation == settings.modelSelectionGeneration() ? model : settings.selectedModel());
    co_await refreshModelStatus(PromptForPermissions::Yes);
}

void EngineReadiness::publish(const ModelReadyStatus &readiness)
{
    setModelReady(readiness.isReady);
    setModelStatus(readiness.status);
}

#include "moc_EngineReadiness.cpp"
