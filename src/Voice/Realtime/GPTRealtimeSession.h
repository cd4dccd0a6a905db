#pragma once

#include "Platform/Cases.h"
#include "Platform/DelayedWork.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QHash>
#include <QJsonObject>
#include <QSet>

#include <vector>

class RealtimeAudioPlayer;
struct BrainMessage;
class RealtimeSocket;
class RealtimeUplink;

/// A spoken conversation with OpenAI's realtime model. It never reconnects by itself: every failure ends in `Error` with a
/// status line. Main thread only; it costs nothing until it is started.
class GPTRealtimeSession
{
public:
    enum class State { Idle, Connecting, Listening, Thinking, Speaking, Error };
    /// In full duplex the server finds the turns; otherwise the talk key does.
    enum class ConversationMode { FullDuplex, PushToTalk };

    struct ToolCall
    {
        QString tool; ///< one of the catalog's
        QJsonObject args;
        std::function<void()> onAllowed; ///< to be called when the gate has let it through
        std::stop_token stop; ///< the connection has ended
    };

    GPTRealtimeSession();
    ~GPTRealtimeSession();

    State state() const { return m_state; }
    /// Neither idle nor failed.
    bool isLive() const { return m_state != State::Idle && m_state != State::Error; }
    ConversationMode conversationMode() const { return m_conversationMode; }
    bool pttHolding() const { return m_pttHolding; }
    /// In full duplex, as the server hears it.
    bool isUserSpeaking() const { return m_isUserSpeaking; }

    /// Of the last connection.
    const QString &reasonOfEnd() const { return m_reasonOfEnd; }
    /// What the user has to do.
    static QString missingKeyLine();
    /// An open connection only changes its mode.
    void start(ConversationMode mode);
    void stop();

    /// Connects if need be, and interrupts an answer.
    void beginPushToTalk();
    void endPushToTalk();
    void discardPushToTalk();
    /// In place of a hold: what was recorded while the last answer was still to come.
    void ask(const std::vector<float> &samples, double sampleRate);
    /// Cuts off what the model is saying. The turn counts as answered, unless tools that it has called are at work.
    void silence();
    /// Also what the tools at work were to be asked about: their results are taken in silence.
    void cancelCurrentResponse();
    /// While the microphone hears what is not for the model: an announcement, a dictation or the next question. What the
    /// model says meanwhile is heard afterwards.
    void setIsDeaf(bool isDeaf);
    /// Stores it. The server keeps the voice of an open connection.
    void setVoice(const QString &name);
    /// Makes a call in the model's name, in place of what it is saying, and has it speak about the result.
    void repeatToolCall(const QString &tool, const QJsonObject &args);

    // Each may be left empty.
    std::function<void(State)> onStateChange; ///< also when the state stays the same
    std::function<void(const QString &)> onStatusMessage;
    std::function<void()> onUserTurnEnded; ///< the server has the user's words
    std::function<void(const QString &item)> onUserWordsHeard; ///< their transcript follows at any time
    std::function<void(const QString &soFar)> onUserTranscript;
    std::function<void(const QString &, const QString &item)> onUserTranscriptFinal; ///< empty after a mere noise
    std::function<void(const QString &soFar)> onAssistantTranscript;
    std::function<void(const QString &)> onAssistantTranscriptFinal;
    std::function<void(const QString &why)> onAnswerFailed;
    std::function<void()> onTurnFinished; ///< all is said and heard, even if that was nothing
    std::function<void(float)> onAudioLevel;
    std::function<void(float)> onMicLevel;
    std::function<QCoro::Task<QString>()> onNotchContext;
    std::function<QList<BrainMessage>()> onConversation; ///< what was said so far, for a new connection
    std::function<QCoro::Task<QString>(ToolCall)> onToolCall; ///< gives the result in its fence

private:
    /// The server makes one response at a time, and refuses to be asked for another meanwhile. What still arrives of one
    /// that was cancelled is dropped.
    enum class Response { None, Requested, Active, RequestCancelled, Cancelled };

