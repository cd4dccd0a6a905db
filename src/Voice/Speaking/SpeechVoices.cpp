/*
 * Decides the order in which voices are tried and remembers which services failed lately.
 * inOrder() builds the list, noteFailure() makes a service rest for a minute, and noteSpeaking()
 * ends that rest once the service has delivered a whole new clip. They share one Outages object,
 * so a failure in one reply affects the order for the next.
 */
#include "Voice/Speaking/SpeechVoices.h"

#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Speaking/Services/EdgeTTSVoiceCatalog.h"
#include "Voice/Speaking/SpeechClip.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace BrillhavenSettings;

namespace {

struct Outages
{
    // Readings of the platform's clock, not times of day.
    QMap<SpeechVoice::Engine, Clock::Duration> restsUntil;
    std::optional<QString> openAIKey;
    std::optional<SpeechVoice::Engine> announced;
};

Outages &outages()
{
    return Platform::current().shared<Outages>();
}

SpeechVoice systemVoiceLike(const SpeechVoice &voice)
{
    const auto listed = EdgeTTSVoiceCatalog::option(voice.name);
    // A name that is neither in the Edge catalogue nor in this list gets the female voice.
    const bool isMale = listed ? listed->gender == EdgeTTSVoiceGender::Male
                               : Text::isAmong(voice.name, {u"cedar", u"ash", u"ballad", u"echo", u"verse", u"onyx"});
    return {SpeechVoice::System, (isMale ? SpeechVoice::male : SpeechVoice::female).toString()};
}

QList<SpeechVoice> services(const std::optional<QString> &openAIVoice)
{
    QList<SpeechVoice> voices{{SpeechVoice::Edge, edgeTTSVoice()}};
    if (APIKeyStore::openAIAPIKey()) {
        // The profile alone decides who is first: a requested OpenAI voice still comes second
        // under the Edge profile.
        voices.insert(openTTSProfile() == OpenTTSProfile::Edge ? 1 : 0,
                      {SpeechVoice::OpenAI, openAIVoice.value_or(animeOpenAIVoice())});
    }
    return voices;
}

} // namespace

SpeechVoice SpeechVoices::chosen()
{
    return services({}).constFirst();
}

QList<SpeechVoice> SpeechVoices::inOrder(const std::optional<QString> &openAIVoice)
{
    QList<SpeechVoice> voices = services(openAIVoice);
    voices << systemVoiceLike(voices.constFirst());
    if (const auto key = APIKeyStore::openAIAPIKey(); std::exchange(outages().openAIKey, key) != key)
        outages().restsUntil.remove(SpeechVoice::OpenAI); // perhaps only the former key was refused
    // A service that rests is still asked, behind the system's voice, which can't say everything.
    stableSort(voices, [now = Platform::current().clock->elapsed()](const SpeechVoice &voice) {
        // An engine without an entry gets `now` and so counts as available. If Edge is refused at
        // 10 s, it rests until 70 s, and at 30 s the order is OpenAI, system, Edge.
        return now < outages().restsUntil.value(voice.engine, now);
    });
    return voices;
}

void SpeechVoices::noteFailure(const SpeechClip &clip)
{
    // Other errors leave the order as it is.
    if (clip.error() == SynthesisError::Stalled || clip.error() == SynthesisError::Refused)
        outages().restsUntil[clip.voice.engine] = Platform::current().clock->elapsed() + 1min;
}

std::optional<QString> SpeechVoices::noteSpeaking(const SpeechClip &clip)
{
    const SpeechVoice::Engine engine = clip.voice.engine, wanted = chosen().engine;
    // A clip from memory doesn't show that the service works now, and an unfinished one may still
    // fail.
    const bool hasAnswered = clip.isComplete() && !clip.isFromMemory();
    if (hasAnswered)
        outages().restsUntil.remove(engine);
    if (engine == wanted) {
        if (hasAnswered)
            outages().announced.reset();
        return std::nullopt;
    }
    if (std::exchange(outages().announced, engine) == engine)
        return std::nullopt;
    return u"%1 isn't answering — speaking with %2"_s.arg(Cases::label(wanted), Cases::label(engine));
}
