#pragma once

#include "Platform/Facilities/Clock.h"

#include <QObject>

#include <optional>

class AppState;
class Keys;
struct KeyEvent;

/// Escape, in whatever program, cancels a dictation and cuts off what is being said. The talk key's monitor cancels a
/// spoken question with it, and our windows a typed one. The program in front gets it only when there is nothing of that.
class EscapeKey : public QObject
{
public:
    EscapeKey(AppState &app, Keys &keys);

    /// An open conversation goes on for hours, also while he writes in an editor that needs the key.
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
