#include "App/Hotkeys/TalkHotkeyMonitor.h"

#include "App/Hotkeys/TalkHotkeyPolicy.h"
#include "Perf/PerfJourney.h"
#include "Platform/Facilities/Keys.h"
#include "Settings/HotkeySettings.h"

using namespace std::chrono_literals;
using Effect = TalkHotkeyMachine::Effect;

static void call(const std::function<void()> &callback)
{
    if (callback)
        callback();
}

static TalkHotkeyInput::Kind inputKind(const KeyEvent &event, const HotkeyBinding &binding)
{
    using enum TalkHotkeyInput::Kind;
    if (event.kind == KeyEvent::Kind::FlagsChanged)
        return binding.mode == HotkeyBinding::Mode::DualChord ? Chord : FlagsChanged;
    if (event.kind == KeyEvent::Kind::KeyUp)
        return KeyUp;
    return event.isEscape() ? Escape : KeyDown;
}

TalkHotkeyMonitor::TalkHotkeyMonitor(Keys &keys, Clock &clock)
    : TalkHotkeyMonitor(keys, clock,
                        {.loadBinding = [] { return BrillhavenSettings::loadHotkey(Hotkey::Talk); },
                         .holdDebounce = 160ms,
                         .toggleDebounce = 180ms,
                         .rejectsHeldModifierPress = false})
{
}

TalkHotkeyMonitor::TalkHotkeyMonitor(Keys &keys, Clock &clock, Profile profile)
    : m_keys(keys), m_clock(clock), m_profile(profile)
{
    machine.binding = profile.loadBinding();
    machine.rejectsHeldModifierPress = profile.rejectsHeldModifierPress;
}

void TalkHotkeyMonitor::start()
{
    machine.binding = m_profile.loadBinding();
    if (!m_listening)
        m_listening = connect(&m_keys, &Keys::keyEvent, this, &TalkHotkeyMonitor::handle);
}

void TalkHotkeyMonitor::stop()
{
    m_pendingFire.cancel();
    disconnect(std::exchange(m_listening, {}));
    machine.reset();
}

void TalkHotkeyMonitor::rebind()
{
    m_pendingFire.cancel();
    const bool wasHeld = machine.phase == TalkHotkeyMachine::Phase::HoldRecording;
    machine.reset();
    machine.binding = m_profile.loadBinding();
    if (wasHeld) // nobody listens for the old key's release any more
        call(onPushToTalkEnd);
}

void TalkHotkeyMonitor::handle(KeyEvent &event)
{
    const auto effects = machine.handle(snapshot(event), facts());
    // With no talk to end, Escape belongs to our own windows.
    const bool endsNothing = effects.contains(Effect::HardCancel) && isSessionLive && !isSessionLive();
    for (const Effect effect : effects)
        apply(effect);
    if (effects.contains(Effect::ConsumeEscape) && !endsNothing)
        event.isSwallowed = true;
}

TalkHotkeyInput TalkHotkeyMonitor::snapshot(const KeyEvent &event) const
{
    constexpr ModifierFlags foreignToChords = Modifier::shift | Modifier::option | Modifier::command;
    const KeyCode primary = machine.binding.primaryKeyCode;
    const auto kind = inputKind(event, machine.binding);
    const bool isChord = kind == TalkHotkeyInput::Kind::Chord;
    return {.kind = kind,
            .keyCode = event.keyCode,
            .eventFlagsRaw = event.flags,
            .hidPrimaryDown = m_keys.isDown(primary),
            .eventDevicePrimaryDown = TalkHotkeyPolicy::devicePrimaryDown(primary, event.flags),
            .isRepeat = event.isRepeat,
            .timestamp = event.timestamp,
            .chordDown = isChord && physicalChordHeld(),
            .chordSpoiled = isChord && (event.flags & foreignToChords)};
}

TalkHotkeyMachine::Facts TalkHotkeyMonitor::facts() const
{
    return {.processingTurn = isProcessingTurn && isProcessingTurn(),
            .recordingHold = isRecordingHold && isRecordingHold(),
            .stillHeld = physicalChordHeld()};
}

/// True for a binding that is no chord: its release has already cancelled the debounce.
bool TalkHotkeyMonitor::physicalChordHeld() const
{
    const HotkeyBinding &binding = machine.binding;
    const auto isHeld = [&](KeyCode code) {
        if (binding.flexibleControl && (code == Key::leftControl || code == Key::rightControl))
            return m_keys.isDown(Key::leftControl) || m_keys.isDown(Key::rightControl);
        return m_keys.isDown(code);
    };
    return binding.mode != HotkeyBinding::Mode::DualChord
        || (isHeld(binding.primaryKeyCode) && isHeld(binding.secondaryKeyCode));
}

void TalkHotkeyMonitor::apply(Effect effect)
{
    switch (effect) {
    case Effect::ScheduleDebounce: return armDebounce();
    case Effect::CancelDebounce: return m_pendingFire.cancel();
    case Effect::StartHold:
        PerfJourney::begin(PerfJourney::ID::TalkArm, PerfJourney::OpenPolicy::Restart);
        return call(onPushToTalkStart);
    case Effect::EndHold: return call(onPushToTalkEnd);
    case Effect::DiscardHold: return call(onPushToTalkDiscard);
    case Effect::Toggle: return call(onToggleTalk);
    case Effect::ProcessingCancelTap: return call(onProcessingCancelTap);
    case Effect::HardCancel: return call(onHardCancel);
    case Effect::ConsumeEscape: return; // marked on the event itself
    }
}

void TalkHotkeyMonitor::armDebounce()
{
    const bool holds = machine.mode == TalkHotkeyMachine::Mode::Hold;
    m_pendingFire.start(m_clock, holds ? m_profile.holdDebounce : m_profile.toggleDebounce, [this] {
        for (const Effect effect : machine.debounceElapsed(facts()))
            apply(effect);
    });
}
