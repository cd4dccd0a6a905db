#include "App/Hotkeys/TalkHotkeyMachine.h"

#include "Support.h"

namespace {

using Machine = TalkHotkeyMachine;
using Input = TalkHotkeyInput;
using enum Machine::Phase;
using enum Input::Kind;
using namespace Modifier;

constexpr auto schedule = Machine::Effect::ScheduleDebounce, cancel = Machine::Effect::CancelDebounce,
               end = Machine::Effect::EndHold, discard = Machine::Effect::DiscardHold,
               hardCancel = Machine::Effect::HardCancel, consume = Machine::Effect::ConsumeEscape;

struct Outcome
{
    Machine::Phase phase;
    Machine::Effects effects;
};
/// What an input does in each phase, in the order of their declaration.
using Column = std::array<Outcome, 6>;

const Column ignored{{{Idle}, {Armed}, {HoldRecording}, {Fired}, {Contaminated}, {Discarded}}};
const Column pressed{{{Armed, {cancel, schedule}}, {Armed}, {HoldRecording}, {Fired}, {Contaminated}, {Discarded}}};
const Column refused{{{Contaminated}, {Armed}, {HoldRecording}, {Fired}, {Contaminated}, {Discarded}}};
const Column released{{{Idle}, {Idle, {cancel}}, {Idle, {cancel, end}}, {Idle, {cancel}}, {Idle, {cancel}}, {Idle, {cancel}}}};
const Column spoiled{{{Idle}, {Contaminated, {cancel}}, {Discarded, {cancel, discard}}, {Contaminated, {cancel}}, {Contaminated, {cancel}}, {Discarded, {cancel}}}};

Machine machineFor(HotkeyBinding binding, Machine::Mode mode = Machine::Mode::Hold)
{
    Machine machine;
    machine.binding = std::move(binding);
    machine.mode = mode;
    return machine;
}

const HotkeyBinding rightCommand{HotkeyBinding::Mode::SingleModifier, 54, 0, command};

void check(const char *name, const Machine &start, const Input &input, const Column &column, Machine::Facts facts = {})
{
    for (size_t phase = 0; phase < column.size(); ++phase) {
        Machine machine = start;
        machine.phase = Machine::Phase(phase);
        EXPECT_EQ(machine.handle(input, facts), column[phase].effects) << name << " in phase " << phase;
        EXPECT_EQ(machine.phase, column[phase].phase) << name << " in phase " << phase;
    }
}

} // namespace

TEST(TalkHotkeyMachine, singleModifier)
{
    Machine machine = machineFor(rightCommand);
    check("press", machine, {FlagsChanged, 54, command, false, true}, pressed);
    check("press known by its flag", machine, {FlagsChanged, 54, command}, pressed);
    check("press known by the keyboard", machine, {FlagsChanged, 54, 0, true, false}, pressed);
    check("press with Shift", machine, {FlagsChanged, 54, command | shift}, pressed);
    check("release", machine, {FlagsChanged, 54}, released);
    check("release while the twin is down", machine, {FlagsChanged, 54, command, false, false}, released);
    check("Shift down", machine, {FlagsChanged, 56, command | shift}, spoiled);
    check("letter down", machine, {KeyDown, 8, command}, spoiled);
    check("Shift up", machine, {FlagsChanged, 56, command}, ignored);
    check("letter up", machine, {KeyUp, 8, command}, ignored);
    check("Fn", machine, {FlagsChanged, 63, command | function}, ignored);
    check("Caps Lock", machine, {FlagsChanged, 57, command}, ignored);

    machine.binding.requiredModifiers = command | shift;
    check("shifted binding, Shift held", machine, {FlagsChanged, 54, command | shift}, pressed);
    check("shifted binding, key alone", machine, {FlagsChanged, 54, command}, refused);
    machine.binding = rightCommand;

    machine.rejectsHeldModifierPress = true;
    check("refused press", machine, {FlagsChanged, 54, command | shift}, refused);
    check("press with Fn", machine, {FlagsChanged, 54, command | function}, pressed);
    machine.binding = {HotkeyBinding::Mode::SingleModifier, 63, 0, function};
    check("Fn is never refused", machine, {FlagsChanged, 63, function | shift}, pressed);
    machine.binding.requiredModifiers = command | option;
    check("Command decides before Option", machine, {FlagsChanged, 63, option}, released);
}

TEST(TalkHotkeyMachine, theModifierOfAShiftedKeyMayComeSecond)
{
    const Input key{FlagsChanged, 54, command, true}, letter{KeyDown, 8, command, true};
    const Input shiftToo{FlagsChanged, 60, command | shift, true}, optionToo{FlagsChanged, 58, command | option, true};
    const std::pair<QList<Input>, Machine::Phase> cases[] = {
        {{key, shiftToo}, Armed}, {{key, letter, shiftToo}, Contaminated}, {{key, optionToo, shiftToo}, Contaminated}};
    for (const auto &[inputs, phase] : cases) {
        Machine machine = machineFor({HotkeyBinding::Mode::SingleModifier, 54, 60, command | shift});
        for (const Input &input : inputs)
            machine.handle(input, {});
        EXPECT_EQ(machine.phase, phase);
    }
}

