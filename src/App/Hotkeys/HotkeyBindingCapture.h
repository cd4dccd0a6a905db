#pragma once

#include "Settings/HotkeyBinding.h"

namespace HotkeyBindingCapture {

/// The hotkey that the user means by this event. None for a release, a repeat and Caps Lock.
std::optional<HotkeyBinding> capture(const KeyEvent &event);

} // namespace HotkeyBindingCapture
