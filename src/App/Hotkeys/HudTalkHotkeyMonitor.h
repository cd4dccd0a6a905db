#pragma once

#include "App/Hotkeys/TalkHotkeyMonitor.h"

/// Watches the hotkey that talks to the HUD. It answers a little sooner, and not while another modifier is down.
class HudTalkHotkeyMonitor : public TalkHotkeyMonitor
{
public:
    HudTalkHotkeyMonitor(Keys &keys, Clock &clock);

    /// The stored binding. The default chord means only the left Control key, also if the user has recorded the same keys.
    static HotkeyBinding loadBinding();
};
