/*
 * Keeps the published values for voice and display in step with the stored settings.
 * `readSettings()` copies from the store to the properties, and the toggle and the `apply` methods
 * write both and then report through the activity state. The theme works the other way round:
 * setting its property is enough, as a connection made in the constructor saves it. Turning speech
 * off, by either switch, also ends what is being said.
 */
#include "App/Presentation/PresentationState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Talk/TalkState.h"
#include "Island/IslandTextSizeStep.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Settings/IslandSettings.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Speaking/SpeculativeTTS.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

PresentationState::PresentationState(AppState &app) : m_app(app)
{
    readSettings();
    // Only the hotkey names follow a notification. Other settings that are written elsewhere show
    // here after the next `readSettings()`.
    connect(&HotkeyNotifications::shared(), &HotkeyNotifications::brillhavenHotkeysDidChange, this,
            &PresentationState::readHotkeys);
    PreferenceStore &standard = Platform::current().preferences->standard();
    // Set before the connection below is made, so that loading the theme does not save it again at
    // once. The lambda keeps a reference to the store, which must therefore outlive this object.
    setIslandTheme(IslandThemes::saved(standard));
    connect(this, &PresentationState::islandThemeChanged, this,
            [this, &standard] { IslandThemes::save(islandTheme(), standard); });
}

void PresentationState::readHotkeys()
{
    setTalkKey(BrillhavenSettings::hotkeyLabel(Hotkey::Talk));
    setTypeKey(BrillhavenSettings::hotkeyLabel(Hotkey::Type));
    setHudTalkKey(BrillhavenSettings::hotkeyLabel(Hotkey::HudTalk));
}

void PresentationState::readSettings()
{
    readHotkeys();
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
    // Flips the value that is shown, then writes the result to both places, so the two agree
    // afterwards even if they differed before.
    const bool speaks = !spokenRepliesEnabled();
    setSpokenRepliesEnabled(speaks);
    BrillhavenSettings::spokenRepliesEnabled.set(speaks);
    if (!speaks) {
        SpeculativeTTS::abandon(); // else a reply on its way would still be sent to the speech service
        m_app.talk()->silence();
    }
    m_app.activity()->flashStatus(speaks ? u"Spoken replies on"_s : u"Spoken replies off"_s, 2s);
}

void PresentationState::applySilentWorkMode(bool on)
{
    BrillhavenSettings::silentWorkMode.set(on);
    setSilentWorkMode(on);
    // Only switching on has these further effects. Switching off leaves `sessionWatchVoice` as it
    // is and does not bring back its earlier value.
    if (on) {
        BrillhavenSettings::sessionWatchVoice.set(false);
        m_app.talk()->silence();
    }
    m_app.activity()->setStatusMessage(on ? u"Silent work mode on — chat only"_s : u"Silent work mode off"_s);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Silent work"_s, on ? u"on"_s : u"off"_s);
}

void PresentationState::applyUiTextScale(double scale)
{
    BrillhavenSettings::uiTextScale.set(scale);
    // Read back from the setting instead of taken from `scale`, so the views and the message below
    // go by what the setting returns after the write.
    setUiTextScale(BrillhavenSettings::uiTextScale());
    m_app.activity()->setStatusMessage(u"Text size → "_s + IslandTextSizeStep::nearest(uiTextScale()).title.toString());
}

void PresentationState::applyResourceMonitorStyle(BrillhavenSettings::ResourceMonitorStyle style)
{
    BrillhavenSettings::resourceMonitorStyle.set(style);
    setResourceMonitorStyle(style);
    const bool isHidden = style == BrillhavenSettings::ResourceMonitorStyle::Off;
    // `Off` gets a sentence of its own here, while the activity entry below uses the plain label
    // for every style.
    m_app.activity()->setStatusMessage(isHidden ? u"Resource monitor hidden"_s
                                                : u"Resource monitor → "_s + Cases::label(style));
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Resources → "_s + Cases::label(style));
}

void PresentationState::applyVoiceMeterStyle(BrillhavenSettings::VoiceMeterStyle style)
{
    BrillhavenSettings::voiceMeterStyle.set(style);
    setVoiceMeterStyle(style);
    const QString news = u"Voice meter → "_s + Cases::label(style);
    m_app.activity()->setStatusMessage(news);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, news);
}

#include "moc_PresentationState.cpp"
