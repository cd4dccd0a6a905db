/*
 * Turns a single key event into a binding: modifiers give a chord or a lone modifier, other keys a
 * combination with the modifiers held. No state is kept, so the caller must remember a modifier
 * until its release.
 */
#include "App/Hotkeys/HotkeyBindingCapture.h"

using enum HotkeyBinding::Mode;

static std::optional<HotkeyBinding> ofModifier(const ModifierKey &key, ModifierFlags flags)
{
    // The key of this event counts as down, also when it is being released.
    constexpr ModifierFlags chord = Modifier::function | Modifier::control;
    if (((flags | key.family) & chord) == chord) {
        // Fn's own event doesn't tell which Control key is down, so the left one is taken.
        const KeyCode second = key.code == Key::function ? Key::leftControl : key.code;
        return HotkeyBinding{DualChord, Key::function, second, Modifier::control, true};
    }
    if (flags & key.family)
        return HotkeyBinding{SingleModifier, key.code, 0, key.family};
    return std::nullopt;
}

std::optional<HotkeyBinding> HotkeyBindingCapture::capture(const KeyEvent &event)
{
    const ModifierKey *modifier = ModifierKey::of(event.keyCode);
    std::optional<HotkeyBinding> binding;
    if (event.kind == KeyEvent::Kind::FlagsChanged && modifier)
        binding = ofModifier(*modifier, event.flags);
    else if (event.kind == KeyEvent::Kind::KeyDown && !event.isRepeat && !modifier)
        binding = HotkeyBinding{KeyCombo, event.keyCode, 0, event.flags & Modifier::all};
    // A binding without a combination skips this test; one whose combination isn't spare is
    // refused.
    if (const auto combination = binding ? binding->combination() : std::nullopt;
        combination && !combination->isSpare())
        return std::nullopt;
    if (binding)
        binding->refreshLabel();
    return binding;
}
