/*
 * Turns the server's messages into states, callbacks and sound. handleIncoming() sorts them by
 * type; a response runs from "response.created" through its deltas to "response.done". Its end is
 * not yet the end of the turn: finishAfterPlaybackDrains() waits for the player, finishReply()
 * keeps the microphone shut for the echo, and finishTurn() decides between going on and listening.
 * m_response tells whether what arrives is still wanted, and m_hasFailed keeps a failure's line on
 * display.
 */
#include "Voice/Realtime/GPTRealtimeSession.h"

#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/SecretText.h"
#include "Voice/Realtime/RealtimeUplink.h"
#include "Voice/Speaking/RealtimeAudioPlayer.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// How long the room's echo of a reply lasts.
constexpr auto grace = 850ms;

/// Without keys: the server quotes a key that it refuses.
static QString messageOf(const QJsonValue &error)
{
    // Falls back from the message to the code and then to a fixed text, so the line is not left
    // blank when the error is missing or has another shape.
    return SecretText::redacted(error["message"_L1].toString(error["code"_L1].toString(u"Realtime error"_s)));
}

void GPTRealtimeSession::handleIncoming(const QByteArray &text)
{
    const QJsonObject event = Json::parse(text).toObject();
    const QString type = event["type"_L1].toString();
    // Cleared before the message is sorted, so that an error explains only what follows it
    // directly, such as a close.
    m_lastError.clear();
    m_silenceTimer.cancel();
    notePulse(); // any message counts as a pong, which may be stuck behind a long answer
    if (type == "session.created"_L1) {
        log(u"[Realtime] session.created");
        report(u"GPT Realtime connected — configuring…"_s);
        sendSessionUpdate();
    } else if (type == "session.updated"_L1) {
        handleSessionUpdated();
    } else if (type == "input_audio_buffer.speech_started"_L1) {
        handleSpeechEdge(State::Listening);
    } else if (type == "input_audio_buffer.speech_stopped"_L1) {
        handleSpeechEdge(State::Thinking);
    } else if (type == "input_audio_buffer.committed"_L1) {
        tell(onUserWordsHeard, event["item_id"_L1].toString());
    } else if (type.startsWith("conversation.item.input_audio_transcription."_L1)) {
        // Takes what stands behind the third dot:
        // "conversation.item.input_audio_transcription.delta" gives "delta".
        handleUserTranscript(type.section(u'.', 3), event);
    } else if (type == "response.created"_L1) {
        handleResponseCreated();
    } else if (type == "response.function_call_arguments.done"_L1) {
        handleToolCall(event);
    } else if (type == "response.done"_L1) {
        handleResponseDone(event["response"_L1].toObject());
    } else if (type == "error"_L1) {
        handleError(event["error"_L1].toObject());
    } else if (m_response != Response::Cancelled) {
        // Without the test above, late deltas of a cancelled answer would set "Speaking" again and
        // be played.
        handleResponseOutput(type, event);
    }
}

void GPTRealtimeSession::handleSessionUpdated()
{
    // Later confirmations, as after a change of mode, stop here; otherwise the conversation would
    // be told to the model twice.
    if (std::exchange(m_sessionReady, true))
        return log(u"[Realtime] session.updated (mid-session)");
    m_handshakeTimer.cancel();
    // Sent before the gate opens, so that the earlier messages stand in front of the user's first
    // new words.
    tellConversation();
    setState(State::Listening);
    refreshMicGate();
    log(u"[Realtime] session.updated — mic uplink armed mode="_s + Cases::rawValue(m_conversationMode));
    report(readyLine());
}

