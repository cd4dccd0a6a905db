/*
 * Starts from the default bindings in either case, and gives both of them Shift or neither.
 */
#include "App/Onboarding/HotkeyClashPolicy.h"

#include "Settings/HotkeySettings.h"

static HotkeyBinding shifted(HotkeyBinding binding)
{
    binding.secondaryKeyCode = Key::rightShift;
    // Joined to the modifiers already required, which stay. The label is refreshed after both
    // changes, so it can take them in.
    binding.requiredModifiers |= Modifier::shift;
    binding.refreshLabel();
    return binding;
}

HotkeyClashPolicy::Resolved HotkeyClashPolicy::resolve(Clash clash)
{
    const HotkeyBinding type = BrillhavenSettings::defaultHotkey(Hotkey::Type);
    const HotkeyBinding talk = BrillhavenSettings::defaultHotkey(Hotkey::Talk);
    return clash == Clash::Yes ? Resolved{shifted(type), shifted(talk), true} : Resolved{type, talk, false};
}
