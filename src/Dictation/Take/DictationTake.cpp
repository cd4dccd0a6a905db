#include "Dictation/Take/DictationTake.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/PermissionDoctor.h"
#include "Dictation/Services/DictationHistory.h"
#include "Dictation/Services/EngineReadiness.h"
#include "Dictation/Services/RecognitionChain.h"
#include "Dictation/Take/SelectionRewrite.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/SnippetStore.h"
#include "Platform/Facilities/Sounds.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Voice/Engines/DictationLanguage.h"
#include "Voice/Engines/Worker/PersistentWorker.h"
#include "Voice/Hearing/AudioCaptureService.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static void play(Sound sound, const DictationSettings &settings)
{
    if (settings.playSounds())
        Platform::current().sounds->play(sound);
}

DictationTake::DictationTake(DictationController &dictation, const DictationTake *former)
    : m_dictation(dictation), m_strip(dictation)
{
    if (former) {
        m_formerHeard = former->m_isHeard;
        m_formerFinished = former->m_isFinished;
    }
}

DictationTake::~DictationTake()
{
    m_life.stop();
    if (m_stage == Stage::Recording)
        m_dictation.audio().cancel();
    AudioCaptureService::removeRecording(m_wavPath);
    m_isHeard.fulfil(true);
    m_isFinished.fulfil(true);
}

DictationPhase DictationTake::phase() const
{
    if (m_stage == Stage::Working)
        return m_isArticulating ? DictationPhase::Articulating : DictationPhase::Transcribing;
    return m_stage == Stage::Recording ? DictationPhase::Recording : DictationPhase::Idle;
}

QCoro::Task<> DictationTake::press(std::optional<double> pressedAt)
{
    const DictationSettings &settings = m_dictation.settings();
    m_pressedAt = Platform::current().clock->elapsed();
    m_dictation.setErrorMessage({});
    if (settings.mode() == DictationMode::Translate && settings.transcriptionEngine() != TranscriptionEngine::Whisper)
        co_return refuse(u"Translate needs Whisper"_s, u"Translate needs Whisper — switch engine in Settings."_s);

    m_destination.localInsert = resolvePressToTypeDestination();
    if (m_destination.localInsert) {
        m_destination.ownField = ::OwnField::typedIn();
        m_destination.isKnown = true;
    } else {
        m_dictation.followTakes(); // a tool that has borrowed the keys gives them back
        m_placeLookup = lookUpPlace();
    }
    m_dictation.readiness().warmForDictation();
    if (settings.mode() != DictationMode::Rewrite)
        co_return record(pressedAt);

    const std::stop_token stop = m_life.token();
    co_await knowPlace();
    if (stop.stop_requested())
        co_return;
    m_rewriteSourceText = m_destination.selectedText();
    if (m_destination.place.isSelectionWider)
        refuse(u"Select one paragraph"_s, u"Several paragraphs can't be rewritten at once here"_s);
    else if (m_rewriteSourceText.isEmpty())
        refuse(u"Select text for rewrite"_s,
               u"Select text first, then hold %1 and speak rewrite instructions"_s.arg(
                   DictationController::typeKeyLabel()));
    else if (isHeld() && m_dictation.audio().isIdle()) // a spoken turn may have begun meanwhile
        record(pressedAt);
    else
        finish();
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

QCoro::Task<> DictationTake::lookUpPlace()
{
    const std::stop_token stop = m_life.token();
    co_await KeyFocus::shared().untilHeWritesOn(stop);
    if (stop.stop_requested())
        co_return;
    const TextPlace place = co_await m_dictation.injector().rememberTargetApp();
    if (stop.stop_requested())
        co_return;
    m_destination.place = place;
    m_destination.isKnown = true;
}

QCoro::Task<> DictationTake::knowPlace()
{
    if (auto lookup = std::exchange(m_placeLookup, std::nullopt))
        co_await *std::move(lookup);
}

QCoro::Task<> DictationTake::confirmPlace()
{
    const std::stop_token stop = m_life.token();
    co_await knowPlace();
    if (stop.stop_requested())
        co_return;
    const TextPlace place = co_await m_dictation.injector().confirmed(m_destination.place);
    if (!stop.stop_requested())
        m_destination.place = place;
}

/// Says on the screen why the dictation can't begin, since the user is already speaking.
void DictationTake::refuse(const QString &status, const QString &message)
{
    m_dictation.setLivePreview({});
    m_dictation.showOverlay();
    fail({.status = status, .detail = message, .linger = 3s});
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
        const QString reason = started.error().errorDescription();
        m_dictation.showOverlay();
        return fail({.status = reason, .detail = reason, .linger = 6s});
    }
    m_stage = Stage::Recording;
    DictatedText::warm(settings.mode());
    m_dictation.keepOverlay();
    m_dictation.followTakes();

    using PermissionDoctor::SpeechNeeded;
    m_dictation.setPermissions(
        PermissionDoctor::ensureOnHotkeyPress(isSystemEngine ? SpeechNeeded::Yes : SpeechNeeded::No));
    m_strip.say(u"Starting microphone…"_s);
    // On many keyboards Right Alt is AltGr, which is pressed for every "@" and "{".
    m_showing.start(*Platform::current().clock, 200ms, [this] {
        if (m_stage == Stage::Recording)
            m_strip.show();
    });
}

