/*
 * Reads single modifier keys and whole families out of an event's flags. Fn has no side to tell,
 * so the first two questions leave it out.
 */
#include "App/Hotkeys/TalkHotkeyPolicy.h"

static const ModifierKey *sidedModifier(KeyCode keyCode)
{
    return keyCode == Key::function ? nullptr : ModifierKey::of(keyCode);
}

std::optional<bool> TalkHotkeyPolicy::devicePrimaryDown(KeyCode keyCode, ModifierFlags flags)
{
    const ModifierKey *key = sidedModifier(keyCode);
    return key ? std::optional((flags & key->deviceMask) != 0) : std::nullopt;
}

bool TalkHotkeyPolicy::extraModifierWentDown(KeyCode keyCode, ModifierFlags flags)
{
    const ModifierKey *key = sidedModifier(keyCode);
    return key && (flags & key->family);
}

bool TalkHotkeyPolicy::modifierFlagDown(ModifierFlags flags, ModifierFlags requiredModifiers)
{
    using namespace Modifier;
    // The first required family in this order decides alone: with Command and Shift required, only
    // Command's flag is tested.
    for (const ModifierFlags family : {command, option, control, shift, function})
        if (requiredModifiers & family)
            return flags & family;
    return false;
}
