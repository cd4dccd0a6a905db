/*
 * Loads the stored voice and display settings into properties for the views. The constructor reads
 * them all once, and `readSettings()` can be called again to pick up later writes. The theme saves
 * itself whenever its property reports a change, while the toggle for spoken replies writes
 * property and setting one after the other.
 */
#include "App/PresentationState.h"

#include "App/AppState.h"
#include "App/Settings/IslandSettings.h"
#include "App/Settings/ToolSettings.h"
#include "App/Settings/VoiceSettings.h"
#include "App/TalkState.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

PresentationState::PresentationState(AppState &app) : m_app(app)
{
    readSettings();
    PreferenceStore &standard = Platform::current().preferences->standard();
    // Comes before the connection, or loading the theme would write it straight back to the store.
    setIslandTheme(IslandThemes::saved(standard));
    connect(this, &PresentationState::islandThemeChanged, this,
            [this, &standard] { IslandThemes::save(islandTheme(), standard); });
}

void PresentationState::readSettings()
{
    setSleepPhrasesRaw(BrillhavenSettings::sleepPhrasesRaw());
    setVoiceBackend(BrillhavenSettings::voiceBackend());
    setOpenTTSProfile(BrillhavenSettings::openTTSProfile());
    setSilentWorkMode(BrillhavenSettings::silentWorkMode());
    setSpokenRepliesEnabled(BrillhavenSettings::spokenRepliesEnabled());
    setSpeechVerbosity(BrillhavenSettings::speechVerbosity());
    setUiTextScale(BrillhavenSettings::uiTextScale());
    setResourceMonitorStyle(BrillhavenSettings::resourceMonitorStyle());
    setVoiceMeterStyle(BrillhavenSettings::voiceMeterStyle());
}

void PresentationState::toggleSpokenReplies()
{
    // Goes by the shown value, not the stored one, so a click always reverses what the user sees.
    const bool speaks = !spokenRepliesEnabled();
    setSpokenRepliesEnabled(speaks);
    BrillhavenSettings::spokenRepliesEnabled.set(speaks);
    m_app.talk()->flashStatus(u"Spoken replies"_s, speaks ? u" on"_s : u" off"_s, 2s);
}

#include "moc_PresentationState.cpp"
