#pragma once

#include "Platform/Facilities/KeyEvent.h"

#include <optional>

/// The X server's keys, by their place. The layout doesn't matter: Right Alt is an Option key also where it is AltGr.
namespace KeyMap {

/// A key that a Mac lacks gets a number that no Mac key has.
KeyCode keyCode(quint8 xKey);
/// The key with this code; the first one if two have it.
std::optional<quint8> xKey(KeyCode code);
/// Whether the key repeats while it is held. The keyboard's own modifiers don't.
bool repeats(quint8 xKey);

} // namespace KeyMap
