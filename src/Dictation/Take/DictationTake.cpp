#include "Dictation/Take/DictationTake.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/Input/SelectionService.h"
#include "Dictation/PermissionDoctor.h"
#include "Dictation/Services/DictationHistory.h"
#include "Dictation/Services/EngineReadiness.h"
#include "Dictation/Services/RecognitionChain.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/SnippetStore.h"
#include "Platform/Facilities/Sounds.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Voice/Engines/DictationLanguage.h"
#include "Voice/Hearing/AudioCaptureService.h"

#include <QFile>
#include <QThreadPool>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static void removeRecording(const QString &path)
{
    if (!path.isEmpty())
        QThreadPool::globalInstance()->start([path] { QFile::remove(path); });
}

static void play(Sound sound, const DictationSettings &settings)
{
    if (settings.playSounds())
        Platform::current().sounds->play(sound);
}

DictationTake::~DictationTake()
{
    m_life.stop();
    if (m_stage == Stage::Recording)
        m_dictation.audio().cancel();
    removeRecording(m_wavPath);
}

QCoro::Task<> DictationTake::press(std::optional<double> pressedAt)
{
    const DictationSettings &settings = m_dictation.settings();
    m_dictation.setErrorMessage({});
    if (settings.mode() == DictationMode::Translate && settings.transcriptionEngine() != TranscriptionEngine::Whisper)
        co_return refuse(u"Translate needs Whisper"_s, u"Translate needs Whisper — switch engine in Settings."_s);

    m_destination.localInsert = resolvePressToTypeDestination();
    m_destination.ownField = KeyFocus::shared().field();
    if (!m_destination.localInsert)
        m_targetLookup = lookUpTarget();
    m_dictation.readiness().warmForDictation();
    if (settings.mode() != DictationMode::Rewrite)
        co_return record(pressedAt);

    const std::stop_token stop = m_life.token();
    if (auto lookup = std::exchange(m_targetLookup, std::nullopt))
        co_await *std::move(lookup);
    if (stop.stop_requested())
        co_return;
    const TextInjector::Target target = m_dictation.injector().targetApp();
    const auto pid = target ? std::optional(target->pid) : std::nullopt;
    const auto selection = co_await SelectionService::readSelectedText(pid);
    if (stop.stop_requested())
        co_return;
    m_rewriteSourceText = selection.value_or(QString());
    if (m_rewriteSourceText.isEmpty())
        refuse(u"Select text for rewrite"_s,
               u"Select text first, then hold %1 and speak rewrite instructions"_s.arg(
                   DictationController::typeKeyLabel()));
    else if (isHeld() && m_dictation.audio().isIdle()) // a spoken turn may have begun meanwhile
        record(pressedAt);
}

std::optional<PressToTypeLocalInsert> DictationTake::resolvePressToTypeDestination() const
{
    using enum PressToTypeLocalInsert;
    if (m_dictation.wizard().isWizardTypePasteDrillActive())
        return TutorialField;
    if (m_dictation.wizard().isWizardTutorialOpen())
        return Blocked;
    if (m_dictation.hud().shouldReceivePressToType())
        return HudDraft;
    if (m_dictation.notchExpanded() && m_dictation.hooks().islandChatFieldFocused())
        return IslandChat;
    if (KeyFocus::shared().field())
        return OwnField;
    return std::nullopt;
}

QCoro::Task<> DictationTake::lookUpTarget()
{
    const std::stop_token stop = m_life.token();
    co_await m_dictation.injector().rememberTargetApp();
    if (!stop.stop_requested())
        m_destination.targetApp = m_dictation.injector().targetApp();
}

void DictationTake::reportProblem(const QString &status, const QString &message)
{
    m_dictation.setErrorMessage(message);
    m_dictation.setStatusText(status);
}

/// On the screen too, since the user is already speaking.
void DictationTake::refuse(const QString &status, const QString &message)
{
    reportProblem(status, message);
    m_dictation.setLivePreview({});
    m_dictation.showOverlay();
    m_dictation.keepOverlayBrieflyThenHide(3s);
}

void DictationTake::record(std::optional<double> pressedAt)
{
    const DictationSettings &settings = m_dictation.settings();
    const bool isSystemEngine = settings.transcriptionEngine() == TranscriptionEngine::AppleSpeech;
    const bool wantsPartials = settings.transcriptionEngine() != TranscriptionEngine::Viridu && settings.livePartials()
        && (isSystemEngine || settings.showLiveOverlay());
    const auto started =
        m_dictation.audio().start({.livePartials = wantsPartials,
                                   .speechLocale = DictationLanguage::speechLocale(settings.language()),
                                   .voiceIsolation = settings.voiceIsolation(),
                                   .pressedAt = pressedAt});
    m_dictation.setLivePreview({});
    if (!started) {
        reportProblem(started.error().errorDescription(), started.error().errorDescription());
        m_dictation.showOverlay();
        return m_dictation.keepOverlayBrieflyThenHide(6s);
    }
    m_stage = Stage::Recording;
    DictatedText::warm(settings.mode());
    m_dictation.keepOverlay();
    m_dictation.setPhase(DictationPhase::Recording);

    const bool needsAccessibility = settings.autoPaste() && !m_destination.localInsert;
    m_dictation.setPermissions(
        PermissionDoctor::ensureOnHotkeyPress({.accessibility = needsAccessibility, .speech = isSystemEngine}));
    m_dictation.setStatusText(u"Starting microphone…"_s);
    if (settings.showLiveOverlay())
        m_dictation.showOverlay();
}

