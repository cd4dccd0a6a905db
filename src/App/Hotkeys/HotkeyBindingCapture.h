#pragma once

#include "Settings/HotkeyBinding.h"

namespace HotkeyBindingCapture {

/// The hotkey that the user means by this event. None for a release, a repeat, Caps Lock and a key that types something.
std::optional<HotkeyBinding> capture(const KeyEvent &event);

} // namespace HotkeyBindingCapture
