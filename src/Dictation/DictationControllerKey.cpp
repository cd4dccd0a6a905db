#include "Dictation/DictationController.h"

#include "Dictation/DictationSettings.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/HotkeyService.h"
#include "Dictation/PressToTypeSTT.h"
#include "Dictation/Services/DictationHistory.h"
#include "Dictation/Services/EngineReadiness.h"
#include "Dictation/Take/DictationTake.h"
#include "Dictation/Talk/TalkReview.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/SnippetStore.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/KeyFocus.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Voice/Hearing/AudioCaptureService.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using BrillhavenSettings::loadHotkey;

void DictationController::bootstrap()
{
    if (std::exchange(m_didBootstrap, true))
        return;
    AudioCaptureService::removeLeftovers(Platform::current().folders.temporary);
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
    std::ranges::for_each(std::exchange(m_unheard, {}), AudioCaptureService::removeRecording, &Unheard::wavPath);
    m_history->flush();
}

QString DictationController::keepUnheard(const QString &wavPath)
{
    m_unheard << Unheard{wavPath, Platform::current().clock->now()};
    return u"Your words are kept: tap %1 to try again."_s.arg(typeKeyLabel());
}

/// After ten minutes a tap may well mean something else, so the old words are only copied.
DictationController::Unheard DictationController::takeUnheard(std::chrono::duration<double> held)
{
    constexpr auto longestTap = 300ms; // no word is as short
    constexpr auto remembered = 10min;
    if (held >= longestTap || m_unheard.isEmpty())
        return {};
    Unheard taken = m_unheard.takeFirst();
    taken.isOnlyCopied = taken.since.msecsTo(Platform::current().clock->now()) > remembered / 1ms;
    return taken;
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
        if (heldTake()) // else the press was ignored
            dropLastTake();
    };
    listenToTyping();
    connect(&ScreenLock::shared(), &ScreenLock::changed, this, [this] {
        if (ScreenLock::shared().isOn() && phase() == DictationPhase::Recording)
            stopDictationAndTranscribe();
    });
    m_audio->onCaptureReady = [this] {
        if (DictationTake *take = heldTake())
            take->noteCaptureReady();
    };
    m_audio->onPartial = [this](const QString &text) {
        if (DictationTake *take = heldTake())
            take->notePartial(text);
    };
    m_audio->onInterrupted = [this](const AudioCaptureError &error) {
        if (DictationTake *take = heldTake())
            take->noteInterruption(error);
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

void DictationController::listenToTyping()
{
    // Also for a sign that is typed with the type key, whose press has just begun another take.
    const auto noteTyping = [this] {
        for (const auto &take : m_takes)
            take->noteTyping();
        followTakes();
    };
    const Keys *keys = Platform::current().keys.get();
    connect(keys, &Keys::keyEvent, this, [this, noteTyping](KeyEvent &event) {
        if (event.kind != KeyEvent::Kind::KeyDown || event.isEscape())
            return;
        const bool isInChat =
            isWorkingOnText(phase()) && m_takes.back()->isForChat() && m_hooks->islandChatFieldFocused();
        if (!isInChat || !Key::isReturn(event.keyCode) || event.flags & Modifier::all) {
            if (isInChat && !(event.flags & (Modifier::option | Modifier::command))) // Alt+Tab writes nothing
                m_takes.back()->noteTypingInChat();
            return noteTyping();
        }
        m_takes.back()->sendChat();
        event.isSwallowed = true;
    });
    connect(keys, &Keys::leftButtonPressed, this, noteTyping);
}

void DictationController::startDictation(std::optional<double> pressedAt)
{
    if (!m_settings->enabled())
        return;
    if (heldTake() || !m_hooks->freeMicrophone() || !m_audio->isIdle())
        return;
    m_pasteTest.stop();
    std::erase_if(m_takes, [](const auto &take) { return take->isOver(); });
    if (m_takes.empty()) {
        m_problem.reset();
        m_injector->beginAfresh();
    }
    const DictationTake *former = m_takes.empty() ? nullptr : m_takes.back().get();
    m_takes.push_back(std::make_unique<DictationTake>(*this, former));
    m_takes.back()->press(pressedAt);
}

void DictationController::stopDictationAndTranscribe()
{
    // Not at the press: that may be AltGr, for a character of the text under review.
    m_review->cancelApproval();
    if (DictationTake *take = heldTake())
        take->release();
}

DictationTake *DictationController::heldTake() const
{
    return !m_takes.empty() && m_takes.back()->isHeld() ? m_takes.back().get() : nullptr;
}

qsizetype DictationController::takesUnderWay() const
{
    return std::ranges::count_if(m_takes, [](const auto &take) { return !take->isOver(); });
}

void DictationController::followTakes()
{
    DictationPhase current = DictationPhase::Idle;
    for (const auto &take : m_takes) {
        if (take->phase() != DictationPhase::Idle)
            current = take->phase();
    }
    KeyFocus::shared().setDictating(
        std::ranges::any_of(m_takes, [](const auto &take) { return !take->isOver() && take->isForOtherProgram(); }));
    const bool hasTyped = !m_takes.empty() && m_takes.back()->hasUserTyped();
    if (hasTyped != hasUserTyped())
        setHasUserTyped(hasTyped);
    if (current != phase())
        setPhase(current);
    if (m_problem && takesUnderWay() == 0)
        showProblem(*std::exchange(m_problem, std::nullopt));
}

void DictationController::keepProblem(const TakeStrip::Problem &problem)
{
    m_problem = problem;
    m_problem->linger = std::max<Clock::Duration>(problem.linger, 4s);
}

void DictationController::showProblem(const TakeStrip::Problem &problem)
{
    setErrorMessage(problem.detail);
    setStatusText(problem.status);
    Q_EMIT failed(problem.status);
    setLivePreview(problem.line); // the overlay shows it before the status, and still has the dictated text
    keepOverlayBrieflyThenHide(problem.linger);
}

void DictationController::cancelDictation()
{
    if (isAwaitingApproval())
        return m_review->cancelApproval();
    if (phase() == DictationPhase::Idle)
        return;
    dropLastTake(u"Cancelled"_s);
    clearTalkPreview();
}

void DictationController::dismissOverlayAndIdle(const std::optional<QString> &status)
{
    m_review->cancelApproval();
    dropTakes(status);
}

void DictationController::dropLastTake(const std::optional<QString> &status)
{
    while (!m_takes.empty() && m_takes.back()->isOver())
        m_takes.pop_back();
    if (!m_takes.empty() && m_takes.back()->isHanging()) {
        for (const auto &take : m_takes) // a later take would wait for those before it
            take->stopWaiting();
        return;
    }
    if (!m_takes.empty())
        m_takes.pop_back();
    if (takesUnderWay() == 0 && !m_problem)
        return dropTakes(status);
    setLivePreview({});
    followTakes(); // also shows the problem of an earlier take
}

void DictationController::dropTakes(const std::optional<QString> &status)
{
    endTakes();
    followTakes();
    setLivePreview({});
    setErrorMessage({});
    hideOverlay();
    setStatusText(status.value_or(restingStatus()));
}

void DictationController::testPasteNow()
{
    DictationDelivery::testPaste(this, m_pasteTest.renew());
}

/// The newest take first: each waits for the one before it, and would go on when that ends.
void DictationController::endTakes()
{
    m_pasteTest.stop();
    m_problem.reset();
    while (!m_takes.empty())
        m_takes.pop_back();
}
