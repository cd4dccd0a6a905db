#pragma once

#include "Settings/HotkeySettings.h"

/// Where a talk turn is shown. `HudFinishing`: the user has spoken, and the HUD waits for the reply's end.
enum class TalkSurface { Island, Hud, HudFinishing };

/// The key that the user holds to talk on this surface.
constexpr Hotkey talkKey(TalkSurface surface)
{
    return surface == TalkSurface::Island ? Hotkey::Talk : Hotkey::HudTalk;
}
