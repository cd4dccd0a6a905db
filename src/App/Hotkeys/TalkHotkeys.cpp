/*
 * Ties two hotkey monitors to one TalkState: each gets its own start and toggle actions, which
 * differ in the talk surface, and shares the rest. The voice backend sets hold or toggle mode for
 * both, and changed settings make both monitors and dictation load their bindings again. Each
 * monitor listens once it is wired, and the settings are followed after observeHotkeySettings().
 */
#include "App/Hotkeys/TalkHotkeys.h"

#include "App/AppState.h"
#include "Settings/HotkeySettings.h"
#include "App/Presentation/PresentationState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Platform/Platform.h"
#include "Settings/VoiceSettings.h"

static TalkHotkeyMachine::Mode modeFor(BrillhavenSettings::VoiceBackend backend)
{
    using enum TalkHotkeyMachine::Mode;
    return backend == BrillhavenSettings::VoiceBackend::Rivudero ? Hold : Toggle;
}

// The Escape handler connects to the key events here, the monitors only in start(). Qt calls slots
// in the order of connection, so Escape presses are marked as swallowed before a monitor looks at
// them.
TalkHotkeys::TalkHotkeys(AppState &app)
    : m_app(app),
      m_escape(app, *Platform::current().keys),
      m_talkHotkey(*Platform::current().keys, *Platform::current().clock),
      m_hudTalkHotkey(*Platform::current().keys, *Platform::current().clock)
{
}

void TalkHotkeys::wireTalkHotkeys()
{
    TalkState &talk = *m_app.talk();
    m_talkHotkey.onToggleTalk = [&talk] { talk.toggleListening(); };
    m_talkHotkey.onPushToTalkStart = [&talk] { talk.beginPushToTalk(TalkSurface::Island); };
    wireAndStart(m_talkHotkey);
}

void TalkHotkeys::wireHudTalkHotkeys()
{
    TalkState &talk = *m_app.talk();
    m_hudTalkHotkey.onToggleTalk = [&talk] {
        // Set before the toggle, so that listening begins with the HUD as its surface.
        talk.talkSurface = TalkSurface::Hud;
        talk.toggleListening();
    };
    m_hudTalkHotkey.onPushToTalkStart = [&talk] { talk.beginPushToTalk(TalkSurface::Hud); };
    wireAndStart(m_hudTalkHotkey);
}

void TalkHotkeys::wireAndStart(TalkHotkeyMonitor &monitor)
{
    TalkState &talk = *m_app.talk();
    monitor.onTap = [&talk] { talk.tapTalkKey(); };
    // The length is asked for when the hold ends, from the time stamps of the press and the latest
    // event.
    monitor.onPushToTalkEnd = [&talk, &monitor] { talk.endPushToTalk(monitor.held()); };
    monitor.onPushToTalkDiscard = [&talk] {
        if (!talk.isRecordedByClick()) // it goes on during another program's shortcut; `EscapeKey` drops it
            talk.discardPushToTalk();
    };
    monitor.isProcessingTurn = [&talk] { return talk.isPushToTalkTurnInFlight(); };
    monitor.isRecordingHold = [&talk] { return talk.talkSends(); };
    monitor.isSessionLive = [this, &talk] { return talk.isVoiceSessionLive() && !m_escape.belongsToProgram(); };
    // Asked here again, because isSessionLive only decides whether Escape is swallowed; the
    // monitor calls this either way.
    monitor.onHardCancel = [this, &talk] {
        if (!m_escape.belongsToProgram())
            talk.hardCancelTalk();
    };
    monitor.machine.mode = modeFor(BrillhavenSettings::voiceBackend());
    monitor.start();
}

void TalkHotkeys::observeHotkeySettings()
{
    connect(m_app.presentation(), &PresentationState::voiceBackendChanged, this, &TalkHotkeys::followVoiceBackend);
    // The signal tells of changes only, so the present backend is applied once by hand.
    followVoiceBackend();
    // Queued: a reset to the defaults writes three bindings, and this sees them together.
    connect(&HotkeyNotifications::shared(), &HotkeyNotifications::brillhavenHotkeysDidChange, this,
            &TalkHotkeys::rebind, Qt::QueuedConnection);
}

void TalkHotkeys::stop()
{
    m_talkHotkey.stop();
    m_hudTalkHotkey.stop();
}

void TalkHotkeys::followVoiceBackend()
{
    m_talkHotkey.machine.mode = m_hudTalkHotkey.machine.mode = modeFor(m_app.presentation()->voiceBackend());
}

void TalkHotkeys::rebind()
{
    // A stopped monitor loads the new binding too, but reserves no keys.
    m_talkHotkey.rebind();
    m_hudTalkHotkey.rebind();
    DictationController::shared().rebindHotkey();
}