TEST(TalkHotkeyMachine, keyCombo)
{
    const Machine machine = machineFor({HotkeyBinding::Mode::KeyCombo, 49, 0, command});
    check("press with Caps Lock on", machine, {KeyDown, 49, command | 0x10008}, pressed);
    check("press with Shift", machine, {KeyDown, 49, command | shift}, ignored);
    check("repeat", machine, {.kind = KeyDown, .keyCode = 49, .eventFlagsRaw = command, .isRepeat = true}, ignored);
    check("release", machine, {KeyUp, 49}, released);
    check("other key down", machine, {KeyDown, 8, command}, spoiled);
    check("other key up", machine, {KeyUp, 8, command}, ignored);
    check("Command up", machine, {FlagsChanged, 55}, ignored);
}

TEST(TalkHotkeyMachine, chord)
{
    const Machine machine = machineFor({HotkeyBinding::Mode::DualChord, 63, 59, control});
    Column heldSpoiled = spoiled;
    heldSpoiled[0] = {Contaminated};
    const Outcome twice{Idle, {cancel, cancel}};
    check("held", machine, {.kind = Chord, .chordDown = true}, pressed);
    check("held, spoiled", machine, {.kind = Chord, .chordDown = true, .chordSpoiled = true}, heldSpoiled);
    check("released", machine, {Chord}, released);
    check("released, spoiled", machine, {.kind = Chord, .chordSpoiled = true}, {{{Idle}, twice, {Idle, {cancel, discard, cancel}}, twice, twice, twice}});
}

TEST(TalkHotkeyMachine, escape)
{
    const Machine hold = machineFor(rightCommand), toggle = machineFor(rightCommand, Machine::Mode::Toggle);
    const Input escape{Escape, 53};
    const Machine::Effects drop{cancel, discard, consume}, stop{hardCancel, consume};
    const Outcome disarmed{Contaminated, {cancel, consume}};
    check("hold", hold, escape, {{{Idle}, disarmed, {Discarded, drop}, {Fired}, {Contaminated}, {Discarded}}});
    check("hold, processing", hold, escape, {{{Idle, stop}, disarmed, {Discarded, drop}, {Fired, stop}, {Contaminated, stop}, {Discarded, stop}}}, {.processingTurn = true});
    check("hold, recording", hold, escape, {{{Idle, drop}, {Discarded, drop}, {Discarded, drop}, {Fired, drop}, {Contaminated, drop}, {Discarded, drop}}}, {.processingTurn = true, .recordingHold = true});
    check("toggle", toggle, escape, {{{Idle, stop}, disarmed, {HoldRecording, stop}, {Fired, stop}, {Contaminated, stop}, {Discarded, stop}}}, {.recordingHold = true});
}

TEST(TalkHotkeyMachine, debounce)
{
    using enum Machine::Mode;
    const struct { Machine::Mode mode; Machine::Phase phase; Machine::Facts facts; Outcome outcome; } cases[] = {
        {Hold, Armed, {}, {HoldRecording, {Machine::Effect::StartHold}}},
        {Hold, Armed, {.processingTurn = true}, {HoldRecording, {Machine::Effect::StartHold}}},
        {Toggle, Armed, {.processingTurn = true}, {Fired, {Machine::Effect::Toggle}}},
        {Toggle, Armed, {.stillHeld = false}, {Contaminated}},
        {Hold, Contaminated, {}, {Contaminated}},
        {Hold, Idle, {}, {Idle}},
    };
    for (const auto &[mode, phase, facts, outcome] : cases) {
        Machine machine = machineFor(rightCommand, mode);
        machine.phase = phase;
        EXPECT_EQ(machine.debounceElapsed(facts), outcome.effects);
        EXPECT_EQ(machine.phase, outcome.phase);
    }
}

TEST(TalkHotkeyMachine, anEventDeliveredTwiceCountsOnce)
{
    Machine machine = machineFor(rightCommand, Machine::Mode::Toggle);
    const auto answers = [&](const Input &input) { return !machine.handle(input, {}).isEmpty(); };
    EXPECT_TRUE(answers({.kind = Escape, .timestamp = 1}));
    EXPECT_TRUE(answers({.kind = Chord, .chordDown = true}));
    EXPECT_TRUE(answers({.kind = Chord})) << "chords are not filtered";
    EXPECT_FALSE(answers({.kind = Escape, .timestamp = 1})) << "nor remembered";
    EXPECT_TRUE(answers({.kind = Escape, .timestamp = 2}));
    machine.reset();
    EXPECT_TRUE(answers({.kind = Escape, .timestamp = 2}));
}
