#include "Dictation/DictationController.h"

#include "Desktop/AccessibilityGate.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/HotkeyService.h"
#include "Dictation/Services/DictationHistory.h"
#include "Dictation/Services/EngineReadiness.h"
#include "Dictation/Services/SpeechEngines.h"
#include "Dictation/Take/DictationTake.h"
#include "Dictation/Talk/TalkReview.h"
#include "Dictation/Talk/TalkTranscriber.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Platform.h"
#include "Settings/BrillhavenSettings.h"
#include "Settings/HotkeySettings.h"
#include "Voice/Hearing/AudioCaptureService.h"
#include "Voice/Hearing/MicVoiceIsolation.h"

using namespace Qt::StringLiterals;

DictationController &DictationController::shared()
{
    return Platform::current().shared<DictationController>();
}

DictationController::DictationController()
    : m_engines(std::make_shared<SpeechEngines>()),
      m_hooks(std::make_unique<DictationHooks>()),
      m_settings(std::make_unique<DictationSettings>(BrillhavenSettings::liveStore(),
                                                     Platform::current().preferences->standard())),
      m_history(std::make_unique<DictationHistory>()),
      m_readiness(std::make_unique<EngineReadiness>(*this)),
      m_review(std::make_unique<TalkReview>(*this)),
      m_talk(std::make_unique<TalkTranscriber>(*this)),
      m_audio(std::make_unique<AudioCaptureService>(Platform::current())),
      m_injector(std::make_unique<TextInjector>()),
      m_hotkey(std::make_unique<HotkeyService>(*Platform::current().keys, *Platform::current().clock))
{
    refreshPermissions();
    followSettings();
}

DictationController::~DictationController() = default;

DictationWizard &DictationController::wizard() const
{
    static DictationWizard none;
    return m_wizard ? *m_wizard : none;
}

DictationHud &DictationController::hud() const
{
    static DictationHud none;
    return m_hud ? *m_hud : none;
}

void DictationController::followSettings()
{
    connect(m_settings.get(), &DictationSettings::enabledChanged, this, [this] {
        rebindHotkey();
        if (!m_settings->enabled())
            dismissOverlayAndIdle();
    });
    connect(m_settings.get(), &DictationSettings::voiceIsolationChanged, this, [this] {
        if (m_settings->voiceIsolation())
            MicVoiceIsolation::promptMicModeIfNeeded();
    });
    connect(m_settings.get(), &DictationSettings::overlayPositionChanged, this,
            &DictationController::noteOverlayContentChanged);
}

QString DictationController::typeKeyLabel()
{
    return BrillhavenSettings::loadHotkey(Hotkey::Type).label;
}

QString DictationController::restingStatus() const
{
    if (!m_settings->enabled())
        return u"Press to Type off"_s;
    const QString complaint = m_readiness->complaint();
    return complaint.isEmpty() ? u"Hold %1 to type"_s.arg(typeKeyLabel()) : complaint;
}

void DictationController::refreshPermissions()
{
    const Permissions &permissions = *Platform::current().permissions;
    setPermissions({.microphone = permissions.isGranted(Permission::Microphone),
                    .accessibility = AccessibilityGate::isTrusted(),
                    .speech = permissions.isGranted(Permission::SpeechRecognition)});
}

void DictationController::confirmApproval()
{
    m_review->confirmApproval();
}

void DictationController::remember(const DictationEntry &entry)
{
    setLastTranscript(entry.text);
    m_history->appendHistory(entry);
}

QCoro::Task<bool> DictationController::clearHistory()
{
    return m_history->clearHistory();
}

void DictationController::showOverlay()
{
    if (isAwaitingApproval() || !m_settings->enabled())
        hideOverlay();
    else if (m_overlay)
        m_overlay->show();
}

void DictationController::hideOverlay()
{
    if (m_overlay)
        m_overlay->hide();
}

void DictationController::noteOverlayContentChanged()
{
    if (m_overlay)
        m_overlay->refresh();
}

void DictationController::keepOverlayBrieflyThenHide(Clock::Duration delay)
{
    m_linger.start(*Platform::current().clock, delay, [this] {
        if (phase() == DictationPhase::Idle && !isAwaitingApproval() && !talkPreviewActive())
            hideOverlay();
    });
}

void DictationController::setTalkPreview(const QString &text, Preview preview)
{
    const bool isActive = preview == Preview::Active;
    if (!isActive && isAwaitingApproval())
        return;
    setTalkPreviewText(text.trimmed());
    setTalkPreviewActive(isActive);

    if (isActive && !wizard().isTalkConfirmDrillActive()) {
        showOverlay();
    } else {
        if (isActive && !talkPreview().isEmpty())
            wizard().setTutorialTalkDraft(talkPreview());
        if (phase() == DictationPhase::Idle && !isAwaitingApproval()) {
            clearTalkPreview();
            hideOverlay();
        }
    }
    noteOverlayContentChanged();
}

void DictationController::clearTalkPreview()
{
    setTalkPreviewText({});
    setTalkPreviewActive(false);
}

#include "moc_DictationController.cpp"