void GPTRealtimeSession::handleSpeechEdge(State state)
{
    const bool hasStarted = state == State::Listening;
    // The flag is cleared before the gate is tested below. If a blocked end of speech left it set,
    // handleResponseCreated() would cancel the answers that follow.
    if (!hasStarted && std::exchange(m_isUserSpeaking, false)) {
        m_nextRequest.reset(); // in full duplex the server answers without a request, also to results of tools
        if (isResponseAwaited())
            // that response was cut off before it began, so the next one to begin is another
            m_response = Response::None;
    }
    if (hasStarted && isAnswering())
        dropAnswer(); // the user had only paused, so the server has cancelled its answer
    // While the gate is shut, what the server hears may be the model's own echo, so it changes no
    // state. An answer dropped just above no longer counts as "Speaking" here.
    if (blocksMicUplink())
        return;
    m_isUserSpeaking = hasStarted;
    if (hasStarted)
        m_userText.clear();
    else
        tell(onUserTurnEnded);
    setState(state);
    refreshMicGate();
    report(hasStarted ? u"Hearing you…"_s : u"Thinking…"_s);
    log(hasStarted ? u"[Realtime] speech_started" : u"[Realtime] speech_stopped");
}

void GPTRealtimeSession::handleUserTranscript(const QString &type, const QJsonObject &event)
{
    // The listener gets a copy, since a callback that begins a new turn would clear m_userText
    // while its text is still in use.
    if (const auto delta = Json::as<QString>(event["delta"_L1]); delta && type == "delta"_L1)
        return tell(onUserTranscript, QString(m_userText += *delta));
    if (type != "completed"_L1 && type != "failed"_L1)
        return;
    const QString transcript = event["transcript"_L1].toString(), item = event["item_id"_L1].toString();
    // An empty result is passed on too, with its item, so that a listener waiting for these words
    // learns that none will come.
    if (transcript.isEmpty())
        return tell(onUserTranscriptFinal, transcript, item);
    m_userText = transcript;
    log(u"[Realtime] user transcript: %1 characters"_s.arg(Text::count(transcript)));
    tell(onUserTranscript, transcript);
    tell(onUserTranscriptFinal, transcript, item);
}

void GPTRealtimeSession::handleResponseCreated()
{
    ++m_responseNumber;
    // its "response.cancel" was sent right after the request
    const bool isCancelled = m_response == Response::RequestCancelled;
    // In full duplex a response may begin without a request, so None also becomes Active. If the
    // user is speaking, it is marked as cancelled before its first output arrives.
    m_response = isCancelled || m_isUserSpeaking ? Response::Cancelled : Response::Active;
    if (m_isUserSpeaking) // the user began to speak when the request was already sent
        return sendEvent("response.cancel"_L1);
    if (isCancelled)
        return;
    // A new answer ends the failure of the last one, and the ready line may be shown again after
    // it.
    m_hasFailed = false;
    m_assistantText.clear();
    setState(State::Thinking);
    refreshMicGate();
    report(u"Thinking…"_s);
    log(u"[Realtime] response.created");
}

void GPTRealtimeSession::handleResponseOutput(const QString &type, const QJsonObject &event)
{
    const auto is = [&type](QLatin1StringView name) {
        // Accepts two spellings of the same event: "audio.delta" matches both
        // "response.output_audio.delta" and "response.audio.delta".
        return type == "response.output_"_L1 + name || type == "response."_L1 + name;
    };
    const auto delta = Json::as<QString>(event["delta"_L1]);
    const QString transcript = event["transcript"_L1].toString();
    if (delta && is("audio.delta"_L1)) {
        handleAudioDelta(*delta);
    } else if (delta && is("audio_transcript.delta"_L1)) {
        tell(onAssistantTranscript, QString(m_assistantText += *delta));
    } else if (!transcript.isEmpty() && is("audio_transcript.done"_L1)) {
        // The whole text is handed over now. If it were kept, an interruption while the sound
        // still plays would record it a second time, with an ellipsis.
        m_assistantText.clear();
        tell(onAssistantTranscript, transcript);
        tell(onAssistantTranscriptFinal, transcript);
    }
}

