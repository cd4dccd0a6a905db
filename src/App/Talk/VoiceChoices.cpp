/*
 * Applies the user's voice choices: backend, TTS profile, spoken detail and voice. Each apply
 * method stores the choice in the settings, passes it to the state objects that show or use it,
 * and reports it as status or activity. Voice names go through `listedVoice` first, and both voice
 * methods meet in `adoptRealtimeVoice`. A change of backend stops a live session, while a new
 * realtime voice stops it and starts it again through `m_restart`. `configureZuveZurez` turns free
 * text from a tool into the same calls.
 */
#include "App/Talk/VoiceChoices.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Companion/CompanionState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/HotkeySettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Realtime/GPTRealtimeSession.h"
#include "Voice/Speaking/Services/OpenAITTSClient.h"
#include "Voice/Speaking/VoicePreviewPlayer.h"

#include <QPointer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace BrillhavenSettings;

constexpr auto restartDelay = 400ms;

// Case doesn't matter: a listed name comes back in lower case. An unknown one becomes the
// setting's default, so the callers don't store a name that isn't listed.
static QString listedVoice(const QString &voice, const VoiceSetting &setting)
{
    return realtimeVoices().contains(voice.toLower()) ? voice.toLower() : setting.byDefault.toString();
}

QString VoiceChoices::title(VoiceBackend backend)
{
    return backend == VoiceBackend::Rivudero ? u"Rivudero (included)"_s : u"GPT Realtime"_s;
}

QString VoiceChoices::title(OpenTTSProfile profile)
{
    return profile == OpenTTSProfile::OpenAI ? u"OpenAI TTS (Platform)"_s : u"Edge TTS (free ★)"_s;
}

QString VoiceChoices::title(SpeechVerbosity verbosity)
{
    return Text::capitalized(Cases::rawValue(verbosity));
}

QString VoiceChoices::detail(SpeechVerbosity verbosity)
{
    switch (verbosity) {
    case SpeechVerbosity::Brief: return u"One short sentence — takeaway only (~≤18 words)"_s;
    case SpeechVerbosity::Balanced: return u"1–2 short sentences — never a section walkthrough"_s;
    // Leaves the switch for the return below, which gives the function a value on every path;
    // without a `default`, compilers can warn of a new enumerator.
    case SpeechVerbosity::Detailed: break;
    }
    return u"A few spoken sentences of substance — never reads Chat bullets"_s;
}

void VoiceChoices::applyVoiceBackend(VoiceBackend backend)
{
    // A restart still waiting from a voice change would start Talk under the new backend.
    m_restart.cancel();
    voiceBackend.set(backend);
    m_app.presentation()->setVoiceBackend(backend);
    // The live session runs on the former choice, so it is ended, even if the same backend is
    // picked again. Nothing here starts another.
    if (m_app.talk()->isVoiceSessionLive())
        m_app.talk()->stopListening(TalkState::Minimize::No);

    ActivityState &activity = *m_app.activity();
    // GPT Realtime is stored even if there is no API key; only the message differs.
    if (backend == VoiceBackend::Rivudero)
        activity.setStatusMessage(BrillhavenSettings::withHotkeys(u"Rivudero — hold {talk} · ")
                                  + OpenAITTSClient::readinessDetail());
    else if (APIKeyStore::openAIAPIKey())
        activity.setStatusMessage(BrillhavenSettings::withHotkeys(u"GPT Realtime — Talk / hold {talk}"));
    else
        activity.setStatusMessage(
            u"Add an OpenAI Platform API key for GPT Realtime — the ChatGPT sign-in alone is not enough"_s);
    activity.pushActivity(ActivityKind::Lifecycle, u"Voice backend → "_s + title(backend));
}

void VoiceChoices::applyOpenTTSProfile(OpenTTSProfile profile)
{
    openTTSProfile.set(profile);
    m_app.presentation()->setOpenTTSProfile(profile);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"TTS profile → "_s + title(profile));
    m_app.activity()->setStatusMessage(OpenAITTSClient::readinessDetail());
}

void VoiceChoices::applySpeechVerbosity(SpeechVerbosity verbosity)
{
    speechVerbosity.set(verbosity);
    m_app.presentation()->setSpeechVerbosity(verbosity);
    m_app.activity()->setStatusMessage(u"Spoken detail → "_s + title(verbosity));
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Speech verbosity"_s, detail(verbosity));
}

void VoiceChoices::adoptRealtimeVoice(const QString &name)
{
    realtimeVoice.set(name);
    m_app.companion()->setRealtimeVoice(name);
    m_app.talk()->realtime().setVoice(name);
}

