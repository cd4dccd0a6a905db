/*
 * Plays one voice sample at a time through a SpeechQueue of a single clause. play() and playEdge()
 * first go through togglesOff(), which ends the current sample, and then start playSample() unless
 * that same voice was playing. m_playing names the current voice, and the stop token tells a
 * finished sample from one that was cut off.
 */
#include "Voice/Speaking/VoicePreviewPlayer.h"

#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Speaking/Services/EdgeTTSVoiceCatalog.h"
#include "Voice/Speaking/SpeechQueue.h"

using namespace Qt::StringLiterals;

VoicePreviewPlayer &VoicePreviewPlayer::shared()
{
    return Platform::current().shared<VoicePreviewPlayer>();
}

QString VoicePreviewPlayer::phrase(const QString &voice)
{
    static constexpr std::pair<QStringView, QStringView> phrases[] = {
        {u"marin", u"Hi, I'm Marin. Hold the key and tell me what you need."},
        {u"cedar", u"Hello, I'm Cedar. Your build has finished, and all tests pass."},
        {u"alloy", u"Hi, I'm Alloy. Two of your agents are waiting for you."},
        {u"ash", u"Hey, I'm Ash. Shall we pick up where you left off?"},
        {u"ballad", u"Hello, I'm Ballad. Here is what happened while you were away."},
        {u"coral", u"Hi, I'm Coral. Your timer is set for ten minutes."},
        {u"echo", u"Hello, I'm Echo. The review is ready when you are."},
        {u"sage", u"Hi, I'm Sage. Let's take this one step at a time."},
        {u"shimmer", u"Hi, I'm Shimmer. Good news: the branch is merged."},
        {u"verse", u"Hey, I'm Verse. What are we building today?"},
        {u"fable", u"Hello, I'm Fable. Let me tell you about your day."},
        {u"onyx", u"Hello, I'm Onyx. Everything is running smoothly."},
        {u"nova", u"Hi, I'm Nova. I'm ready whenever you are."},
    };
    for (const auto &[name, sentence] : phrases) {
        // Any capitalization matches, while a voice that isn't listed gets the general sentence
        // below.
        if (name == voice.toLower())
            return sentence.toString();
    }
    return u"Hello, this is the %1 voice in Brillhaven."_s.arg(Text::capitalized(voice));
}

void VoicePreviewPlayer::play(const QString &voice)
{
    // Even when another voice is asked for, the old sample has been stopped by now, so it is
    // silent too if the key turns out to be missing.
    if (togglesOff(voice))
        return;
    if (APIKeyStore::openAIAPIKey())
        playSample({SpeechVoice::OpenAI, voice}, phrase(voice));
    else if (onFailure)
        onFailure(u"No sample of %1: OpenAI's voices need a Platform key"_s.arg(Text::capitalized(voice)));
}

void VoicePreviewPlayer::playEdge(const QString &voiceId)
{
    if (!togglesOff(voiceId)) {
        playSample({SpeechVoice::Edge, voiceId},
                   u"Hi, I'm %1. This is Edge TTS in Brillhaven."_s.arg(EdgeTTSVoiceCatalog::displayName(voiceId)));
    }
}

bool VoicePreviewPlayer::togglesOff(const QString &voice)
{
    // Read before stop(), which clears m_playing.
    const bool wasPlaying = m_playing == voice;
    stop();
    return wasPlaying;
}

void VoicePreviewPlayer::stop()
{
    m_sample.stop();
    // A stop while nothing plays reports no change.
    if (std::exchange(m_playing, std::nullopt) && onStateChange)
        onStateChange(std::nullopt);
}

// Takes its arguments by value, since the coroutine outlives the call and a reference to the
// caller's text could dangle.
QCoro::Task<> VoicePreviewPlayer::playSample(SpeechVoice voice, QString text)
{
    const std::stop_token sample = m_sample.renew();
    // Keeps the caller's spelling, before the name is lowered for OpenAI: "Marin" is requested as
    // "marin", yet a second click on "Marin" still matches and stops it.
    m_playing = voice.name;
    if (onStateChange)
        onStateChange(m_playing);
    if (voice.engine == SpeechVoice::OpenAI)
        voice.name = voice.name.toLower();
    // Only this voice: the user would take another one for it.
    SpeechQueue::Script script{.clauses = {text}, .voices = {voice}};
    const auto failure = co_await SpeechQueue::play(std::move(script), sample);
    // Whoever stopped this sample has already updated the state, and m_playing may belong to a
    // newer one, which stop() would silence.
    if (sample.stop_requested())
        co_return;
    // Comes before onFailure, so that the handler finds the player idle and may start another
    // sample.
    stop();
    if (failure && onFailure)
        onFailure(*failure);
}