void DictationTake::noteCaptureReady()
{
    if (m_stage != Stage::Recording)
        return;
    const DictationMode mode = m_dictation.settings().mode();
    m_dictation.setStatusText(mode == DictationMode::Transcribe
                                  ? u"Listening… %1"_s.arg(DictationController::typeKeyLabel())
                                  : u"Listening (%1)…"_s.arg(Cases::rawValue(mode)));
    play(Sound::Tink, m_dictation.settings());
}

void DictationTake::notePartial(const QString &text)
{
    if (m_stage != Stage::Recording || m_isInterrupted)
        return;
    m_dictation.setLivePreview(text);
    if (m_dictation.settings().showLiveOverlay())
        m_dictation.showOverlay();
}

/// The user must know at once that nobody listens. What was heard so far is typed when the key comes up.
void DictationTake::noteInterruption(const AudioCaptureError &error)
{
    if (m_stage != Stage::Recording)
        return;
    m_isInterrupted = true;
    reportProblem(error.errorDescription(), error.errorDescription());
    m_dictation.setLivePreview(error.errorDescription());
    m_dictation.showOverlay();
}

void DictationTake::release()
{
    if (std::exchange(m_stage, Stage::Released) != Stage::Recording)
        return;
    const DictationSettings &settings = m_dictation.settings();
    m_dictation.setPhase(DictationPhase::Transcribing);
    m_dictation.setStatusText(u"Transcribing…"_s);
    if (m_dictation.livePreview().isEmpty())
        m_dictation.setLivePreview(u"…"_s);
    play(Sound::Pop, settings);
    if (settings.showLiveOverlay())
        m_dictation.showOverlay();
    else
        m_dictation.hideOverlay();
    const bool stripsFillers = settings.cleanupEnabled() && settings.stripLightFillers();
    runPipeline(settings.engineChoice(), {settings.mode(), stripsFillers, m_rewriteSourceText},
                settings.autoPaste() ? WantPaste::Yes : WantPaste::No);
}

QCoro::Task<> DictationTake::runPipeline(EngineChoice choice, DictatedText::Treatment treatment, WantPaste wantPaste)
{
    const std::stop_token stop = m_life.token();
    const auto recording = co_await m_dictation.audio().stop();
    if (stop.stop_requested())
        co_return removeRecording(recording ? *recording : QString());
    if (!recording)
        co_return fail(u"Recording failed"_s, recording.error().errorDescription(), 1s);

    m_wavPath = *recording;
    const RecognitionChain::Request request{
        .choice = choice,
        .wavPath = m_wavPath,
        .mode = treatment.mode == DictationMode::Translate ? DictationMode::Translate : DictationMode::Transcribe,
        .onFallback = [this](const QString &line) { m_dictation.setStatusText(line); }};
    const Transcription heard = co_await RecognitionChain::transcribe(m_dictation.engines(), request, stop);
    if (stop.stop_requested())
        co_return;
    removeRecording(std::exchange(m_wavPath, {}));
    if (!heard)
        co_return fail("Failed: "_L1 + heard.error().sentence, heard.error().sentence, 2s);

    if (auto lookup = std::exchange(m_targetLookup, std::nullopt))
        co_await *std::move(lookup);
    if (stop.stop_requested())
        co_return;
    const TextInjector::Target &target = m_destination.targetApp;
    treatment.stripLightFillers &= !target || !m_dictation.injector().isTerminalTarget(target);
    const auto [prepared, source] =
        DictatedText::prepared(*heard, treatment, DictionaryStore::shared(), SnippetStore::shared());
    if (source == DictatedText::Prepared::Source::Nothing)
        co_return fail(u"Can't rewrite like that"_s,
                       u"Say upper case, lower case, title case or shorter, or a sentence to put there instead"_s, 4s);
    const bool articulates = treatment.mode == DictationMode::Articulate && !prepared.isEmpty()
        && source == DictatedText::Prepared::Source::Speech;
    const QString text = articulates ? articulated(prepared) : prepared;
    m_dictation.setLastTranscript(text);
    m_dictation.setLivePreview(text.isEmpty() ? u"(no speech detected)"_s : text);
    if (text.isEmpty()) {
        m_dictation.setStatusText(u"No speech detected"_s);
        m_dictation.keepOverlayBrieflyThenHide(1s);
        co_return m_dictation.setPhase(DictationPhase::Idle);
    }

    // First, so that the text is kept whatever becomes of the insertion.
    m_dictation.history().appendHistory(
        {QUuid::createUuid(), text, Cases::rawValue(m_dictation.settings().mode()), Platform::current().clock->now()});
    const DictationDelivery::Finished finished{text, treatment.mode, wantPaste, m_destination};
    co_await DictationDelivery::finishWithText(&m_dictation, finished, stop);
    if (stop.stop_requested())
        co_return;
    play(Sound::Glass, m_dictation.settings());
    m_dictation.setPhase(DictationPhase::Idle);
}

QString DictationTake::articulated(const QString &text)
{
    m_dictation.setPhase(DictationPhase::Articulating);
    m_dictation.setStatusText(u"Articulating…"_s);
    m_dictation.setLivePreview(text);
    const QString polished = DictatedText::articulated(text, DictionaryStore::shared());
    m_dictation.setStatusText(u"Articulated"_s);
    m_dictation.setPhase(DictationPhase::Transcribing);
    return polished;
}

void DictationTake::fail(const QString &status, const QString &description, Clock::Duration linger)
{
    reportProblem(status, description);
    m_dictation.setLivePreview(description);
    m_dictation.keepOverlayBrieflyThenHide(linger);
    m_dictation.setPhase(DictationPhase::Idle);
}
