#pragma once

#include "Island/IslandTheme.h"
#include "Platform/Published.h"
#include "Settings/SettingsChoices.h"

class AppState;

/// The settings of voice and display, as the views show them.
class PresentationState : public QObject
{
    Q_OBJECT
    PUBLISHED(BrillhavenSettings::VoiceBackend, voiceBackend, setVoiceBackend)
    PUBLISHED(BrillhavenSettings::OpenTTSProfile, openTTSProfile, setOpenTTSProfile)
    PUBLISHED(bool, spokenRepliesEnabled, setSpokenRepliesEnabled)
    PUBLISHED(BrillhavenSettings::SpeechVerbosity, speechVerbosity, setSpeechVerbosity)
    PUBLISHED(bool, silentWorkMode, setSilentWorkMode)
    PUBLISHED(QString, sleepPhrasesRaw, setSleepPhrasesRaw)

    PUBLISHED(QString, talkKey, setTalkKey) ///< the hotkeys' names, such as "Right Super"
    PUBLISHED(QString, typeKey, setTypeKey)
    PUBLISHED(QString, hudTalkKey, setHudTalkKey)

    PUBLISHED(IslandThemes::IslandTheme, islandTheme, setIslandTheme) ///< stored when it is set
    PUBLISHED(double, uiTextScale, setUiTextScale)
    PUBLISHED(BrillhavenSettings::ResourceMonitorStyle, resourceMonitorStyle, setResourceMonitorStyle)
    PUBLISHED(BrillhavenSettings::VoiceMeterStyle, voiceMeterStyle, setVoiceMeterStyle)

public:
    explicit PresentationState(AppState &app);

    /// Shows what the settings hold.
    void readSettings();

    Q_INVOKABLE void toggleSpokenReplies();
    /// Also switches the spoken alerts of the session watches off, which stay off afterwards.
    Q_INVOKABLE void applySilentWorkMode(bool on);
    void applyUiTextScale(double scale);
    void applyResourceMonitorStyle(BrillhavenSettings::ResourceMonitorStyle style);
    void applyVoiceMeterStyle(BrillhavenSettings::VoiceMeterStyle style);

private:
    void readHotkeys();

    AppState &m_app;
};
