#pragma once

#include "Platform/KeyEvent.h"

/// The X server's keys, by their place. The layout has no say: Right Alt is an Option key also where it is AltGr.
namespace KeyMap {

/// A key that a Mac lacks gets a number that no Mac key has.
KeyCode keyCode(quint8 xKey);
/// Whether the key repeats while it is held. The keyboard's own modifiers don't.
bool repeats(quint8 xKey);

} // namespace KeyMap
