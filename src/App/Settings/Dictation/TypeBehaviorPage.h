/*
 * Lets a view read three switches as properties and change them through invokable setters; the
 * values themselves live in the dictation settings, not in the page.
 */
#pragma once

#include "App/Settings/SettingsPage.h"

/// The card "Behavior" of press-to-type.
class TypeBehaviorPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(bool, showLiveOverlay)
    SHOWN(bool, playSounds)
    SHOWN(bool, voiceIsolation)

public:
    explicit TypeBehaviorPage(AppState &app);

    Q_INVOKABLE void setShowLiveOverlay(bool isOn);
    Q_INVOKABLE void setPlaySounds(bool isOn);
    Q_INVOKABLE void setVoiceIsolation(bool isOn);
    Q_INVOKABLE void showMicrophoneModes();
};
