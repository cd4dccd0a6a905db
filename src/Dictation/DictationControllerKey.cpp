#include "Dictation/DictationController.h"

#include "Dictation/DictationSettings.h"
#include "Dictation/HotkeyService.h"
#include "Dictation/PressToTypeSTT.h"
#include "Dictation/Services/DictationHistory.h"
#include "Dictation/Services/EngineReadiness.h"
#include "Dictation/Take/DictationTake.h"
#include "Dictation/Talk/TalkReview.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/SnippetStore.h"
#include "Platform/Facilities/Microphone.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Voice/Hearing/AudioCaptureService.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::loadHotkey;

void DictationController::bootstrap()
{
    if (std::exchange(m_didBootstrap, true))
        return;
    AudioCaptureService::removeLeftovers(Platform::current().folders.temporary);
    if (m_settings->voiceIsolation())
        Platform::current().microphone->removeLeftovers();
    m_history->loadHistory();
    DictionaryStore::shared(); // these two begin to read their files
    SnippetStore::shared();
    m_readiness->bindModelDownload();
    m_readiness->followInstaller();
    setStatusText(u"Hold %1 to type"_s.arg(typeKeyLabel()));
    refreshPermissions();
    listenToKeyAndMicrophone();
    rebindHotkey();

    m_readiness->checkAtLaunch();
    const TranscriptionEngine engine = m_settings->transcriptionEngine();
    if (engine == TranscriptionEngine::Whisper || engine == TranscriptionEngine::Parakeet)
        PressToTypeSTT::warm();
    log(u"[Brillhaven] Dictation ready — hold %1 to Press-to-Type (%2 = Talk)"_s.arg(typeKeyLabel(),
                                                                                     loadHotkey(Hotkey::Talk).label));
}

void DictationController::shutDown()
{
    m_hotkey->unregister();
    dismissOverlayAndIdle();
    m_history->flush();
}

void DictationController::listenToKeyAndMicrophone()
{
    m_hotkey->onToggle = [this](bool isPressed) {
        if (isPressed)
            startDictation(m_hotkey->lastPressUptime());
        else
            stopDictationAndTranscribe();
    };
    m_hotkey->onDiscard = [this] {
        if (m_take && m_take->isHeld()) // else the press was ignored, and an earlier take is still at work
            dropTake();
    };
    connect(&ScreenLock::shared(), &ScreenLock::changed, this, [this] {
        if (ScreenLock::shared().isOn() && phase() == DictationPhase::Recording)
            stopDictationAndTranscribe();
    });
    m_audio->onCaptureReady = [this] {
        if (m_take)
            m_take->noteCaptureReady();
    };
    m_audio->onPartial = [this](const QString &text) {
        if (m_take)
            m_take->notePartial(text);
    };
    m_audio->onInterrupted = [this](const AudioCaptureError &error) {
        if (m_take)
            m_take->noteInterruption(error);
    };
}

void DictationController::rebindHotkey()
{
    if (!m_settings->enabled())
        return m_hotkey->unregister();
    m_hotkey->registerBinding(loadHotkey(Hotkey::Type));
    if (phase() == DictationPhase::Idle)
        setStatusText(restingStatus());
}

void DictationController::releaseHotkey()
{
    if (phase() == DictationPhase::Recording) // its release will not be seen
        stopDictationAndTranscribe();
    m_hotkey->unregister();
}

void DictationController::startDictation(std::optional<double> pressedAt)
{
    if (!m_settings->enabled())
        return;
    if (phase() != DictationPhase::Idle || !m_audio->isIdle()) // a spoken turn keeps its recording
        return;
    endTake();
    m_take = std::make_unique<DictationTake>(*this);
    m_take->press(pressedAt);
}

void DictationController::stopDictationAndTranscribe()
{
    // Not at the press: that may be AltGr, for a character of the text under review.
    m_review->cancelApproval();
    if (m_take)
        m_take->release();
}

void DictationController::cancelDictation()
{
    if (isAwaitingApproval())
        return m_review->cancelApproval();
    if (phase() == DictationPhase::Idle)
        return;
    endTake();
    setPhase(DictationPhase::Idle);
    hideOverlay();
    setStatusText(u"Cancelled"_s);
    setLivePreview({});
    clearTalkPreview();
}

void DictationController::dismissOverlayAndIdle(const std::optional<QString> &status)
{
    m_review->cancelApproval();
    dropTake(status);
}

void DictationController::dropTake(const std::optional<QString> &status)
{
    endTake();
    setPhase(DictationPhase::Idle);
    setLivePreview({});
    setErrorMessage({});
    hideOverlay();
    setStatusText(status.value_or(restingStatus()));
}

void DictationController::testPasteNow()
{
    DictationDelivery::testPaste(this, m_pasteTest.renew());
}

void DictationController::endTake()
{
    m_pasteTest.stop();
    m_take.reset();
}
