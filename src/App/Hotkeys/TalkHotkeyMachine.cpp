/*
 * Turns key events and the end of the debounce into a list of effects, with the phase as the main
 * memory between calls. A press arms the machine, the elapsed debounce starts a hold or a toggle,
 * and the release leads back to Idle. Other keys spoil a press, and a spoiled press stays dead
 * until its release. Modifier, combination and chord bindings read their input differently but
 * share the same press, release and spoil steps.
 */
#include "App/Hotkeys/TalkHotkeyMachine.h"

#include "App/Hotkeys/TalkHotkeyPolicy.h"

#include <utility>

using enum TalkHotkeyMachine::Phase;
using enum TalkHotkeyMachine::Effect;
using Effects = TalkHotkeyMachine::Effects;
using Kind = TalkHotkeyInput::Kind;

Effects TalkHotkeyMachine::handle(const TalkHotkeyInput &input, Facts facts)
{
    if (input.kind == Kind::Chord)
        return handleChord(input);
    const Seen seen{input.timestamp, input.keyCode, input.kind, input.eventFlagsRaw};
    // An event equal to the one before it is dropped. Chords return earlier; a repeated chord
    // state does no harm, as press() acts only in Idle and release() does nothing there.
    if (std::exchange(m_last, seen) == seen)
        return {};
    if (input.kind == Kind::Escape)
        return handleEscape(facts);
    return binding.mode == HotkeyBinding::Mode::KeyCombo ? handleKeyCombo(input) : handleSingleModifier(input);
}

Effects TalkHotkeyMachine::debounceElapsed(Facts facts)
{
    if (phase != Armed)
        return {};
    // The phase stays off Idle, so nothing can arm until the release has been seen.
    if (!facts.stillHeld)
        return enter(Contaminated, {});
    if (mode == Mode::Toggle)
        return enter(Fired, {Toggle});
    return enter(HoldRecording, {StartHold}); // also while an answer is awaited: the user may speak the next question
}

void TalkHotkeyMachine::reset()
{
    phase = Idle;
    m_awaitsModifier = false;
    m_last.reset();
}

Effects TalkHotkeyMachine::handleSingleModifier(const TalkHotkeyInput &input)
{
    if (input.kind != Kind::FlagsChanged)
        return input.kind == Kind::KeyDown ? spoil() : Effects();
    const ModifierFlags flags = input.eventFlagsRaw;
    if (input.keyCode != binding.primaryKeyCode) {
        if (!TalkHotkeyPolicy::extraModifierWentDown(input.keyCode, flags))
            return {};
        // With "Shift + Command" bound to Command, Command alone leads to Contaminated and sets
        // m_awaitsModifier. When Shift follows, the phase goes back to Idle and press() arms it.
        if (!m_awaitsModifier || lacksModifier(flags) || refusesPress(flags))
            return spoil();
        m_awaitsModifier = false;
        phase = Idle;
        return press();
    }

    const bool readsDown =
        input.eventDevicePrimaryDown.value_or(TalkHotkeyPolicy::modifierFlagDown(flags, binding.requiredModifiers));
    // Both sources must say that the key is up; one that still reads down keeps the press.
    if (!readsDown && !input.hidPrimaryDown)
        return release();
    const bool lacks = lacksModifier(flags);
    // Must precede refusePress(), which moves the phase off Idle.
    m_awaitsModifier = lacks && (phase == Idle || m_awaitsModifier);
    return lacks || refusesPress(flags) ? refusePress() : press();
}

/// With the binding "Shift + Command", Command alone belongs to other programs' shortcuts. Shift may still follow.
bool TalkHotkeyMachine::lacksModifier(ModifierFlags flags) const
{
    const ModifierKey *primary = ModifierKey::of(binding.primaryKeyCode);
    return primary && (binding.requiredModifiers & Modifier::all & ~primary->family & ~flags);
}

bool TalkHotkeyMachine::refusesPress(ModifierFlags flags) const
{
    // Fn doesn't count, so holding it never refuses a press. With a Control binding, an added
    // Shift does; a binding of Fn alone refuses nothing.
    constexpr ModifierFlags counted = Modifier::all & ~Modifier::function;
    const ModifierFlags own = binding.requiredModifiers & counted;
    return rejectsHeldModifierPress && own && (flags & own) == own && (flags & counted & ~own);
}

Effects TalkHotkeyMachine::handleKeyCombo(const TalkHotkeyInput &input)
{
    if (input.keyCode != binding.primaryKeyCode)
        return input.kind == Kind::KeyDown ? spoil() : Effects();
    if (input.kind == Kind::KeyUp)
        return release();
    // The exclusive or leaves the modifiers that differ: if Command is required and Command and
    // Shift are down, Shift remains and the press is ignored.
    const bool hasItsModifiers = !((input.eventFlagsRaw ^ binding.requiredModifiers) & Modifier::all);
    return input.kind == Kind::KeyDown && !input.isRepeat && hasItsModifiers ? press() : Effects();
}

Effects TalkHotkeyMachine::handleChord(const TalkHotkeyInput &input)
{
    if (!input.chordSpoiled)
        return input.chordDown ? press() : release();
    // With Shift down as the chord closes, Idle becomes Contaminated. Letting go of Shift alone
    // then arms nothing; the chord must be released first.
    const Effects spoiled = spoil();
    return spoiled + (input.chordDown ? refusePress() : release());
}

Effects TalkHotkeyMachine::handleEscape(Facts facts)
{
    if (mode == Mode::Hold && (phase == HoldRecording || facts.recordingHold)) {
        // A recording that didn't come from this press is discarded too, but the phase stays as it
        // is.
        const bool isOwnPress = phase == HoldRecording || phase == Armed;
        return enter(isOwnPress ? Discarded : phase, {CancelDebounce, DiscardHold, ConsumeEscape});
    }
    if (phase == Armed)
        return enter(Contaminated, {CancelDebounce, ConsumeEscape});
    // In toggle mode this is returned even with nothing to cancel; the monitor finds out whether a
    // session is live.
    if (mode == Mode::Toggle || facts.processingTurn)
        return {HardCancel, ConsumeEscape};
    return {};
}

Effects TalkHotkeyMachine::press()
{
    return phase == Idle ? enter(Armed, {CancelDebounce, ScheduleDebounce}) : Effects();
}

Effects TalkHotkeyMachine::refusePress()
{
    return enter(phase == Idle ? Contaminated : phase, {});
}

Effects TalkHotkeyMachine::release()
{
    m_awaitsModifier = false;
    if (phase == Idle)
        return {};
    // A release from Armed gives only CancelDebounce, by which the monitor can tell a tap from a
    // finished hold.
    return enter(Idle, phase == HoldRecording ? Effects{CancelDebounce, EndHold} : Effects{CancelDebounce});
}

Effects TalkHotkeyMachine::spoil()
{
    m_awaitsModifier = false;
    if (phase == Idle)
        return {};
    if (phase == HoldRecording)
        return enter(Discarded, {CancelDebounce, DiscardHold});
    // Discarded is kept, while Armed and Fired become Contaminated; both wait for the release.
    return enter(phase == Discarded ? Discarded : Contaminated, {CancelDebounce});
}

Effects TalkHotkeyMachine::enter(Phase next, Effects effects)
{
    phase = next;
    return effects;
}
