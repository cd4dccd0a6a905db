/*
 * Gives the shared hotkey monitor a loader and debounce times of its own for the HUD.
 */
#include "App/Hotkeys/HudTalkHotkeyMonitor.h"

#include "Settings/HotkeySettings.h"

using namespace std::chrono_literals;

HotkeyBinding HudTalkHotkeyMonitor::loadBinding()
{
    const HotkeyBinding stored = BrillhavenSettings::loadHotkey(Hotkey::HudTalk);
    const HotkeyBinding standard = BrillhavenSettings::defaultHotkey(Hotkey::HudTalk);
    // Builds what recording the default keys would store. The label comes from the stored binding,
    // so a different label can't make the two unequal.
    HotkeyBinding recorded = standard;
    recorded.flexibleControl = true;
    recorded.label = stored.label;
    return stored == recorded ? standard : stored;
}

HudTalkHotkeyMonitor::HudTalkHotkeyMonitor(Keys &keys, Clock &clock)
    : TalkHotkeyMonitor(keys, clock,
                        {.loadBinding = loadBinding,
                         .holdDebounce = 140ms,
                         .toggleDebounce = 160ms,
                         .rejectsHeldModifierPress = true})
{
}
