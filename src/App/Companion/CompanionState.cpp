/*
 * Carries out the user's choices about the portrait, the floating HUD and the avatar style. An
 * apply method stores the choice, publishes it, and then has the views or the HUD catch up.
 * `readSettings` goes the other way and fills the published values from the store. Calls to the
 * avatar's pages go through `views()`, which is looked up at the moment of each call, so a delayed
 * wake-up reaches views that were set in the meantime and does nothing if they are gone.
 */
#include "App/Companion/CompanionState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Brain/KeyField.h"
#include "App/Companion/CompanionViews.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "Companion/Avatars/VideoAvatarCatalog.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/AvatarSettings.h"
#include "Settings/BrainSettings.h"
#include "Settings/CompanionSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Brains/HudBrainPolicy.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using BrillhavenSettings::AvatarStyle;

constexpr auto switchNoticeTime = 1600ms;

CompanionState::CompanionState(AppState &app) : m_app(app), m_hud(new CompanionHudController(app, this))
{
    readSettings();
    connect(app.island(), &IslandState::settingsOpening, this, [this] {
        views().prewarmAvatars();
        // Their web views get a size only at some moment while the settings slide in.
        for (const auto delay : {50ms, 220ms, 500ms})
            wakeAvatarsAfter(delay);
    });
    connect(app.island(), &IslandState::settingsClosed, this, [this] { wakeAvatarsAfter(80ms); });
}

void CompanionState::readSettings()
{
    setRealtimeVoice(BrillhavenSettings::realtimeVoice());
    setAnimeOpenAIVoice(BrillhavenSettings::animeOpenAIVoice());
    setAvatarModel(BrillhavenSettings::avatarModel());
    setCompanionName(VessaPersonality::currentName());

    readFraming(FramingSurface::Island);
    readFraming(FramingSurface::Hud);
    setHudHeadDiameter(BrillhavenSettings::hudHeadDiameter());

    setAvatarStyle(BrillhavenSettings::avatarStyle());
    setMascotAppearance(BrillhavenSettings::mascotAppearance());
    setShowCompanionPortrait(BrillhavenSettings::showCompanionPortrait());
    setShowFloatingVessa(BrillhavenSettings::showFloatingVessa());
}

QString CompanionState::hudBrainStatusLabel() const
{
    return HudBrainPolicy::statusLabel(OrchestratorBrainScope::Snapshot::forHud(),
                                       BrillhavenSettings::hudUsesSharedBrain(), m_app.brain()->openAIKey()->label());
}

CompanionViews &CompanionState::views() const
{
    static CompanionViews none;
    return m_views ? *m_views : none;
}

void CompanionState::setViews(CompanionViews *views)
{
    m_views = views;
    Q_EMIT viewsChanged();
}

void CompanionState::pinAndWakePortrait()
{
    views().pinAndWakePortrait();
    // Its web view gets a size only at some moment while the island opens.
    for (const auto delay : {160ms, 450ms})
        Platform::current().clock->after(delay, this, [this] { views().pinAndWakePortrait(); });
}

void CompanionState::wakeAvatarsAfter(std::chrono::milliseconds delay)
{
    Platform::current().clock->after(delay, this, [this] { views().wakeVisibleSlots(); });
}

void CompanionState::toggleCompanionPortrait()
{
    applyShowCompanionPortrait(!showCompanionPortrait());
    // Read again after the change, so the words name the new state: a face that was shown is now
    // reported as hidden.
    m_app.activity()->flashStatus(showCompanionPortrait() ? u"Face shown"_s : u"Face hidden"_s,
                                  switchNoticeTime);
}

void CompanionState::applyShowCompanionPortrait(bool show)
{
    BrillhavenSettings::showCompanionPortrait.set(show); // first, as the settings show what is stored
    setShowCompanionPortrait(show);
    if (show) {
        views().prewarmAvatars();
        wakeAvatarsAfter(0ms);
    }
    // Needed for hiding as well as for showing, whereas the pages are woken only when there is a
    // face to show.
    m_hud->refreshVisibility();
}

void CompanionState::applyShowFloatingVessa(bool show)
{
    BrillhavenSettings::showFloatingVessa.set(show);
    setShowFloatingVessa(show);
    m_hud->refreshVisibility();
    // With the island closed, switching on just refreshes the HUD's visibility; the flight to the
    // notch is asked for only while the island is open.
    if (show && m_app.island()->isExpanded())
        m_hud->flyToNotchIfNeeded();
    m_app.activity()->flashStatus(show ? u"HUD on"_s : u"HUD off"_s, switchNoticeTime);
}

QString CompanionState::avatarStyleTitle(AvatarStyle style)
{
    switch (style) {
    case AvatarStyle::Vrm: return u"3D anime assistant (Diduri / Rud) ★"_s;
    case AvatarStyle::Video: return u"Video loops (standby / thinking / speaking)"_s;
    // Leaves the switch for the shared return below, which also gives a value outside the enum a
    // title. Without a default case the compiler can warn when a new style has no title yet.
    case AvatarStyle::Mascot: break;
    }
    return u"Native mascot (make it yours)"_s;
}

void CompanionState::applyAvatarStyle(AvatarStyle style)
{
    BrillhavenSettings::avatarStyle.set(style);
    setAvatarStyle(style);
    // Comes after both the setting and the published value have changed, so that whichever of them
    // is read during the reload gives the new style.
    views().reloadForCurrentStyle();

    ActivityState *activity = m_app.activity();
    switch (style) {
    case AvatarStyle::Mascot: activity->setStatusMessage(u"Avatar → native mascot"_s); break;
    case AvatarStyle::Vrm:
        views().prewarmAvatars();
        activity->setStatusMessage(u"Avatar → 3D "_s + Text::capitalized(avatarModel()));
        break;
    case AvatarStyle::Video:
        // Looking for the clips is left to the background, so the status for this style comes
        // later than the activity line below, which doesn't wait for it.
        Background::run(
            this, [] { return VideoAvatarCatalog::isAvailable(); },
            [this, activity](bool hasClips) {
                // The user may have moved on during the check. If he chose video and then the
                // mascot, the late result must not replace the mascot's message.
                if (avatarStyle() == AvatarStyle::Video)
                    activity->setStatusMessage(hasClips ? u"Avatar → video loops (smooth)"_s
                                                        : u"Video avatar: missing standby/thinking/speaking.mp4"_s);
            });
        break;
    }
    activity->pushActivity(ActivityKind::Lifecycle, u"Avatar style → "_s + avatarStyleTitle(style));
    hud()->refreshVisibility();
}

#include "moc_CompanionState.cpp"
