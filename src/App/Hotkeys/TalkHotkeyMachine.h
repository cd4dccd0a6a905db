#pragma once

#include "Settings/HotkeyBinding.h"

#include <QList>

/// A key event as the machine needs it.
struct TalkHotkeyInput
{
    enum class Kind { FlagsChanged, KeyDown, KeyUp, Escape, Chord };

    Kind kind;
    KeyCode keyCode = 0;
    ModifierFlags eventFlagsRaw = 0;
    bool hidPrimaryDown = false; ///< the binding's primary key, according to the keyboard
    std::optional<bool> eventDevicePrimaryDown; ///< the primary key, according to the event's flags, where they tell
    bool isRepeat = false;
    double timestamp = 0;
    bool chordDown = false;
    bool chordSpoiled = false; ///< a modifier foreign to the chord is down
};

/// Tells a hold of the talk key from a tap, from a shortcut that the key is part of, and from a press given up.
/// It has no timer of its own: the owner carries out the effects of each call, in order, before the next one.
class TalkHotkeyMachine
{
public:
    enum class Mode { Toggle, Hold };
    enum class Phase {
        Idle,
        Armed, ///< the key is down and the debounce runs
        HoldRecording,
        Fired, ///< the toggle is done; waits for the release
        Contaminated, ///< spoiled before anything started; waits for the release
        Discarded, ///< the recording was given up; waits for the release
    };
    enum class Effect {
        ScheduleDebounce,
        CancelDebounce,
        StartHold,
        EndHold,
        DiscardHold,
        Toggle,
        HardCancel,
        ConsumeEscape,
    };
    using Effects = QList<Effect>;

    /// What is going on when the machine is asked.
    struct Facts
    {
        bool processingTurn = false;
        bool recordingHold = false;
        bool stillHeld = true; ///< only matters when the debounce has elapsed
    };

    Effects handle(const TalkHotkeyInput &input, Facts facts);
    Effects debounceElapsed(Facts facts);
    /// Forgets the press and the last input.
    void reset();

    Mode mode = Mode::Toggle;
    HotkeyBinding binding;
    bool rejectsHeldModifierPress = false;
    Phase phase = Phase::Idle;

private:
    struct Seen
    {
        double timestamp;
        KeyCode keyCode;
        TalkHotkeyInput::Kind kind;
        ModifierFlags flags;
        bool operator==(const Seen &) const = default;
    };

    Effects handleSingleModifier(const TalkHotkeyInput &input);
    Effects handleKeyCombo(const TalkHotkeyInput &input);
    Effects handleChord(const TalkHotkeyInput &input);
    Effects handleEscape(Facts facts);
    bool lacksModifier(ModifierFlags flags) const;
    bool refusesPress(ModifierFlags flags) const;

    Effects press();
    Effects refusePress();
    Effects release();
    Effects spoil();
    Effects enter(Phase next, Effects effects);

    bool m_awaitsModifier = false; ///< the key is down without its modifier, and no other key was pressed since
    std::optional<Seen> m_last;
};
