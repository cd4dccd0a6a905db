/*
 * Opens the connection, sends to the server and decides when the microphone's sound may go up. A
 * start waits for the microphone's permission, then wires capture, player and socket together; the
 * session becomes ready only when the server has confirmed its configuration. From then on a turn
 * goes from a spoken or recorded question through submitAudio() in push-to-talk, while in full
 * duplex the server finds the turns. The gate of the uplink is set and not worked out on demand,
 * so a change to the mode, the key, the state or the playback needs refreshMicGate() afterwards. A
 * connection ends through resetSession(), which puts the shared fields back for the next start.
 */
#include "Voice/Realtime/GPTRealtimeSession.h"

#include "Platform/Facilities/Permissions.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Settings/PersonaSettings.h"
#include "Settings/ProviderAddresses.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Brains/BrainMessage.h"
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
// The time between pings. With no reply at all, pings go out at 0, 5 and 10 s, the warning comes
// at 5 s and the end at 15 s.
constexpr auto pulse = 5s;

QString GPTRealtimeSession::missingKeyLine()
{
    // A token from a ChatGPT login is not used as a key here, so its owner is told why the login
    // is not enough.
    return APIKeyStore::oauthAccessToken()
        ? u"ChatGPT login ≠ Platform Realtime. Paste a sk-… API key (platform.openai.com) — Plus alone won't work"_s
        : u"OpenAI Platform key required — Settings → paste sk-… from platform.openai.com"_s;
}

GPTRealtimeSession::GPTRealtimeSession() : m_audioPlayer(std::make_unique<RealtimeAudioPlayer>()) {}

GPTRealtimeSession::~GPTRealtimeSession() = default;