void VoiceChoices::applyRealtimeVoice(const QString &voice)
{
    const QString name = listedVoice(voice, realtimeVoice);
    // Compared before `adoptRealtimeVoice` overwrites the companion's voice; afterwards no name
    // would be new.
    const bool isNew = name != m_app.companion()->realtimeVoice();
    adoptRealtimeVoice(name);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Voice → "_s + name);

    TalkState &talk = *m_app.talk();
    if (!talk.isListening())
        return;
    // A restart is of use if the voice differs and the realtime backend is chosen; otherwise the
    // running Talk goes on undisturbed.
    if (!isNew || voiceBackend() != VoiceBackend::OpenaiRealtime)
        return m_app.activity()->setStatusMessage("Voice "_L1 + name);
    talk.stopListening(TalkState::Minimize::No);
    m_app.activity()->setStatusMessage(u"Restarting Talk with voice %1…"_s.arg(name));
    m_restart.start(*Platform::current().clock, restartDelay, [&talk] { talk.startListening(); });
}

// Shares the list of realtime voices but has a default of its own, which then becomes the realtime
// voice as well. Unlike `applyRealtimeVoice`, it doesn't restart a running Talk.
void VoiceChoices::applyAnimeCloudVoice(const QString &voice)
{
    const QString name = listedVoice(voice, animeOpenAIVoice);
    animeOpenAIVoice.set(name);
    m_app.companion()->setAnimeOpenAIVoice(name);
    adoptRealtimeVoice(name);
    m_app.activity()->setStatusMessage(VessaPersonality::currentName() + u" voice → "_s + name);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Rivudero voice → "_s + name);
}

void VoiceChoices::previewRealtimeVoice(const QString &voice)
{
    applyRealtimeVoice(voice);
    playPreview(voice);
}

void VoiceChoices::previewAnimeCloudVoice(const QString &voice)
{
    applyAnimeCloudVoice(voice);
    playPreview(voice);
}

// Sets the callbacks anew at each call, replacing those set before. The player is shared and may
// outlive the states, so they are held by `QPointer`, which turns null when its object is
// destroyed.
VoicePreviewPlayer &VoiceChoices::previews()
{
    VoicePreviewPlayer &player = VoicePreviewPlayer::shared();
    player.onStateChange = [talk = QPointer(m_app.talk())](const OptionalText &playing) {
        if (talk)
            talk->setVoicePreviewPlaying(playing);
    };
    player.onFailure = [activity = QPointer(m_app.activity())](const QString &reason) {
        if (activity)
            activity->setStatusMessage(reason);
    };
    return player;
}

void VoiceChoices::playPreview(const QString &voice)
{
    previews().play(voice);
    m_app.activity()->pushActivity(ActivityKind::Voice, "Preview "_L1 + voice, VoicePreviewPlayer::phrase(voice));
}

// Works through profile, endpoint, backend and voice reference in that order. An absent or blank
// profile or backend changes nothing, and an unknown one returns a failure at once: what came
// before it stays applied, what comes after it isn't reached.
MacActionResult VoiceChoices::configureZuveZurez(const OptionalText &ttsProfile, const OptionalText &ttsEndpoint,
                                                 const OptionalText &voiceBackend, const OptionalText &animeVoiceRef)
{
    const QString action = u"configure_open_voice"_s;
    const QString profile = ttsProfile.value_or(QString()).toLower();
    // The first match wins, so "openai edge" chooses OpenAI.
    if (Text::containsAny(profile, {u"openai", u"platform"}))
        applyOpenTTSProfile(OpenTTSProfile::OpenAI);
    else if (profile.contains("edge"_L1))
        applyOpenTTSProfile(OpenTTSProfile::Edge);
    else if (!profile.trimmed().isEmpty())
        return MacActionResult::failed(action, u"There is no such TTS profile. Use edge or openai."_s);
    if (ttsEndpoint)
        openTTSEndpoint.set(*ttsEndpoint);

    const QString backend = voiceBackend.value_or(QString()).toLower();
    if (backend.contains("realtime"_L1))
        applyVoiceBackend(VoiceBackend::OpenaiRealtime);
    else if (Text::containsAny(backend, {u"rivudero", u"meadow", u"local pt", u"local_pt"}))
        applyVoiceBackend(VoiceBackend::Rivudero);
    else if (!backend.trimmed().isEmpty())
        return MacActionResult::failed(action, u"Moshi / Qwen open-voice was removed. Use Rivudero or GPT Realtime."_s);

    // The parameter hides the setting of the same name, hence the qualified name.
    if (animeVoiceRef)
        BrillhavenSettings::animeVoiceRef.set(*animeVoiceRef);
    return {.action = action, .detail = u"TTS/profile updated. (Local Moshi/Open Voice stack removed.)"_s};
}