/// Records the part of the answer that the user has heard.
void GPTRealtimeSession::breakOffAnswer()
{
    // The text is emptied before the callback runs, so a further call, as from resetSession()
    // after dropAnswer(), records nothing twice.
    if (!m_assistantText.isEmpty())
        tell(onAssistantTranscriptFinal, std::exchange(m_assistantText, {}) + u'…');
}

void GPTRealtimeSession::handleAudioDelta(const QString &base64)
{
    // True for the first delta of a reply. The state changes and the gate shuts before any sound
    // is handed to the player, so that the microphone does not send the reply's beginning back.
    if (m_state != State::Speaking) {
        setState(State::Speaking);
        refreshMicGate();
        report(m_conversationMode == ConversationMode::FullDuplex ? u"Speaking… press Esc to be heard"_s
                                                                  : u"Speaking…"_s);
        log(u"[Realtime] speaking (audio deltas)");
        m_audioPlayer->beginPlaybackTurn();
    }
    if (!m_audioPlayer->isRunning())
        return log(u"[AudioPlayer] drop delta — player not running");
    // One bad character discards the whole delta. Skipping it would shift the bytes behind it and
    // turn the samples into noise.
    const auto pcm = QByteArray::fromBase64Encoding(base64.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    if (pcm && !pcm.decoded.isEmpty())
        m_audioPlayer->appendPCM16(pcm.decoded);
}

void GPTRealtimeSession::handleResponseDone(const QJsonObject &response)
{
    const Response done = std::exchange(m_response, Response::None);
    // A cancelled answer has ended before. Another grace would swallow the first words of the next question.
    if (done == Response::RequestCancelled || done == Response::Cancelled)
        return sendDueResponseRequest();
    // handleIncoming() has cleared m_lastError for a real "response.done", so it is set here only
    // when handleError() calls directly, with an empty response.
    const bool hasFailed = response["status"_L1] == "failed"_L1;
    if (hasFailed || !m_lastError.isEmpty()) { // the second means that the request for a response was refused
        m_hasFailed = true;
        breakOffAnswer();
        const QJsonValue error = response["status_details"_L1]["error"_L1];
        if (hasFailed)
            reportFailure(messageOf(error));
        tell(onAnswerFailed, QString(m_lastError));
    }
    // Sent before the turn is wound up, because finishTurn() asks whether another response is
    // coming and would otherwise report the turn as finished.
    sendDueResponseRequest();
    finishAfterPlaybackDrains();
}

void GPTRealtimeSession::reportFailure(const QString &message)
{
    m_lastError = u"Realtime: "_s + message;
    report(QString(m_lastError));
}

void GPTRealtimeSession::handleError(const QJsonObject &error)
{
    const QString message = messageOf(error);
    const QString code = error["code"_L1].toString();
    const QString lower = message.toLower();
    // interrupt() sends "response.cancel" without knowing whether a response is running, so the
    // server's refusal is expected and not shown.
    if (Text::containsAny(lower, {u"cancellation", u"already"}))
        return;
    if (code == "input_audio_buffer_commit_empty"_L1 || lower.contains("buffer too small"_L1)) {
        log(u"[Realtime] soft error: "_s + message);
        return dropEmptyTurn();
    }

    QStringList parts{code, error["param"_L1].toString(), message};
    parts.removeAll(QString());
    log(u"[Brillhaven] Realtime error: "_s + parts.join(u" · "_s));
    reportFailure(message);
    // A refused key would fail again with every request, so this ends the connection; other errors
    // leave it open.
    if (Text::containsAny(lower, {u"auth", u"invalid_api_key"}) || code.contains("auth"_L1))
        return resetSession(State::Error, message);
    if (isResponseAwaited())
        handleResponseDone({}); // a refused request gets no "response.done" to end its turn
}

/// Drops the request for an answer when the user has said nothing: the model would speak all the same.
void GPTRealtimeSession::dropEmptyTurn()
{
    // With the key down, the next question has begun, and interrupting would disturb it. The turn
    // is finished by hand below, because the "response.done" of a cancelled response does not do
    // it.
    if (m_pttHolding || !isResponseComing())
        return;
    interrupt();
    report(u"Too short — hold longer and speak"_s);
    tell(onTurnFinished);
}

void GPTRealtimeSession::finishAfterPlaybackDrains()
{
    m_audioPlayer->onPlaybackIdle = nullptr;
    const bool isSilent = !m_audioPlayer->hasPendingPlayback(); // with sound left, the player's turn is still open
    m_audioPlayer->drainCoalesce(Force::Yes);
    m_audioPlayer->endPlaybackTurn();
    // A response without sound, such as one that only calls tools, leaves no echo and needs no
    // grace.
    if (isSilent)
        return finishTurn();
    if (!m_audioPlayer->hasPendingPlayback())
        return finishReply();

    m_audioPlayer->onPlaybackIdle = [this] { finishReply(); };
    // Stands in for an idle callback that did not come. After 15 s an empty player ends the reply
    // here; a longer answer that is still playing is left to the callback.
    m_safetyCheck.start(*Platform::current().clock, 15s, [this] {
        if (m_audioPlayer->hasPendingPlayback())
            return log(u"[Realtime] safety: still draining audio — will rely on idle callback");
        log(u"[Realtime] playback-idle safety reopen (idle callback missed)");
        m_audioPlayer->onPlaybackIdle = nullptr;
        finishReply();
    });
}

void GPTRealtimeSession::finishReply()
{
    m_safetyCheck.cancel();
    if (!m_pttHolding) {
        Clock &clock = *Platform::current().clock;
        m_micResumeGraceUntil = clock.elapsed() + grace;
        // The grace ends after 850 ms and the timer fires at 930 ms, so that it is surely over by
        // then. With the key held, neither is set, and the user is heard at once.
        m_rearm.start(clock, grace + 80ms, [this] { rearmMic(); });
    }
    finishTurn();
}

void GPTRealtimeSession::finishTurn()
{
    // An answer that called a tool stays in "Thinking" until the result has led to another
    // response. With the key down the turn is not reported as finished either, since the user is
    // already asking the next question.
    const bool isGoingOn = !m_pttHolding && (!m_pendingToolCalls.isEmpty() || isResponseComing());
    setState(isGoingOn ? State::Thinking : State::Listening);
    refreshMicGate();
    if (isGoingOn || m_pttHolding)
        return;
    if (!m_hasFailed)
        report(readyLine());
    tell(onTurnFinished);
}

void GPTRealtimeSession::setIsDeaf(bool isDeaf)
{
    m_audioPlayer->setIsHeldBack(isDeaf);
    // Only the change from deaf to hearing starts the grace, as the room may still echo what was
    // played meanwhile. A repeated call with the same value merely refreshes the gate.
    if (std::exchange(m_isDeaf, isDeaf) && !isDeaf && m_sessionReady) {
        Clock &clock = *Platform::current().clock;
        m_micResumeGraceUntil = clock.elapsed() + grace;
        m_rearm.start(clock, grace, [this] { refreshMicGate(); });
    }
    refreshMicGate();
}

void GPTRealtimeSession::rearmMic()
{
    // Cleared first, so that the grace itself can't count as a reason to block in the next line.
    m_micResumeGraceUntil.reset();
    const bool isBlocked = blocksMicUplink();
    refreshMicGate();
    log(u"[Realtime] mic re-armed after reply blockEcho=%1 state=%2"_s.arg(int(isBlocked))
            .arg(Cases::rawValue(m_state)));
    // In push-to-talk a released key blocks the gate even when all is ready, so the state is asked
    // there instead; in full duplex the open gate is the sign.
    const bool isReady =
        m_conversationMode == ConversationMode::PushToTalk ? m_state == State::Listening && !m_pttHolding : !isBlocked;
    if (isReady && !m_hasFailed)
        report(readyLine());
}
