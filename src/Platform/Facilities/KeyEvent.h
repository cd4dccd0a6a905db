#pragma once

#include <QtGlobal>

/// A key by its place on a Mac's keyboard, whatever the layout. Stored hotkeys hold these numbers.
using KeyCode = quint16;
/// The modifiers that are down: a `Modifier` flag for each family, and in the low bits a device mask for each key.
using ModifierFlags = quint64;

namespace Key {
inline constexpr KeyCode enter = 36;
inline constexpr KeyCode tab = 48;
inline constexpr KeyCode backspace = 51;
inline constexpr KeyCode escape = 53;
inline constexpr KeyCode rightCommand = 54;
inline constexpr KeyCode leftCommand = 55;
inline constexpr KeyCode leftShift = 56;
inline constexpr KeyCode capsLock = 57;
inline constexpr KeyCode leftOption = 58;
inline constexpr KeyCode leftControl = 59;
inline constexpr KeyCode rightShift = 60;
inline constexpr KeyCode rightOption = 61;
inline constexpr KeyCode rightControl = 62;
inline constexpr KeyCode function = 63;
inline constexpr KeyCode keypadEnter = 76;

constexpr bool isReturn(KeyCode key)
{
    return key == enter || key == keypadEnter;
}

/// A letter, a digit or a sign on any layout, but no space.
constexpr bool isCharacter(KeyCode key)
{
    constexpr KeyCode space = 49, last = 50;
    return key <= last && key != enter && key != tab && key != space;
}

/// An arrow, Home, End or Page.
constexpr bool movesCaret(KeyCode key)
{
    constexpr KeyCode home = 115, pageUp = 116, end = 119, pageDown = 121, firstArrow = 123, lastArrow = 126;
    return key == home || key == pageUp || key == end || key == pageDown || (key >= firstArrow && key <= lastArrow);
}
} // namespace Key

namespace Modifier {
inline constexpr ModifierFlags shift = 0x20000;
inline constexpr ModifierFlags control = 0x40000;
inline constexpr ModifierFlags option = 0x80000;
inline constexpr ModifierFlags command = 0x100000;
inline constexpr ModifierFlags function = 0x800000;
inline constexpr ModifierFlags all = shift | control | option | command | function;
} // namespace Modifier

struct ModifierKey
{
    KeyCode code;
    ModifierFlags family;
    ModifierFlags deviceMask; ///< tells left from right; Fn has none

    /// None for an ordinary key and for Caps Lock.
    static const ModifierKey *of(KeyCode code);
};

/// An ordinary key with modifiers.
struct KeyCombination
{
    KeyCode key = 0;
    ModifierFlags modifiers = 0;

    /// False for one that the user needs for typing, such as a letter, also with Shift.
    bool isSpare() const;
};

struct KeyEvent
{
    enum class Kind { KeyDown, KeyUp, FlagsChanged };

    Kind kind;
    KeyCode keyCode;
    ModifierFlags flags = 0; ///< as they are after the event
    bool isRepeat = false;
    double timestamp = 0; ///< seconds since an arbitrary start
    /// Set by a listener to keep a key press from Brillhaven's own windows. Other programs get it, unless `Keys` keeps
    /// it.
    bool isSwallowed = false;

    bool isEscape() const { return kind == Kind::KeyDown && keyCode == Key::escape; }
};
