#include "Voice/Realtime/GPTRealtimeSession.h"

#include "Platform/Facilities/Permissions.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Settings/PersonaSettings.h"
#include "Settings/ProviderAddresses.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Hearing/DictationPCMWav.h"
#include "Voice/Persona/Ste100WritingPolicy.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Realtime/RealtimeConfiguration.h"
#include "Voice/Realtime/RealtimeSocket.h"
#include "Voice/Realtime/RealtimeUplink.h"
#include "Voice/Speaking/RealtimeAudioPlayer.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Mode = GPTRealtimeSession::ConversationMode;

constexpr QStringView noAnswer = u"OpenAI doesn't answer — check the network";
constexpr auto pulse = 5s;

QString GPTRealtimeSession::missingKeyLine()
{
    return APIKeyStore::oauthAccessToken()
        ? u"ChatGPT login ≠ Platform Realtime. Paste a sk-… API key (platform.openai.com) — Plus alone won't work"_s
        : u"OpenAI Platform key required — Settings → paste sk-… from platform.openai.com"_s;
}

GPTRealtimeSession::GPTRealtimeSession() : m_audioPlayer(std::make_unique<RealtimeAudioPlayer>()) {}

GPTRealtimeSession::~GPTRealtimeSession() = default;

void GPTRealtimeSession::start(Mode mode)
{
    if (isLive()) {
        if (std::exchange(m_conversationMode, mode) == mode)
            return;
        m_pttHolding = m_isUserSpeaking = false;
        if (m_isConfigurationSent)
            sendSessionUpdate();
        return refreshMicGate();
    }
    m_apiKey = APIKeyStore::openAIAPIKey().value_or(QString());
    if (m_apiKey.isEmpty()) {
        setState(State::Error);
        return report(missingKeyLine());
    }
    m_voice = BrillhavenSettings::realtimeVoice();
    m_conversationMode = mode;
    m_pttHolding = false;
    connectOncePermitted();
    setState(State::Connecting);
    report(u"Connecting GPT Realtime %1 (Platform key)…"_s.arg(mode == Mode::PushToTalk ? "PTT"_L1 : "duplex"_L1));
}

void GPTRealtimeSession::connectOncePermitted()
{
    const auto goOn = [this, stop = m_connection.renew()] {
        QMetaObject::invokeMethod(
            QCoreApplication::instance(),
            [this, stop] {
                if (!stop.stop_requested())
                    connect();
            },
            Qt::QueuedConnection);
    };
    Permissions &permissions = *Platform::current().permissions;
    if (permissions.isUndecided(Permission::Microphone))
        permissions.request(Permission::Microphone, goOn);
    else
        goOn();
}

void GPTRealtimeSession::connect()
{
    Platform &platform = Platform::current();
    const auto fail = [this](const QString &line) { resetSession(State::Error, line); };
    if (!platform.permissions->isGranted(Permission::Microphone))
        return fail(u"No microphone found"_s);

    m_uplink = std::make_unique<RealtimeUplink>(*platform.clock,
                                                RealtimeUplink::Listener{
                                                    .onLevel = [this](float level) { tell(onMicLevel, level); },
                                                    .onWarning = [this](const QString &line) { report(line); },
                                                    .onLost = [this](const QString &why) { loseMicrophone(why); },
                                                });
    if (const auto failure = openMicrophone())
        return fail(*failure);
    if (const auto failure = m_audioPlayer->start())
        return fail(failure->sentence);
    m_audioPlayer->onFailure = [this](const QString &sentence) {
        m_response.hasFailed = true;
        report(sentence);
    };
    m_audioPlayer->onAudioLevel = [this](float level) { tell(onAudioLevel, level); };

    const QUrl address = RealtimeConfiguration::address(ProviderAddresses::current().openAI);
    if (!address.isValid() || address.host().isEmpty())
        return fail(u"Bad Realtime URL"_s);
    m_socket = openSocket();
    m_handshakeTimer.start(*platform.clock, 15s, [fail] {
        fail(u"GPT Realtime handshake timed out — check network / OpenAI in Settings"_s);
    });
}

