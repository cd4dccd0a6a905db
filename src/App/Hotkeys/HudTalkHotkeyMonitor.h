#pragma once

#include "App/Hotkeys/TalkHotkeyMonitor.h"

/// Watches the hotkey that talks to the HUD. It answers a little sooner, and not while another modifier is down.
class HudTalkHotkeyMonitor : public TalkHotkeyMonitor
{
public:
    HudTalkHotkeyMonitor(Keys &keys, Clock &clock);

    /// The stored binding. The default chord means the left Control key only, also after it was recorded anew.
    static HotkeyBinding loadBinding();
};