void DictationTake::noteCaptureReady()
{
    if (m_stage != Stage::Recording)
        return;
    const DictationMode mode = m_dictation.settings().mode();
    m_strip.say(mode == DictationMode::Transcribe ? u"Listening… %1"_s.arg(DictationController::typeKeyLabel())
                                                  : u"Listening (%1)…"_s.arg(Cases::rawValue(mode)));
    play(Sound::Tink, m_dictation.settings());
}

void DictationTake::notePartial(const QString &text)
{
    const bool mayBeSecret = !m_destination.isKnown || m_destination.isSecret();
    if (m_stage != Stage::Recording || m_isInterrupted || mayBeSecret)
        return;
    m_strip.preview(text);
    m_strip.show();
}

/// The user must know at once that nobody listens. What was heard so far is typed when the key comes up.
void DictationTake::noteInterruption(const AudioCaptureError &error)
{
    if (m_stage != Stage::Recording)
        return;
    m_isInterrupted = true;
    m_dictation.setErrorMessage(error.errorDescription());
    m_strip.say(error.errorDescription());
    m_strip.preview(error.errorDescription());
    m_dictation.showOverlay();
}

void DictationTake::release()
{
    if (m_stage != Stage::Recording) {
        if (m_stage == Stage::Pressed) // before there was anything to record
            finish();
        return;
    }
    const DictationSettings &settings = m_dictation.settings();
    m_stage = Stage::Working;
    m_releasedAt = Platform::current().clock->elapsed();
    if (!m_destination.localInsert && m_rewriteSourceText.isEmpty())
        m_placeLookup = confirmPlace();
    m_dictation.followTakes();
    m_strip.say(u"Transcribing…"_s);
    if (m_dictation.livePreview().isEmpty())
        m_strip.preview(u"…"_s);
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
    const auto heard = co_await hear(choice, treatment.mode, stop);
    if (stop.stop_requested() || !heard)
        co_return;
    m_isHeard.fulfil(true);
    const auto written = co_await write(*heard, treatment, stop);
    if (stop.stop_requested() || !written)
        co_return;
    const auto &[text, source] = *written;

    if (m_isOnlyCopied)
        m_destination = {.isKnown = true};
    const bool isSecret = m_destination.isSecret();
    m_strip.preview(text.isEmpty() ? u"(no speech detected)"_s : text);
    if (text.isEmpty()) {
        co_await endWithoutWords(stop);
        if (!stop.stop_requested())
            fail({.status = u"No speech detected"_s, .line = u"(no speech detected)"_s, .linger = 1s});
        co_return;
    }
    const DictationEntry entry{QUuid::createUuid(), text, Cases::rawValue(treatment.mode),
                               Platform::current().clock->now()};
    if (!isSecret)
        m_dictation.remember(entry); // first, so that the text is kept whatever becomes of the insertion
    if (m_formerFinished)
        co_await m_formerFinished->wait(stop);
    if (stop.stop_requested())
        co_return;
    const DictationDelivery::Finished finished{text, source, m_isOnlyCopied ? WantPaste::No : wantPaste, m_destination,
                                               isChatGoingOn()};
    co_await DictationDelivery::finishWithText(&m_dictation, &m_strip, finished, stop);
    if (stop.stop_requested())
        co_return;
    play(Sound::Glass, m_dictation.settings());
    finish();
}

/// The user types or speaks on there, and will send it himself.
bool DictationTake::isChatGoingOn() const
{
    const bool goesOn = m_hasUserTyped || m_dictation.takesUnderWay() > 1;
    return isForChat() && !m_mustSendChat && (m_isChatHis || (goesOn && m_dictation.hooks().islandChatFieldFocused()));
}

