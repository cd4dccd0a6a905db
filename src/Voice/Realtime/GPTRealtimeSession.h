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
    /// In full duplex the server finds out when the user has finished; otherwise the talk key says so.
    enum class ConversationMode { FullDuplex, PushToTalk };

    struct ToolCall
    {
        QString tool; ///< a name from the tools' catalog
        QJsonObject args;
        int response = 0; ///< the same for all that were made together
        std::function<void()> onAllowed; ///< to be called once the approval gate has let the call through
        std::stop_token stop; ///< stops when the connection has ended
    };

    GPTRealtimeSession();
    ~GPTRealtimeSession();

    State state() const { return m_state; }
    /// Neither idle nor failed.
    bool isLive() const { return m_state != State::Idle && m_state != State::Error; }
    ConversationMode conversationMode() const { return m_conversationMode; }
    bool pttHolding() const { return m_pttHolding; }
    /// In full duplex only, by what the server hears.
    bool isUserSpeaking() const { return m_isUserSpeaking; }

    /// Why the last connection ended.
    const QString &reasonOfEnd() const { return m_reasonOfEnd; }
    /// Tells the user which key is needed.
    static QString missingKeyLine();
    /// An open connection only changes its mode.
    void start(ConversationMode mode);
    void stop();

    /// Connects if need be, and interrupts an answer.
    void beginPushToTalk();
    void endPushToTalk();
    void discardPushToTalk();
    /// It is connected, and nobody speaks to it.
    bool takesRecording() const;
    /// Asks what was recorded, in place of a hold of the key: the last answer was then still to come.
    void ask(const std::vector<float> &samples, double sampleRate);
    /// Cuts off what the model is saying. The turn counts as answered, unless tools that it has called are at work.
    void silence();
    /// Also gives up the answer that running tools would lead to: their results are taken in silence.
    void cancelCurrentResponse();
    /// To be set while the user's words are not for the model, as in an announcement, a dictation or the next question.
    /// The model's speech waits until it ends.
    void setIsDeaf(bool isDeaf);
    /// Stores the voice. An open connection keeps its own.
    void setVoice(const QString &name);
    /// Makes these calls in the model's name, in place of what it is saying, and has it speak about the results.
    void repeatToolCalls(const QList<ToolCall> &calls);

    // Each callback may be left empty.
    std::function<void(State)> onStateChange; ///< also when the state stays the same
    std::function<void(const QString &)> onStatusMessage;
    std::function<void()> onUserTurnEnded; ///< the server has the user's words
    std::function<void(const QString &item)> onUserWordsHeard; ///< the transcript of these words may come at any time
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
    /// A response was asked for, and has not begun.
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
    bool m_sessionReady = false; ///< the server has confirmed the configuration
    bool m_isDeaf = false;
    int m_unansweredPings = 0;
    /// True at first, since the program that cleans the microphone's sound may only now begin to record.
    bool m_wasInCall = true;
    std::optional<Clock::Duration> m_micResumeGraceUntil;
    Response m_response = Response::None;
    std::optional<QJsonObject> m_nextRequest; ///< the next request for a response, while another is under way
    int m_responseNumber = 0;
    bool m_hasFailed = false; ///< the latest response has failed, and the status line says so
    QString m_reasonOfEnd;
    QString m_apiKey;
    QString m_voice;
    QString m_userText;
    QString m_assistantText;
    QString m_lastError; ///< set if an error was the last event: it says more than the close that may follow
    QSet<QString> m_handledToolCallIDs;
    QHash<QString, int> m_pendingToolCalls; ///< the number of the response that made each call

    std::unique_ptr<RealtimeAudioPlayer> m_audioPlayer;
    std::unique_ptr<RealtimeSocket> m_socket;
    std::unique_ptr<RealtimeUplink> m_uplink; ///< declared behind the socket that it sends on, so that it ends first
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
