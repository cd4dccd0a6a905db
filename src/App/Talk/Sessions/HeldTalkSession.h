#pragma once

#include "Language/TurnAnswer.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QString>

#include <functional>
#include <memory>
#include <optional>

class TraceFile;

/// Makes a turn of one hold of the key: records while it is down, transcribes, asks, and speaks the answer. The two
/// sessions supply the recorder and the review. It shows nothing itself: all goes to its owner through the callbacks,
/// on the main thread.
class HeldTalkSession
{
public:
    /// `Listening` waits for the key, or for the review: the microphone is open only in `Recording`.
    enum class State { Idle, Listening, Recording, Processing, Speaking, Error };
    enum class NotifyComplete { No, Yes };
    using TextCallback = std::function<void(const QString &)>;

    virtual ~HeldTalkSession();

    bool isActive() const { return m_isActive; }
    bool pttHolding() const { return m_state == State::Recording; }
    bool isAnswering() const { return m_state == State::Processing || m_state == State::Speaking; }
    /// The user looks through what was heard.
    bool isReviewing() const { return m_isReviewing; }

    void start();
    /// Cancels the running turn.
    void beginPushToTalk();
    void endPushToTalk();
    /// In place of a hold: a question that was recorded before. Deletes the file.
    void hearRecording(const QString &wavPath);
    /// Drops the hold; without one, the running turn.
    void discardPushToTalk(QStringView statusLine = u"Cancelled — hold {talk} to talk · Esc cancels");
    /// `reason` is for the log.
    void cancelTurn(QStringView reason, NotifyComplete notify);
    void stop();
    /// Cuts off what it is saying. The turn counts as answered.
    void silence() { m_speech.stop(); }

    std::function<void(State)> onStateChange = [](State) {};
    TextCallback onStatusMessage = [](const QString &) {};
    /// Why nothing came of a hold. The status message says it too.
    TextCallback onUnheard = [](const QString &) {};
    /// Why nothing came of a hold, if that is no fault of the user's.
    TextCallback onError = [](const QString &) {};
    std::function<void()> onPTTRelease = [] {};
    /// An empty text means that nothing will be sent.
    TextCallback onUserTranscript = [](const QString &) {};
    /// The reply as the chat shows it.
    std::function<void(const TurnAnswer &)> onAnswer = [](const TurnAnswer &) {};
    std::function<void(float)> onAudioLevel = [](float) {};
    std::function<void(float)> onMicLevel = [](float) {};
    std::function<QCoro::Task<TurnAnswer>(QString)> onAgentTurn;
    /// Ends when the reply may be spoken.
    std::function<QCoro::Task<>(std::stop_token)> onBeforeSpeech;
    /// The reply was heard to its end, or is only shown, as replies are muted.
    std::function<void(const TurnAnswer &)> onSaid = [](const TurnAnswer &) {};
    /// Not after a hold that was discarded.
    std::function<void()> onTurnComplete = [] {};
    /// Every cancelled turn ends the review that may be open.
    std::function<void()> onDismissReview = [] {};

    static constexpr QStringView readyLine = u"Ready — hold {talk} to talk";
    static constexpr QStringView mutedLine = u"Ready — replies muted";
    static constexpr QStringView cancelledLine = u"Cancelled — hold {talk} to talk";

    static QString engineName();
    /// Starts the chosen recognizer, so that it is up by the release.
    static void warmTalkSTT();
    /// Opens the connections to the brain and to the services that speak.
    static void warmConnections();

protected:
    struct Lines
    {
        QStringView name; ///< in the log
        QStringView recording;
        QStringView nothingHeard;
    };
    /// What a hold leaves: a file, or the reason why there is none.
    struct Take
    {
        QString wavPath;
        QString problem = {};
    };

    explicit HeldTalkSession(const Lines &lines);

    /// Without anything to record with, it aborts the hold.
    virtual void openRecorder() = 0;
    /// The microphone is closed when the call returns; only the file is waited for.
    virtual QCoro::Task<Take> closeRecorder(std::stop_token stop) = 0;
    virtual void dropRecording() = 0;
    /// Also for a recorder that loses its microphone: half an order can mean another one.
    void abortHold(const QString &problem);

    /// What the user means by the words. Empty if that is nothing.
    virtual QString understood(const QString &heard) const;
    /// The text to send; none if the turn is dropped.
    virtual QCoro::Task<std::optional<QString>> review(QString words, std::stop_token stop);
    /// For a review that waits for the user.
    void beginReview(const QString &words);

    QString nothingHeard() const { return m_lines.nothingHeard.toString(); }
    void log(const QString &message);

private:
    void enter(State state, QStringView statusLine);
    void dropHold();
    void endUnheard(const QString &reason);
    void endWithoutWords(QStringView statusLine);
    void complete(QStringView statusLine);
    static QCoro::Task<Take> finished(Take take);
    QCoro::Task<> hear(QCoro::Task<Take> recording, std::stop_token stop);
    QCoro::Task<QString> transcribe(QString wavPath, std::stop_token stop);
    QCoro::Task<> explainSilence(std::stop_token stop);
    QCoro::Task<> runTurn(QString words, std::stop_token stop);
    QCoro::Task<std::optional<QString>> speakAloud(TurnAnswer answer, QString text, std::stop_token stop);

    const Lines m_lines;
    State m_state = State::Idle;
    bool m_isActive = false;
    bool m_isReviewing = false;
    StopScope m_speech;
    StopScope m_turn; ///< stopped first by whatever ends or replaces a turn
    std::unique_ptr<TraceFile> m_logFile;
};