    template<typename Callback, typename... Arguments>
    static void tell(const Callback &callback, const Arguments &...arguments)
    {
        if (callback)
            callback(arguments...);
    }

    void submitAudio();
    void interrupt();
    void dropAnswer();
    bool isAnswering() const;
    void connectOncePermitted();
    void connect();
    void loseConnection(const QString &why);
    void resetSession(State state, const QString &message);
    void setState(State state);
    void report(const QString &line) const;
    QString readyLine() const;
    void sendJSON(const QJsonObject &event);
    void sendEvent(QLatin1StringView type);
    QCoro::Task<> sendSessionUpdate();
    void tellConversation();
    void feelPulse();
    void notePulse();
    QCoro::Task<> endIfCallBegins();
    bool blocksMicUplink() const;
    void refreshMicGate();

    void handleIncoming(const QByteArray &text);
    void handleSessionUpdated();
    void handleSpeechEdge(State state);
    void handleUserTranscript(const QString &type, const QJsonObject &event);
    void handleResponseOutput(const QString &type, const QJsonObject &event);
    void breakOffAnswer();
    void handleResponseCreated();
    void handleAudioDelta(const QString &base64);
    void handleResponseDone(const QJsonObject &response);
    void reportFailure(const QString &message);
    void handleError(const QJsonObject &error);
    void dropEmptyTurn();

    void handleToolCall(const QJsonObject &event);
    void runToolCall(const QString &callID, const QString &tool, const QJsonObject &args);
    void finishToolCall(const QString &callID, const QString &fencedOutput);
    void sendDueResponseRequest();
    /// Asked for, and not yet begun.
    bool isResponseAwaited() const;
    bool isResponseComing() const;

    void finishAfterPlaybackDrains();
    void finishReply();
    void finishTurn();
    void rearmMic();

    State m_state = State::Idle;
    ConversationMode m_conversationMode = ConversationMode::FullDuplex;
    bool m_pttHolding = false;
    bool m_isUserSpeaking = false;
    bool m_isConfigurationSent = false;
    bool m_sessionReady = false; ///< the server has confirmed it
    bool m_isDeaf = false;
    int m_unansweredPings = 0;
    bool m_wasInCall = true; ///< at first: what cleans the microphone's sound may only now begin to record
    std::optional<Clock::Duration> m_micResumeGraceUntil;
    Response m_response = Response::None;
    std::optional<QJsonObject> m_nextRequest; ///< for a response
    int m_responseNumber = 0;
    bool m_hasFailed = false; ///< the latest response, and the status line says so
    QString m_reasonOfEnd;
    QString m_apiKey;
    QString m_voice;
    QString m_userText;
    QString m_assistantText;
    QString m_lastError; ///< if that was the last event: it says more than the close that may follow
    QSet<QString> m_handledToolCallIDs;
    QHash<QString, int> m_pendingToolCalls; ///< with the number of the response that made them

    std::unique_ptr<RealtimeAudioPlayer> m_audioPlayer;
    std::unique_ptr<RealtimeSocket> m_socket;
    std::unique_ptr<RealtimeUplink> m_uplink; ///< sends on the socket, and so ends before it
    DelayedWork m_handshakeTimer;
    DelayedWork m_silenceTimer;
    DelayedWork m_pulse;
    DelayedWork m_safetyCheck;
    DelayedWork m_rearm;
    StopScope m_connection;
};

CASES(GPTRealtimeSession::State, {Idle, u"idle"}, {Connecting, u"connecting"}, {Listening, u"listening"},
      {Thinking, u"thinking"}, {Speaking, u"speaking"}, {Error, u"error"})
CASES(GPTRealtimeSession::ConversationMode, {FullDuplex, u"fullDuplex"}, {PushToTalk, u"pushToTalk"})
