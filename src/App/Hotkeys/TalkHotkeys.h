#pragma once

#include "App/Hotkeys/EscapeKey.h"
#include "App/Hotkeys/HudTalkHotkeyMonitor.h"

class AppState;

/// What the two talk hotkeys do, and how they follow the settings.
class TalkHotkeys : public QObject
{
public:
    explicit TalkHotkeys(AppState &app);

    void wireTalkHotkeys();
    void wireHudTalkHotkeys();
    void observeHotkeySettings();
    void stop();

private:
    void wireAndStart(TalkHotkeyMonitor &monitor);
    void followVoiceBackend();
    void rebind();

    AppState &m_app;
    EscapeKey m_escape;
    TalkHotkeyMonitor m_talkHotkey;
    HudTalkHotkeyMonitor m_hudTalkHotkey;
};