void GPTRealtimeSession::start(Mode mode)
{
    if (isLive()) {
        // The server has to learn of a new mode, because the mode decides who finds the end of a
        // turn. If no configuration has gone out yet, none is sent here: the first one reads the
        // mode when it is sent.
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
    // This only queues connect(), so "Connecting" is announced before it runs. A direct call that
    // failed would have its "Error" overwritten by the next line.
    connectOncePermitted();
    setState(State::Connecting);
    report(u"Connecting GPT Realtime %1 (Platform key)…"_s.arg(mode == Mode::PushToTalk ? "PTT"_L1 : "duplex"_L1));
}

void GPTRealtimeSession::connectOncePermitted()
{
    // The token belongs to this attempt. If the session is stopped while the permission is still
    // being asked for, the late reply finds the token stopped and opens nothing.
    const auto goOn = [this, stop = m_connection.renew()] {
        // Queued on the application object, so connect() runs on the main thread whichever thread
        // the reply comes on, and after start() has returned.
        QMetaObject::invokeMethod(
            QCoreApplication::instance(),
            [this, stop] {
                if (!stop.stop_requested())
                    connect();
            },
            Qt::QueuedConnection);
    };
    Permissions &permissions = *Platform::current().permissions;
    // A permission that was refused earlier also goes on: connect() tests it and ends with a
    // status line.
    if (permissions.isUndecided(Permission::Microphone))
        permissions.request(Permission::Microphone, goOn);
    else
        goOn();
}

void GPTRealtimeSession::connect()
{
    Platform &platform = Platform::current();
    const auto fail = [this](const QString &line) { loseConnection(line); };
    if (!platform.permissions->isGranted(Permission::Microphone))
        return fail(u"No microphone found"_s);

    m_uplink = std::make_unique<RealtimeUplink>(*platform.clock,
                                                RealtimeUplink::Listener{
                                                    .onLevel = [this](float level) { tell(onMicLevel, level); },
                                                    .onWarning = [this](const QString &line) { report(line); },
                                                    .onLost = fail,
                                                });
    const auto rate = m_uplink->installCapture(*platform.microphone);
    if (!rate)
        return fail(rate.error());
    const QString armed = u"Mic armed %1Hz ch1 → 24k AGC=on AEC=off"_s.arg(int(*rate));
    log(u"[Realtime] "_s + armed);
    report(armed);
    if (const auto failure = m_audioPlayer->start())
        return fail(failure->sentence);
    // A failure of the player does not end the connection. The flag keeps finishTurn() and
    // rearmMic() from covering this line with the ready line.
    m_audioPlayer->onFailure = [this](const QString &sentence) {
        m_hasFailed = true;
        report(sentence);
    };
    m_audioPlayer->onAudioLevel = [this](float level) { tell(onAudioLevel, level); };

    const QUrl address = RealtimeConfiguration::address(ProviderAddresses::current().openAI);
    // QUrl accepts an address without a host as valid, so the host is tested by itself.
    if (!address.isValid() || address.host().isEmpty())
        return fail(u"Bad Realtime URL"_s);
    QNetworkRequest request(address);
    request.setRawHeader("Authorization", "Bearer " + m_apiKey.toUtf8());
    // A close that follows an error is reported with the error's text. It is handed on as a copy,
    // since resetSession() clears m_lastError before it uses the message it was given by
    // reference.
    m_socket = std::make_unique<RealtimeSocket>(
        request,
        RealtimeSocket::Listener{
            .onMessage = [this](const QByteArray &text) { handleIncoming(text); },
            .onPong = [this] { notePulse(); },
            .onClosed = [this, fail](const QString &why) { fail(m_lastError.isEmpty() ? why : QString(m_lastError)); },
        });
    // This covers more than the opening of the socket: it runs until the first "session.updated"
    // cancels it, so a server that accepts the connection but never confirms the configuration
    // also ends here.
    m_handshakeTimer.start(*platform.clock, 15s, [fail] {
        fail(u"GPT Realtime handshake timed out — check network / OpenAI in Settings"_s);
    });
}

void GPTRealtimeSession::loseConnection(const QString &why)
{
    // The service ends each within the hour. While the key is up that is no failure: the next press opens another.
    const bool isUnused = m_conversationMode == Mode::PushToTalk && m_state == State::Listening && !m_pttHolding;
    // readyLine() depends on the mode, and it is worked out before the call, while the mode is
    // still push-to-talk; resetSession() sets it back to full duplex.
    resetSession(isUnused ? State::Idle : State::Error, isUnused ? readyLine() : why);
}

void GPTRealtimeSession::stop()
{
    // Both events must go out before the reset, which destroys the socket. Without a connection
    // they are dropped in sendJSON().
    sendEvent("response.cancel"_L1);
    sendEvent("input_audio_buffer.clear"_L1);
    resetSession(State::Idle, u"Realtime idle"_s);
}

void GPTRealtimeSession::resetSession(State state, const QString &message)
{
    // Comes first, so that the part of an answer received so far is handed over before the rest is
    // torn down.
    breakOffAnswer();
    m_handshakeTimer.cancel();
    m_silenceTimer.cancel();
    m_pulse.cancel();
    m_safetyCheck.cancel();
    m_rearm.cancel();
    m_conversationMode = Mode::FullDuplex;
    m_pttHolding = m_isUserSpeaking = m_isConfigurationSent = m_sessionReady = false;
    m_unansweredPings = 0;
    m_wasInCall = true;
    m_micResumeGraceUntil.reset();
    m_response = Response::None;
    m_nextRequest.reset();
    m_hasFailed = false;
    m_lastError.clear();
    m_handledToolCallIDs.clear();
    m_pendingToolCalls.clear();

    // The uplink sends on the socket, so it has to go before the socket does.
    m_uplink.reset();
    // Taken away before the player stops, so that the stop can't pass for the end of a reply and
    // start finishReply() on a closed session. The level callback goes too, so that no late level
    // follows the zero sent below.
    m_audioPlayer->onPlaybackIdle = nullptr;
    m_audioPlayer->onAudioLevel = nullptr;
    tell(onAudioLevel, 0.f);
    tell(onMicLevel, 0.f);
    m_audioPlayer->stop();
    m_socket.reset();
    m_connection.stop();

    // Stored before the state changes, so that a listener to onStateChange can already read
    // reasonOfEnd().
    m_reasonOfEnd = message;
    setState(state);
    report(message);
}

void GPTRealtimeSession::beginPushToTalk()
{
    start(Mode::PushToTalk);
    // Without a key, start() ends in "Error", and the press must not be noted as a hold.
    if (!isLive())
        return;
    if (isAnswering())
        interrupt();
    // Set after start(), which clears it. A press during the connecting is kept this way: once the
    // session is ready, handleSessionUpdated() refreshes the gate and the held key lets the sound
    // through.
    m_pttHolding = true;
    m_micResumeGraceUntil.reset(); // a user who answers at once would lose words, and there is hardly an echo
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
    // The gate closes before the commit, so that no later sound slips into the buffer behind it.
    // If the session is not ready, the gate was never open for this press, and there is nothing to
    // commit.
    refreshMicGate();
    if (!m_sessionReady)
        return report(u"Still connecting — try again in a moment"_s);
    submitAudio();
}

bool GPTRealtimeSession::takesRecording() const
{
    return m_sessionReady && m_conversationMode == Mode::PushToTalk && !m_pttHolding;
}

void GPTRealtimeSession::ask(const std::vector<float> &samples, double sampleRate)
{
    if (!takesRecording())
        return report(u"Still connecting — try again in a moment"_s);
    m_userText.clear();
    sendEvent("input_audio_buffer.clear"_L1);
    const QByteArray sound = DictationPCMWav::pcm16(DictationPCMWav::downsample(samples, sampleRate, 24'000));
    // At 24,000 samples of two bytes, a second takes 48,000 bytes. Five seconds are 240,000 bytes
    // and go as 96,000, 96,000 and 48,000. The size is even, so no sample is split between two
    // pieces.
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
    // Parked and not sent outright, because the server makes one response at a time. After an
    // interrupted answer the request waits for that answer's "response.done", whose handler calls
    // sendDueResponseRequest() again.
    m_nextRequest = QJsonObject{{"response"_L1, QJsonObject{{"output_modalities"_L1, QJsonArray{"audio"_L1}}}}};
    sendDueResponseRequest();
    // The server confirms a request at once. After a sleep or in another network, only its silence tells that the
    // connection is dead.
    m_silenceTimer.start(*Platform::current().clock, 30s, [this] { resetSession(State::Error, noAnswer.toString()); });
    tell(onUserTurnEnded);
    setState(State::Thinking);
    report(u"Thinking…"_s);
}

void GPTRealtimeSession::discardPushToTalk()
{
    m_pttHolding = false;
    // The gate closes before the buffer is cleared, or sound sent in between would stay in it and
    // begin the next question. In full duplex the buffer is left alone, as the server looks for
    // turns in it.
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
    // A second call does nothing, since interrupt() has already left "Speaking"; the turn is thus
    // not finished twice.
    if (m_state != State::Speaking)
        return;
    interrupt();
    if (m_pendingToolCalls.isEmpty())
        tell(onTurnFinished); // the rest of the answer is dropped, so nothing else would end this turn
}

void GPTRealtimeSession::interrupt()
{
    // The server is told here; dropAnswer() alone is for the case where it has cancelled the
    // answer by itself.
    sendEvent("response.cancel"_L1);
    dropAnswer();
}

void GPTRealtimeSession::dropAnswer()
{
    // The response is marked and not forgotten, as the server still closes it. A request cancelled
    // at once goes from Requested to RequestCancelled, to Cancelled at "response.created" and to
    // None at "response.done". Until then its output is dropped.
    if (m_response == Response::Requested)
        m_response = Response::RequestCancelled;
    else if (m_response == Response::Active)
        m_response = Response::Cancelled;
    m_nextRequest.reset();
    breakOffAnswer();
    m_safetyCheck.cancel();
    // Removed before the flush, so that the emptied player does not report the end of a reply
    // through finishReply().
    m_audioPlayer->onPlaybackIdle = nullptr;
    m_audioPlayer->flush();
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
    // Callers rely on this: beginPushToTalk() clears the buffer even while the socket does not
    // exist yet.
    if (!m_socket)
        return;
    const QByteArray text = Json::text(event);
    // Logs the type and the size only, so that neither speech nor the persona's text gets into the
    // log.
    log(u"[Realtime] → %1 (%2b)"_s.arg(event["type"_L1].toString()).arg(text.size()));
    m_socket->send(QString::fromUtf8(text));
}

void GPTRealtimeSession::sendEvent(QLatin1StringView type)
{
    sendJSON({{"type"_L1, type}});
}

QCoro::Task<> GPTRealtimeSession::sendSessionUpdate()
{
    // Taken before the wait. Meanwhile this connection may end and another begin, and only the old
    // token tells the two apart.
    const std::stop_token stop = m_connection.token();
    const QString liveState = onNotchContext ? co_await onNotchContext() : QString();
    if (stop.stop_requested())
        co_return;
    // Once the model has spoken, an update with another voice is refused whole.
    const bool isFirst = !std::exchange(m_isConfigurationSent, true);
    // The mode and the voice are read after the wait, so a change made during it is already in
    // this update.
    sendJSON(RealtimeConfiguration::sessionUpdate({
        .persona = Ste100WritingPolicy::personaWithSte(VessaPersonality::systemPersonaBase(),
                                                       BrillhavenSettings::soulSte100Enabled()),
        .liveState = liveState,
        .serverFindsTurns = m_conversationMode == Mode::FullDuplex,
        .voice = isFirst ? std::optional(m_voice) : std::nullopt,
    }));
    // A later update must not start a second round of pings. A switch from push-to-talk to full
    // duplex does start them here, because feelPulse() lets them lapse in push-to-talk.
    if (!m_pulse.isWaiting())
        feelPulse();
}

/// Tells the model of a new connection what was said before.
void GPTRealtimeSession::tellConversation()
{
    if (!onConversation)
        return;
    for (const BrainMessage &message : onConversation()) {
        const bool isUser = message.role == BrainMessage::Role::User;
        const QJsonObject content{{"type"_L1, isUser ? "input_text"_L1 : "output_text"_L1}, {"text"_L1, message.text}};
        const QJsonObject item{{"type"_L1, "message"_L1},
                               {"role"_L1, isUser ? "user"_L1 : "assistant"_L1},
                               {"content"_L1, QJsonArray{content}}};
        sendJSON({{"type"_L1, "conversation.item.create"_L1}, {"item"_L1, item}});
    }
}

/// Pings the server in full duplex: after a sleep or in another network, the conversation would otherwise wait for
/// ever.
void GPTRealtimeSession::feelPulse()
{
    if (m_conversationMode != Mode::FullDuplex)
        return;
    if (m_unansweredPings == 3)
        return resetSession(State::Error, noAnswer.toString());
    if (m_unansweredPings == 1)
        report(noAnswer.toString());
    ++m_unansweredPings;
    m_socket->ping();
    m_pulse.start(*Platform::current().clock, pulse, [this] { feelPulse(); });
    if (m_sessionReady)
        endIfCallBegins();
}

void GPTRealtimeSession::notePulse()
{
    // An ordinary pong finds one open ping and says nothing. Two or more mean that feelPulse() has
    // shown its warning, which is now replaced; outside "Listening" the line belongs to another
    // state and stays.
    if (std::exchange(m_unansweredPings, 0) > 1 && m_state == State::Listening)
        report(m_isUserSpeaking ? u"Hearing you…"_s : readyLine());
}

/// Ends the conversation when another program begins to record, as in a call: the model might answer into it. The user
/// can start it anew.
QCoro::Task<> GPTRealtimeSession::endIfCallBegins()
{
    const std::stop_token stop = m_connection.token();
    const auto isInCall = co_await Platform::current().microphone->isHeardElsewhere(stop);
    // Only a change from no call to a call ends the conversation. The flag starts as true, so the
    // readings true, true, false, true end it at the fourth. A reading without a value returns
    // before the exchange and leaves the flag as it was.
    if (stop.stop_requested() || !isInCall || std::exchange(m_wasInCall, *isInCall) || !*isInCall)
        co_return;
    const QString line = u"Another program records now, as in a call — the conversation has ended"_s;
    resetSession(State::Idle, line);
    tell(onAnswerFailed, line);
}

bool GPTRealtimeSession::blocksMicUplink() const
{
    // In push-to-talk the released key closes the gate. The other reasons hold in both modes, and
    // pending playback counts by itself because sound can outlast the "Speaking" state.
    const bool isKeyUp = m_conversationMode == Mode::PushToTalk && !m_pttHolding;
    const bool mayEcho = m_isDeaf || m_state == State::Speaking || m_audioPlayer->hasPendingPlayback()
        || (m_micResumeGraceUntil && Platform::current().clock->elapsed() < *m_micResumeGraceUntil);
    return isKeyUp || mayEcho;
}

void GPTRealtimeSession::refreshMicGate()
{
    // The grace ends by the clock alone, which calls nothing, so whoever sets it also starts a
    // timer that comes back to refresh the gate.
    if (m_uplink)
        m_uplink->setGate(m_sessionReady && !blocksMicUplink() ? m_socket.get() : nullptr);
}
