/*
 * Looks up modifier keys in a fixed table, and judges by key code and modifiers which combinations
 * typing can spare.
 */
#include "Platform/Facilities/KeyEvent.h"

#include <algorithm>

static constexpr ModifierKey modifierKeys[] = {
    {Key::rightCommand, Modifier::command, 0x10}, {Key::leftCommand, Modifier::command, 0x08},
    {Key::leftShift, Modifier::shift, 0x02},      {Key::leftOption, Modifier::option, 0x20},
    {Key::leftControl, Modifier::control, 0x01},  {Key::rightShift, Modifier::shift, 0x04},
    {Key::rightOption, Modifier::option, 0x40},   {Key::rightControl, Modifier::control, 0x2000},
    {Key::function, Modifier::function, 0},
};

// The result points into the static table: it stays valid, and nobody frees it.
const ModifierKey *ModifierKey::of(KeyCode code)
{
    const auto *found = std::ranges::find(modifierKeys, code, &ModifierKey::code);
    return found == std::end(modifierKeys) ? nullptr : found;
}

bool KeyCombination::isSpare() const
{
    constexpr KeyCode f1ToF15[] = {122, 120, 99, 118, 96, 97, 98, 100, 101, 109, 103, 111, 105, 107, 113};
    constexpr KeyCode firstThatNoMacHas = 256;
    // Shift is masked out first: key 0 with Shift gives false, with Control true, and key 122
    // gives true even alone.
    return (modifiers & Modifier::all & ~Modifier::shift) || key >= firstThatNoMacHas
        || std::ranges::find(f1ToF15, key) != std::end(f1ToF15);
}