std::optional<QString> GPTRealtimeSession::openMicrophone()
{
    Platform &platform = Platform::current();
    const auto rate = m_uplink->installCapture(*platform.microphone);
    if (!rate)
        return rate.error();
    m_microphoneSince = platform.clock->elapsed();
    const QString armed = u"Mic armed %1Hz ch1 → 24k AGC=on AEC=off"_s.arg(int(*rate));
    log(u"[Realtime] "_s + armed);
    report(armed);
    return {};
}

/// Whoever takes off a headset goes on with the next microphone, which the desktop needs a moment to choose.
void GPTRealtimeSession::loseMicrophone(const QString &why)
{
    Clock &clock = *Platform::current().clock;
    const bool isBroken = clock.elapsed() - m_microphoneSince < 5s;
    if (isBroken || !m_sessionReady || m_conversationMode != Mode::FullDuplex)
        return resetSession(State::Error, why);
    report(why);
    m_newMicrophone.start(clock, 1s, [this, why] {
        if (openMicrophone()) {
            const bool isAnswerComing = m_state == State::Thinking || m_state == State::Speaking;
            return isAnswerComing ? loseMicrophone(why) : resetSession(State::Error, why);
        }
        refreshMicGate();
        if (m_state == State::Listening)
            report(readyLine());
    });
}

void GPTRealtimeSession::stop()
{
    sendEvent("response.cancel"_L1);
    sendEvent("input_audio_buffer.clear"_L1);
    resetSession(State::Idle, u"Realtime idle"_s);
}

void GPTRealtimeSession::resetSession(State state, const QString &message)
{
    // Else the server has heard all, and found only the room's noise.
    const bool isHalfHeard = m_isUserSpeaking || m_unansweredPings > 0;
    const bool mayLoseWords = state == State::Error && m_conversationMode == Mode::FullDuplex && isHalfHeard;
    const QByteArray lostWords = mayLoseWords ? m_uplink->unconfirmedSpeech() : QByteArray();
    breakOffAnswer();
    m_handshakeTimer.cancel();
    m_silenceTimer.cancel();
    m_pulse.cancel();
    m_safetyCheck.cancel();
    m_rearm.cancel();
    m_renewal.cancel();
    m_newMicrophone.cancel();
    m_conversationMode = Mode::FullDuplex;
    m_pttHolding = m_isUserSpeaking = m_isConfigurationSent = m_sessionReady = false;
    m_responseInFlight = m_awaitingPlaybackIdle = false;
    m_unansweredPings = 0;
    m_wasInCall = true;
    m_micResumeGraceUntil.reset();
    m_response = {};
    m_lastError.clear();
    m_handledToolCallIDs.clear();
    m_pendingToolCalls.clear();

    m_uplink.reset();
    m_audioPlayer->onPlaybackIdle = nullptr;
    m_audioPlayer->onAudioLevel = nullptr;
    tell(onAudioLevel, 0.f);
    tell(onMicLevel, 0.f);
    m_audioPlayer->stop();
    m_socket.reset();
    m_nextSocket.reset();
    m_connection.stop();

    m_reasonOfEnd = message;
    setState(state);
    report(message);
    if (!lostWords.isEmpty())
        tell(onWordsLost, lostWords, message);
}

void GPTRealtimeSession::beginPushToTalk()
{
    start(Mode::PushToTalk);
    if (!isLive())
        return;
    if (isAnswering())
        interrupt();
    m_pttHolding = true;
    m_micResumeGraceUntil.reset(); // whoever answers at once has words to lose, and the room hardly an echo
    m_userText.clear();
    sendEvent("input_audio_buffer.clear"_L1);
    if (m_sessionReady)
        setState(State::Listening);
    report(m_sessionReady ? BrillhavenSettings::withHotkeys(u"Listening — release {talk} to send")
                          : u"Connecting… keep holding"_s);
    refreshMicGate();
}

