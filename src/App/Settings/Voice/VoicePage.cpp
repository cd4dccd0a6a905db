#include "App/Settings/Voice/VoicePage.h"

#include "App/AppState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/VoiceChoices.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Speaking/Services/OpenAITTSClient.h"
#include "Voice/Speaking/VoicePreviewPlayer.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::OpenTTSProfile;
using BrillhavenSettings::SpeechVerbosity;

VoicePage::VoicePage(AppState &app) : SettingsPage(app)
{
    follow(app.presentation(), &PresentationState::voiceBackendChanged, &PresentationState::openTTSProfileChanged,
           &PresentationState::speechVerbosityChanged);
    follow(app.talk(), &TalkState::voicePreviewPlayingChanged);
}

QString VoicePage::readiness() const
{
    return OpenAITTSClient::readinessDetail();
}

QList<SettingsChoice> VoicePage::engines() const
{
    const auto choice = [](OpenTTSProfile profile, const QString &detail) {
        return SettingsChoice{Cases::rawValue(profile), VoiceChoices::title(profile), detail};
    };
    return {choice(OpenTTSProfile::Edge, u"Microsoft Edge online voices — no key."_s),
            choice(OpenTTSProfile::OpenAI, u"api.openai.com/v1/audio/speech — Platform API key required."_s)};
}

QString VoicePage::engine() const
{
    return Cases::rawValue(m_app.presentation()->openTTSProfile());
}

void VoicePage::chooseEngine(const QString &id)
{
    if (const auto profile = Cases::fromRawValue<OpenTTSProfile>(id))
        m_app.talk()->voice().applyOpenTTSProfile(*profile);
}

QList<SettingsChoice> VoicePage::verbosities() const
{
    QList<SettingsChoice> choices;
    for (const SpeechVerbosity level : Cases::all<SpeechVerbosity>())
        choices << SettingsChoice{Cases::rawValue(level), VoiceChoices::title(level), VoiceChoices::detail(level)};
    return choices;
}

QString VoicePage::verbosity() const
{
    return Cases::rawValue(m_app.presentation()->speechVerbosity());
}

void VoicePage::chooseVerbosity(const QString &id)
{
    if (const auto level = Cases::fromRawValue<SpeechVerbosity>(id))
        m_app.talk()->voice().applySpeechVerbosity(*level);
}

bool VoicePage::isRivudero() const
{
    return m_app.presentation()->voiceBackend() == BrillhavenSettings::VoiceBackend::Rivudero;
}

QString VoicePage::sampleCaption() const
{
    return isRivudero() ? u"OpenAI TTS sample for Rivudero (needs Platform key)."_s
                        : u"GPT Realtime speaking voice — tap ▶ to sample (needs Platform key)."_s;
}

QStringList VoicePage::voices() const
{
    return BrillhavenSettings::realtimeVoices();
}

QString VoicePage::selectedVoice() const
{
    return isRivudero() ? BrillhavenSettings::animeOpenAIVoice() : BrillhavenSettings::realtimeVoice();
}

QString VoicePage::playingVoice() const
{
    return m_app.talk()->voicePreviewPlaying().value_or(QString());
}

QString VoicePage::samplePhrase() const
{
    return VoicePreviewPlayer::phrase(selectedVoice());
}

void VoicePage::chooseVoice(const QString &voice)
{
    VoiceChoices &choices = m_app.talk()->voice();
    isRivudero() ? choices.applyAnimeCloudVoice(voice) : choices.applyRealtimeVoice(voice);
    Q_EMIT changed();
}

void VoicePage::previewVoice(const QString &voice)
{
    VoiceChoices &choices = m_app.talk()->voice();
    isRivudero() ? choices.previewAnimeCloudVoice(voice) : choices.previewRealtimeVoice(voice);
    Q_EMIT changed();
}

#include "moc_VoicePage.cpp"
