/*
 * Connects the key events, the debounce timer and the state machine with the owner's callbacks.
 * Each event is first checked against an overdue debounce, then turned into an input for the
 * machine, whose effects are carried out in order. The timer takes a second way into the same
 * machine, after it has let queued key events through. The time stamp of the arming press is
 * shared by the overdue check and by the hold length that the owner reads, so both count in event
 * time and not in time of arrival.
 */
#include "App/Hotkeys/TalkHotkeyMonitor.h"

#include "App/Hotkeys/TalkHotkeyPolicy.h"
#include "Perf/PerfJourney.h"
#include "Platform/Facilities/Keys.h"
#include "Settings/HotkeySettings.h"

using namespace std::chrono_literals;
using Effect = TalkHotkeyMachine::Effect;

// Owners may leave a callback unset; it is then skipped.
static void call(const std::function<void()> &callback)
{
    if (callback)
        callback();
}

static TalkHotkeyInput::Kind inputKind(const KeyEvent &event, const HotkeyBinding &binding)
{
    using enum TalkHotkeyInput::Kind;
    // For a chord, a change of any modifier is a reason to look at both keys again, so the event's
    // own key doesn't matter.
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
    // The binding is known from the start, but nothing is heard or reserved before start().
    machine.binding = profile.loadBinding();
    machine.rejectsHeldModifierPress = profile.rejectsHeldModifierPress;
}

void TalkHotkeyMonitor::start()
{
    machine.binding = m_profile.loadBinding();
    // A second connection would deliver each event twice. The binding is reserved again in any
    // case, as it may have changed.
    if (!m_listening)
        m_listening = connect(&m_keys, &Keys::keyEvent, this, &TalkHotkeyMonitor::handle);
    m_keys.reserve(this, machine.binding.combination());
}

void TalkHotkeyMonitor::stop()
{
    m_pendingFire.cancel();
    disconnect(std::exchange(m_listening, {}));
    m_keys.reserve(this, {});
    machine.reset();
}

void TalkHotkeyMonitor::rebind()
{
    m_pendingFire.cancel();
    // Must be read before reset(), which sets the phase to Idle and would hide a running hold.
    const bool wasHeld = machine.phase == TalkHotkeyMachine::Phase::HoldRecording;
    machine.reset();
    machine.binding = m_profile.loadBinding();
    if (m_listening)
        m_keys.reserve(this, machine.binding.combination());
    if (wasHeld) // nobody listens for the old key's release any more
        call(onPushToTalkEnd);
}

void TalkHotkeyMonitor::handle(KeyEvent &event)
{
    if (event.isEscape() && event.isSwallowed) // it has cancelled something else, such as a dictation
        return;
    m_eventAt = event.timestamp;
    // Has to come before the machine sees this event, which may be the release. With a debounce of
    // 160 ms, a press at 5.00 s and a release stamped 5.30 s first start the hold and then end it;
    // otherwise they would count as a tap.
    fireIfOverdue(event);
    const bool wasArmed = machine.phase == TalkHotkeyMachine::Phase::Armed;
    const auto effects = machine.handle(snapshot(event), facts());
    if (effects.contains(Effect::ScheduleDebounce))
        m_armedAt = event.timestamp;
    // With no talk to end, Escape belongs to the program's own windows.
    const bool endsNothing = effects.contains(Effect::HardCancel) && isSessionLive && !isSessionLive();
    // endsNothing is settled before this loop, because a hard cancel may end the very session it
    // asks about.
    for (const Effect effect : effects)
        apply(effect);
    if (effects.contains(Effect::ConsumeEscape) && !endsNothing)
        event.isSwallowed = true;
    // Only a release leads from Armed to Idle; a spoiled press goes to Contaminated and is no tap.
    if (wasArmed && machine.phase == TalkHotkeyMachine::Phase::Idle)
        call(onTap);
}

/// While the program was busy, the key's release may arrive before the timer has run out. The time stamps tell that the
/// hold was long enough.
void TalkHotkeyMonitor::fireIfOverdue(const KeyEvent &event)
{
    const std::chrono::duration<double> held(event.timestamp - m_armedAt);
    if (machine.phase != TalkHotkeyMachine::Phase::Armed || held < debounce())
        return;
    // Leaving Armed this way yields no CancelDebounce effect, so the timer is stopped here.
    m_pendingFire.cancel();
    TalkHotkeyMachine::Facts then = facts();
    // By now the keys may be up, and facts() would report a chord as no longer held, which would
    // spoil the press.
    then.stillHeld = true;
    fire(then);
}

TalkHotkeyInput TalkHotkeyMonitor::snapshot(const KeyEvent &event) const
{
    // Fn and Control are missing because they form the chord itself.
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

/// Only looks at chords. For other bindings, the release would have cancelled the debounce already.
bool TalkHotkeyMonitor::physicalChordHeld() const
{
    const HotkeyBinding &binding = machine.binding;
    // With flexibleControl, either Control key stands for the one in the binding; without it, the
    // exact key must be down.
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
    case Effect::HardCancel: return call(onHardCancel);
    case Effect::ConsumeEscape: return; // marked on the event itself
    }
}

std::chrono::milliseconds TalkHotkeyMonitor::debounce() const
{
    // The mode is read at each call, so a changed voice backend takes effect with the next press.
    return machine.mode == TalkHotkeyMachine::Mode::Hold ? m_profile.holdDebounce : m_profile.toggleDebounce;
}

void TalkHotkeyMonitor::armDebounce()
{
    m_pendingFire.start(m_clock, debounce(), [this] {
        // This may run handle(). If it brings a release, the phase is Idle and fire() does
        // nothing. If a new press follows that release, its own debounce is waiting, and firing
        // now would cut it short.
        m_keys.catchUp(); // else a tap whose release is still in the queue would count as a hold
        if (!m_pendingFire.isWaiting()) // unless a newer press waits for it
            fire(facts());
    });
}

void TalkHotkeyMonitor::fire(TalkHotkeyMachine::Facts facts)
{
    const auto effects = machine.debounceElapsed(facts);
    for (const Effect effect : effects)
        apply(effect);
    // The list is empty when the press was over or spoiled; then the key did nothing here, and the
    // desktop's menus are left alone.
    if (!effects.isEmpty()) // some desktops open their menu when a Super key is released
        m_keys.keepMenusClosed();
}
