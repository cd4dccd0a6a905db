#pragma once

#include "App/Talk/Sessions/HeldTalkSession.h"

#include <memory>
#include <optional>

class TraceFile;
struct TalkCaptureExport;

/// The default way to talk: records with dictation's microphone while the key is held, then transcribes, asks and
/// speaks.
class LocalPTTVoiceSession : public HeldTalkSession
{
public:
    /// `Listening` waits for the key: the microphone is open only in `Recording`.
    enum class State { Idle, Listening, Recording, Processing, Speaking, Error };
    struct AfterCancel
    {
        bool notifyComplete = false;
        bool returnToListening = false;
    };

    LocalPTTVoiceSession();
    ~LocalPTTVoiceSession();

    bool pttHolding() const { return m_pttHolding; }
    bool isAnswering() const { return m_state == State::Processing || m_state == State::Speaking; }

    void start();
    /// Cancels the running turn.
    void beginPushToTalk();
    void endPushToTalk();
    /// Drops the hold; without one, the running turn.
    void discardPushToTalk();
    void stop();
    /// `reason` is for the log.
    void cancelTurn(QStringView reason, AfterCancel after);

    /// Up to three from the front, each with the blank that must follow it. Empty if nothing else was said.
    static QString stripWakePhrases(const QString &text);

    std::function<void(State)> onStateChange = [](State) {};
    /// Not after a hold that was discarded or too short.
    std::function<void()> onTurnComplete = [] {};
    /// Every cancelled turn ends the review that may be open.
    std::function<void()> onDismissReview = [] {};

private:
    using Export = QCoro::Task<std::optional<TalkCaptureExport>>;

    void enter(State state, QStringView statusLine);
    void dropCapture();
    void endWithoutWords(QStringView statusLine);
    void complete(QStringView statusLine);
    QCoro::Task<> processCapturedWAV(Export exported, std::stop_token stop);
    QCoro::Task<> finishRecognizedTurn(QString text, std::stop_token stop);
    void log(const QString &message);

    State m_state = State::Idle;
    bool m_pttHolding = false;
    std::unique_ptr<TraceFile> m_logFile;
};
