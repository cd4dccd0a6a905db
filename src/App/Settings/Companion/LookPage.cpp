/*
 * Offers the island's theme, the avatar style and the glow, and tells whether clips for the video
 * avatar were found. Choices travel as raw string ids, and an id that fits no choice changes
 * nothing. Selections go to PresentationState or CompanionState, whose signals the page follows.
 * The search for clips runs in the background and is started again when the avatar style or the
 * folder changes.
 */
#include "App/Settings/Companion/LookPage.h"

#include "App/AppState.h"
#include "App/Companion/CompanionState.h"
#include "App/Presentation/PresentationState.h"
#include "Companion/Avatars/VideoAvatarCatalog.h"
#include "Platform/Background.h"
#include "Settings/AvatarSettings.h"
#include "Settings/CompanionSettings.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::AvatarStyle;
using BrillhavenSettings::VoiceMeterStyle;

LookPage::LookPage(AppState &app) : SettingsPage(app)
{
    follow(app.presentation(), &PresentationState::islandThemeChanged, &PresentationState::voiceMeterStyleChanged);
    follow(app.companion(), &CompanionState::avatarStyleChanged);
    connect(app.companion(), &CompanionState::avatarStyleChanged, this, &LookPage::lookForClips);
    lookForClips();
}

QList<SettingsChoice> LookPage::themes() const
{
    return {{IslandThemes::rawValue(IslandTheme::Charcoal), u"Charcoal"_s},
            {IslandThemes::rawValue(IslandTheme::MacGlass), u"Glass"_s}};
}

QString LookPage::theme() const
{
    return IslandThemes::rawValue(m_app.presentation()->islandTheme());
}

void LookPage::selectTheme(const QString &id)
{
    // Tries just the two themes that themes() offers, so a new theme has to be added in both
    // places.
    for (const IslandTheme theme : {IslandTheme::Charcoal, IslandTheme::MacGlass}) {
        if (IslandThemes::rawValue(theme) == id)
            m_app.presentation()->setIslandTheme(theme);
    }
}

QList<SettingsChoice> LookPage::styles() const
{
    QList<SettingsChoice> choices;
    for (const AvatarStyle style : Cases::all<AvatarStyle>())
        choices << SettingsChoice{Cases::rawValue(style), CompanionState::avatarStyleTitle(style)};
    return choices;
}

QString LookPage::style() const
{
    return Cases::rawValue(m_app.companion()->avatarStyle());
}

void LookPage::selectStyle(const QString &id)
{
    if (const auto style = Cases::fromRawValue<AvatarStyle>(id))
        m_app.companion()->applyAvatarStyle(*style);
}

QList<SettingsChoice> LookPage::glows() const
{
    const auto choice = [](VoiceMeterStyle style, const QString &detail) {
        return SettingsChoice{Cases::rawValue(style), Cases::label(style), detail};
    };
    // Listed by hand, unlike styles(), which walks all cases: a new meter style stays out of the
    // page until it gets a line here.
    return {choice(VoiceMeterStyle::Waves, u"Soft glow border — follows mic / the agent's voice"_s),
            choice(VoiceMeterStyle::Bars, u"Same border, tighter pulse on peaks"_s),
            choice(VoiceMeterStyle::Rings, u"Wider halo, slower pulse"_s),
            choice(VoiceMeterStyle::Orb, u"Gentlest continuous glow"_s)};
}

QString LookPage::glow() const
{
    return Cases::rawValue(m_app.presentation()->voiceMeterStyle());
}

void LookPage::selectGlow(const QString &id)
{
    if (const auto style = Cases::fromRawValue<VoiceMeterStyle>(id))
        m_app.presentation()->applyVoiceMeterStyle(*style);
}

QString LookPage::videoFolder() const
{
    return BrillhavenSettings::videoAvatarDirectory();
}

void LookPage::setVideoFolder(const QString &typed)
{
    // Stored before lookForClips is called, so that the search begins with the new folder in
    // place.
    BrillhavenSettings::videoAvatarDirectory.set(typed);
    report(u"Video avatar folder updated"_s);
    announceChange();
    lookForClips();
}

QString LookPage::videoNote() const
{
    return m_videoNote;
}

void LookPage::lookForClips()
{
    // Other styles need no clips. Leaving here keeps the note of an earlier search as it was.
    if (m_app.companion()->avatarStyle() != AvatarStyle::Video)
        return;
    // Looking through files can take a while, so it is kept off the page's thread. The lambda
    // captures nothing and thus shares no state with the page.
    const auto search = [] { return VideoAvatarCatalog::isAvailable(); };
    // Renewing outdates the search before this one. If folder A answers only after folder B was
    // set, A's result is dropped and the note speaks of B.
    Background::run(this, search, [this, stop = m_search.renew()](bool hasClips) {
        if (stop.stop_requested())
            return;
        m_videoNote = hasClips ? u"Video loops ready (standby / thinking / speaking)."_s
                               : u"Drop standby.mp4, thinking.mp4, speaking.mp4 into AvatarVideo or set a folder."_s;
        Q_EMIT changed();
    });
}

void LookPage::setShowsFace(bool isOn)
{
    m_app.companion()->applyShowCompanionPortrait(isOn);
}

#include "moc_LookPage.cpp"