void GPTRealtimeSession::endPushToTalk()
{
    // The release of a press that only cancelled must not ask for another answer.
    if (!std::exchange(m_pttHolding, false) || m_conversationMode != Mode::PushToTalk)
        return;
    refreshMicGate();
    if (!m_sessionReady)
        return report(u"Still connecting — try again in a moment"_s);
    submitAudio();
}

void GPTRealtimeSession::ask(const std::vector<float> &samples, double sampleRate)
{
    if (!m_sessionReady || m_conversationMode != Mode::PushToTalk || m_pttHolding)
        return report(u"Still connecting — try again in a moment"_s);
    m_userText.clear();
    sendEvent("input_audio_buffer.clear"_L1);
    const QByteArray sound = DictationPCMWav::pcm16(DictationPCMWav::downsample(samples, sampleRate, 24'000));
    constexpr qsizetype pieceSize = 96'000; // two seconds
    for (qsizetype sent = 0; sent < sound.size(); sent += pieceSize) {
        const QByteArray piece = sound.mid(sent, pieceSize).toBase64();
        sendJSON({{"type"_L1, "input_audio_buffer.append"_L1}, {"audio"_L1, QString::fromLatin1(piece)}});
    }
    submitAudio();
}

void GPTRealtimeSession::submitAudio()
{
    sendEvent("input_audio_buffer.commit"_L1);
    m_response.nextRequest =
        QJsonObject{{"response"_L1, QJsonObject{{"output_modalities"_L1, QJsonArray{"audio"_L1}}}}};
    sendDueResponseRequest();
    // It confirms that at once. After a sleep or in another network, only this tells that the connection is dead.
    m_silenceTimer.start(*Platform::current().clock, 30s, [this] { resetSession(State::Error, noAnswer.toString()); });
    tell(onUserTurnEnded);
    setState(State::Thinking);
    report(u"Thinking…"_s);
}

void GPTRealtimeSession::discardPushToTalk()
{
    m_pttHolding = false;
    refreshMicGate();
    if (m_conversationMode != Mode::PushToTalk)
        return;
    sendEvent("input_audio_buffer.clear"_L1);
    sendDueResponseRequest();
    if (m_sessionReady)
        report(readyLine());
}

void GPTRealtimeSession::cancelCurrentResponse()
{
    m_pendingToolCalls.clear();
    interrupt();
}

void GPTRealtimeSession::silence()
{
    if (m_state != State::Speaking)
        return;
    interrupt();
    if (m_pendingToolCalls.isEmpty())
        tell(onTurnFinished); // or the rest of the answer, which is dropped, would leave it open
}

void GPTRealtimeSession::interrupt()
{
    sendEvent("response.cancel"_L1);
    dropAnswer();
}

void GPTRealtimeSession::dropAnswer()
{
    m_response.isCancelled = true;
    m_response.nextRequest.reset();
    breakOffAnswer();
    m_audioPlayer->onPlaybackIdle = nullptr;
    m_audioPlayer->flush();
    m_responseInFlight = m_awaitingPlaybackIdle = false;
    if (m_state == State::Thinking || m_state == State::Speaking) {
        setState(State::Listening);
        report(u"Interrupted"_s);
    }
    refreshMicGate();
}

void GPTRealtimeSession::setVoice(const QString &name)
{
    BrillhavenSettings::realtimeVoice.set(name);
    m_voice = BrillhavenSettings::realtimeVoice();
    if (m_sessionReady)
        sendSessionUpdate();
}

void GPTRealtimeSession::setState(State state)
{
    m_state = state;
    tell(onStateChange, state);
}

void GPTRealtimeSession::report(const QString &line) const
{
    tell(onStatusMessage, line);
}

QString GPTRealtimeSession::readyLine() const
{
    return m_conversationMode == Mode::PushToTalk
        ? BrillhavenSettings::withHotkeys(u"Ready — hold {talk} to talk (Realtime S2S)")
        : u"GPT Realtime listening — speak anytime"_s;
}

void GPTRealtimeSession::sendJSON(const QJsonObject &event)
{
    if (!m_socket)
        return;
    const QByteArray text = Json::text(event);
    log(u"[Realtime] → %1 (%2b)"_s.arg(event["type"_L1].toString()).arg(text.size()));
    m_socket->send(QString::fromUtf8(text));
}

void GPTRealtimeSession::sendEvent(QLatin1StringView type)
{
    sendJSON({{"type"_L1, type}});
}

QCoro::Task<> GPTRealtimeSession::sendSessionUpdate()
{
    const std::stop_token stop = m_connection.token();
    const QString liveState = onNotchContext ? co_await onNotchContext() : QString();
    if (stop.stop_requested())
        co_return;
    m_nextSocket.reset(); // it knows the former mode and voice
    // Once the model has spoken, an update with another voice is refused whole.
    const bool isFirst = !std::exchange(m_isConfigurationSent, true);
    sendJSON(configuration(liveState, isFirst ? std::optional(m_voice) : std::nullopt));
    if (!m_pulse.isWaiting())
        feelPulse();
}

QJsonObject GPTRealtimeSession::configuration(const QString &liveState, const std::optional<QString> &voice) const
{
    return RealtimeConfiguration::sessionUpdate({
        .persona = Ste100WritingPolicy::personaWithSte(VessaPersonality::systemPersonaBase(),
                                                       BrillhavenSettings::soulSte100Enabled()),
        .liveState = liveState,
        .serverFindsTurns = m_conversationMode == Mode::FullDuplex,
        .voice = voice,
    });
}

/// After a sleep or in another network, an open conversation would else listen for ever.
void GPTRealtimeSession::feelPulse()
{
    if (m_conversationMode != Mode::FullDuplex)
        return;
    if (m_unansweredPings == 3)
        return resetSession(State::Error, noAnswer.toString());
    if (m_unansweredPings == 1)
        report(noAnswer.toString());
    else if (m_unansweredPings == 0 && !m_isUserSpeaking)
        m_uplink->confirm(pulse);
    ++m_unansweredPings;
    m_socket->ping();
    m_pulse.start(*Platform::current().clock, pulse, [this] { feelPulse(); });
    if (m_sessionReady)
        endIfCallBegins();
}

void GPTRealtimeSession::notePulse()
{
    if (std::exchange(m_unansweredPings, 0) > 1 && m_state == State::Listening)
        report(m_isUserSpeaking ? u"Hearing you…"_s : readyLine());
}

/// The model would hear a call, and might answer into it. Whoever wants that begins the conversation anew.
QCoro::Task<> GPTRealtimeSession::endIfCallBegins()
{
    const std::stop_token stop = m_connection.token();
    const auto isInCall = co_await Platform::current().microphone->isHeardElsewhere(stop);
    if (stop.stop_requested() || !isInCall || std::exchange(m_wasInCall, *isInCall) || !*isInCall)
        co_return;
    const QString line = u"Another program records now, as in a call — the conversation has ended"_s;
    resetSession(State::Idle, line);
    tell(onAnswerFailed, line);
}

bool GPTRealtimeSession::blocksMicUplink() const
{
    const bool isKeyUp = m_conversationMode == Mode::PushToTalk && !m_pttHolding;
    const bool mayEcho = m_isDeaf || m_state == State::Speaking || m_audioPlayer->hasPendingPlayback()
        || m_awaitingPlaybackIdle
        || (m_micResumeGraceUntil && Platform::current().clock->elapsed() < *m_micResumeGraceUntil);
    return isKeyUp || mayEcho;
}

void GPTRealtimeSession::refreshMicGate()
{
    if (m_uplink)
        m_uplink->setGate(m_sessionReady && !blocksMicUplink() ? m_socket.get() : nullptr);
}
