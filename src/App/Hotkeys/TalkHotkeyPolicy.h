#pragma once

#include "Platform/Facilities/KeyEvent.h"

#include <optional>

/// What an event's flags say about modifier keys.
namespace TalkHotkeyPolicy {

/// Whether this very key is down, and not only its twin. None for a key that the flags can't tell apart.
std::optional<bool> devicePrimaryDown(KeyCode keyCode, ModifierFlags flags);
/// True for a Command, Option, Control or Shift key whose family is down; never for Fn.
bool extraModifierWentDown(KeyCode keyCode, ModifierFlags flags);
/// Whether the weightiest of the required modifiers is down.
bool modifierFlagDown(ModifierFlags flags, ModifierFlags requiredModifiers);

} // namespace TalkHotkeyPolicy