/// None if there is no text, and the user was told.
QCoro::Task<std::optional<QString>> DictationTake::hear(EngineChoice choice, DictationMode mode, std::stop_token stop)
{
    auto recording = co_await m_dictation.audio().stop();
    if (stop.stop_requested()) {
        AudioCaptureService::removeRecording(recording ? recording->url : QString());
        co_return std::nullopt;
    }
    const auto unheard = m_dictation.takeUnheard(m_releasedAt - m_pressedAt);
    if (!unheard.wavPath.isEmpty()) {
        AudioCaptureService::removeRecording(recording ? recording->url : QString());
        recording = TalkCaptureExport{.url = unheard.wavPath};
        m_isOnlyCopied = unheard.isOnlyCopied;
    }
    if (!recording) {
        const QString reason = recording.error().errorDescription();
        fail({.status = u"Recording failed"_s, .line = reason, .detail = reason, .linger = 1s});
        co_return std::nullopt;
    }

    m_wavPath = recording->url;
    m_strip.noteGap(recording->interruption);
    if (m_formerHeard)
        co_await m_formerHeard->wait(stop);
    if (stop.stop_requested())
        co_return std::nullopt;
    const RecognitionChain::Request request{.choice = choice,
                                            .wavPath = m_wavPath,
                                            .mode = mode == DictationMode::Translate ? DictationMode::Translate
                                                                                     : DictationMode::Transcribe,
                                            .onFallback = [this](const QString &line) { m_strip.say(line); }};
    const Transcription heard = co_await RecognitionChain::transcribe(m_dictation.engines(), request, stop);
    if (stop.stop_requested())
        co_return std::nullopt;
    if (heard) {
        AudioCaptureService::removeRecording(std::exchange(m_wavPath, {}));
        co_return *heard;
    }
    co_await knowPlace();
    if (heard.error().kind == SpeechError::EmptyOutput)
        co_await endWithoutWords(stop);
    if (!stop.stop_requested())
        failToHear(heard.error());
    co_return std::nullopt;
}

/// The Return that waited for them sends the chat all the same, behind the texts of earlier takes.
QCoro::Task<> DictationTake::endWithoutWords(std::stop_token stop)
{
    if (m_formerFinished)
        co_await m_formerFinished->wait(stop);
    if (!stop.stop_requested() && m_mustSendChat)
        m_dictation.hooks().onIslandChatDictation({});
}

/// If the engine failed, the recording is kept for another try; one that may hold a password is not.
void DictationTake::failToHear(const SpeechError &error)
{
    QString line = error.sentence;
    Clock::Duration linger = 2s;
    if (error.kind != SpeechError::EmptyOutput && m_destination.isKnown && !m_destination.isSecret()) {
        const QString kept = m_dictation.keepUnheard(std::exchange(m_wavPath, {}));
        const bool mustInstall = error.kind == SpeechError::RuntimeMissing || error.kind == SpeechError::ModelMissing;
        line = mustInstall ? line + (line.endsWith(u'.') ? u" "_s : u". "_s) + kept
                           : kept + u' ' + line; // what to do first comes first
        linger = 6s;
    }
    AudioCaptureService::removeRecording(std::exchange(m_wavPath, {}));
    fail({.status = "Failed: "_L1 + line, .line = line, .detail = line, .linger = linger});
}

bool DictationTake::isHanging() const
{
    return m_stage == Stage::Working && !m_wavPath.isEmpty()
        && Platform::current().clock->elapsed() - m_releasedAt > PersistentWorker::mostPatience;
}

void DictationTake::stopWaiting()
{
    if (!isHanging())
        return;
    m_life.stop();
    failToHear(SpeechError::failed(u"The recognizer took too long"_s));
}

/// What is to be typed. None if nothing is, and the user was told.
QCoro::Task<std::optional<DictatedText::Prepared>> DictationTake::write(QString heard,
                                                                        DictatedText::Treatment treatment,
                                                                        std::stop_token stop)
{
    using enum DictatedText::Prepared::Source;
    co_await knowPlace();
    if (stop.stop_requested())
        co_return std::nullopt;
    if (m_destination.isSecret())
        m_strip.conceal();
    if (!treatment.rewriteSourceText.isEmpty() && !heard.trimmed().isEmpty()) {
        m_strip.preview(heard.trimmed());
        const auto rewritten = co_await SelectionRewrite::rewritten(treatment.rewriteSourceText, heard.trimmed(), stop);
        if (stop.stop_requested())
            co_return std::nullopt;
        if (!rewritten) {
            fail({.status = u"Can't rewrite like that"_s, .detail = rewritten.error().reason, .linger = 4s});
            co_return std::nullopt;
        }
        co_return DictatedText::Prepared{*rewritten, Rewrite};
    }

    treatment.stripLightFillers &= !m_destination.place.isTerminal();
    DictatedText::Prepared prepared =
        DictatedText::prepared(heard, treatment, DictionaryStore::shared(), SnippetStore::shared());
    if (treatment.mode == DictationMode::Articulate && !prepared.text.isEmpty() && prepared.source == Speech)
        prepared.text = articulated(prepared.text);
    co_return prepared;
}

QString DictationTake::articulated(const QString &text)
{
    m_isArticulating = true;
    m_dictation.followTakes();
    m_strip.say(u"Articulating…"_s);
    m_strip.preview(text);
    const QString polished = DictatedText::articulated(text, DictionaryStore::shared());
    m_strip.say(u"Articulated"_s);
    m_isArticulating = false;
    m_dictation.followTakes();
    return polished;
}

void DictationTake::finish()
{
    m_stage = Stage::Over;
    m_isHeard.fulfil(true);
    m_isFinished.fulfil(true);
    m_dictation.followTakes();
}

void DictationTake::fail(const TakeStrip::Problem &problem)
{
    m_strip.fail(problem);
    finish();
}
