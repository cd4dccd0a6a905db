#pragma once

#include "App/Talk/Sessions/HeldTalkSession.h"

#include <QJsonArray>

#include <memory>
#include <optional>

class VoiceCommandEngine;

/// Hold-to-talk with a recorder of its own, and a review of what was heard before it is sent.
class RivuderoSession : public HeldTalkSession
{
public:
    /// `Idle` also while the review waits.
    enum class State { Idle, Recording, Thinking, Speaking };

    RivuderoSession();
    ~RivuderoSession();

    State state() const { return m_state; }
    bool isAnswering() const { return m_state == State::Thinking || m_state == State::Speaking; }
    bool isReviewing() const { return m_isReviewing; }

    /// Cancels the running turn.
    void beginPushToTalk();
    void endPushToTalk();
    void cancelInFlightTurn();
    void stop();

    std::function<void(State)> onStateChange = [](State) {};
    TextCallback onError = [](const QString &) {};
    /// For the session's own call of the brain, which it makes while there is no `onAgentTurn`.
    std::function<QString()> onNotchContext = [] { return QString(); };

private:
    using Recording = QCoro::Task<std::optional<QString>>;

    void enter(State state, QStringView statusLine = {});
    void abandonTurn();
    QCoro::Task<> hear(Recording recording, std::stop_token stop);
    QCoro::Task<> explainSilence(std::optional<QString> error, std::stop_token stop);
    QCoro::Task<> review(QString transcript, std::stop_token stop);
    QCoro::Task<> runTurn(QString userText, std::stop_token stop);
    QCoro::Task<QString> chatCompletion(std::stop_token stop);
    void remember(const QString &role, const QString &content);

    State m_state = State::Idle;
    bool m_isReviewing = false;
    QJsonArray m_history;
    std::unique_ptr<VoiceCommandEngine> m_stt; ///< from the first press
};
