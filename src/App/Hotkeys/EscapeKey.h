#pragma once

#include "Platform/Facilities/Clock.h"

#include <QObject>

#include <optional>

class AppState;
class Keys;
struct KeyEvent;

/// Escape cancels a dictation and silences an answer, also while another program is in front. That one gets the key only
/// when there is nothing to cancel. `TalkHotkeyMonitor` cancels a spoken question with it, and the chat's views a typed one.
class EscapeKey : public QObject
{
public:
    EscapeKey(AppState &app, Keys &keys);

    /// True during an open conversation while another program is in front: it may last for hours, and the user may work in
    /// an editor that needs Escape.
    bool belongsToProgram() const;

private:
    void handle(KeyEvent &event);
    void keepWhileOfUse();
    bool isConversationOpen() const;
    bool hasJustBeenSilenced() const;

    AppState &m_app;
    Keys &m_keys;
    bool m_isKept = false;
    bool m_isSpeaking = false;
    std::optional<Clock::Duration> m_silentSince;
};
