/*
 * Switches the avatar's style and reports it to the user. The new style is stored and set in the
 * state before the views reload, and a status message specific to the style follows. For video
 * loops that message waits for a check of the clips, while the activity entry and the HUD's
 * refresh do not.
 */
#include "App/Companion/CompanionState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Companion/CompanionViews.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "Companion/Avatars/VideoAvatarCatalog.h"
#include "Platform/Background.h"
#include "Platform/Text.h"
#include "Settings/AvatarSettings.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::AvatarStyle;

QString CompanionState::avatarStyleTitle(AvatarStyle style)
{
    switch (style) {
    case AvatarStyle::Vrm: return u"3D anime assistant (Diduri / Rud) ★"_s;
    case AvatarStyle::Video: return u"Video loops (standby / thinking / speaking)"_s;
    // Leaves the switch for the title at the end, which also serves a value outside the enum.
    case AvatarStyle::Mascot: break;
    }
    return u"Native mascot (make it yours)"_s;
}

void CompanionState::applyAvatarStyle(AvatarStyle style)
{
    BrillhavenSettings::avatarStyle.set(style);
    setAvatarStyle(style);
    views().reloadForCurrentStyle();

    ActivityState *activity = m_app.activity();
    switch (style) {
    case AvatarStyle::Mascot: activity->setStatusMessage(u"Avatar → native mascot"_s); break;
    case AvatarStyle::Vrm:
        views().prewarmAvatars();
        activity->setStatusMessage(u"Avatar → 3D "_s + Text::capitalized(avatarModel()));
        break;
    case AvatarStyle::Video:
        Background::run(
            this, [] { return VideoAvatarCatalog::isAvailable(); },
            [this, activity](bool hasClips) {
                // The user may have chosen another style before the answer came; its status
                // message must not be overwritten.
                if (avatarStyle() == AvatarStyle::Video)
                    activity->setStatusMessage(hasClips ? u"Avatar → video loops (smooth)"_s
                                                        : u"Video avatar: missing standby/thinking/speaking.mp4"_s);
            });
        break;
    }
    activity->pushActivity(ActivityKind::Lifecycle, u"Avatar style → "_s + avatarStyleTitle(style));
    hud()->refreshVisibility();
}
