/*
 * Offers the choice of speech engine and verbosity shared by the pages that derive from this one.
 * Current values are read from the presentation state, and choices go the other way through the
 * talk state's voice choices. The raw enum value serves as id in both directions, so an id that
 * matches no case is ignored.
 */
#include "App/Settings/Voice/SpokenReplyPage.h"

#include "App/AppState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/VoiceChoices.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::OpenTTSProfile;
using BrillhavenSettings::SpeechVerbosity;

SpokenReplyPage::SpokenReplyPage(AppState &app) : SettingsPage(app)
{
    // Derived pages get these subscriptions through this constructor and add their own.
    follow(app.presentation(), &PresentationState::openTTSProfileChanged, &PresentationState::speechVerbosityChanged);
}

QList<SettingsChoice> SpokenReplyPage::engines() const
{
    const auto choice = [](OpenTTSProfile profile, const QString &detail) {
        return SettingsChoice{Cases::rawValue(profile), VoiceChoices::title(profile), detail};
    };
    // Listed by hand, so a further profile appears here only once it is given a row and a detail
    // text.
    return {choice(OpenTTSProfile::Edge, u"Microsoft Edge online voices — no key."_s),
            choice(OpenTTSProfile::OpenAI, u"api.openai.com/v1/audio/speech — Platform API key required."_s)};
}

QString SpokenReplyPage::engine() const
{
    return Cases::rawValue(m_app.presentation()->openTTSProfile());
}

void SpokenReplyPage::chooseEngine(const QString &id)
{
    if (const auto profile = Cases::fromRawValue<OpenTTSProfile>(id))
        m_app.talk()->voice().applyOpenTTSProfile(*profile);
}

QList<SettingsChoice> SpokenReplyPage::verbosities() const
{
    QList<SettingsChoice> choices;
    // Goes through all cases, so a new level shows up by itself and needs a title and a detail in
    // VoiceChoices.
    for (const SpeechVerbosity level : Cases::all<SpeechVerbosity>())
        choices << SettingsChoice{Cases::rawValue(level), VoiceChoices::title(level), VoiceChoices::detail(level)};
    return choices;
}

QString SpokenReplyPage::verbosity() const
{
    return Cases::rawValue(m_app.presentation()->speechVerbosity());
}

void SpokenReplyPage::chooseVerbosity(const QString &id)
{
    if (const auto level = Cases::fromRawValue<SpeechVerbosity>(id))
        m_app.talk()->voice().applySpeechVerbosity(*level);
}

#include "moc_SpokenReplyPage.cpp"
