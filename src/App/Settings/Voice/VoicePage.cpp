/*
 * Picks and samples the voice that speaks replies, for whichever voice backend is active. Two
 * voices are stored, one per branch of isRivudero, and that check decides which is shown, changed
 * or previewed. The list of voices is the same for both. Switching the backend therefore changes
 * the selection without touching either stored voice.
 */
#include "App/Settings/Voice/VoicePage.h"

#include "App/AppState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/VoiceChoices.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Speaking/Services/OpenAITTSClient.h"
#include "Voice/Speaking/VoicePreviewPlayer.h"

using namespace Qt::StringLiterals;

VoicePage::VoicePage(AppState &app) : SpokenReplyPage(app)
{
    follow(app.presentation(), &PresentationState::voiceBackendChanged);
    follow(app.talk(), &TalkState::voicePreviewPlayingChanged);
}

QString VoicePage::readiness() const
{
    return OpenAITTSClient::readinessDetail();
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
    // Empty while no preview is playing.
    return m_app.talk()->voicePreviewPlaying().value_or(QString());
}

QString VoicePage::samplePhrase() const
{
    return VoicePreviewPlayer::phrase(selectedVoice());
}

void VoicePage::chooseVoice(const QString &voice)
{
    VoiceChoices &choices = m_app.talk()->voice();
    // Both branches take a name from voices; the voice stored for the other backend keeps its
    // value.
    isRivudero() ? choices.applyAnimeCloudVoice(voice) : choices.applyRealtimeVoice(voice);
    // The constructor follows no signal for the stored voices, so the new selection has to be
    // announced here.
    Q_EMIT changed();
}

void VoicePage::previewVoice(const QString &voice)
{
    VoiceChoices &choices = m_app.talk()->voice();
    isRivudero() ? choices.previewAnimeCloudVoice(voice) : choices.previewRealtimeVoice(voice);
    Q_EMIT changed();
}

#include "moc_VoicePage.cpp"
