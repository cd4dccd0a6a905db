#pragma once

#include "App/Talk/Sessions/HeldTalkSession.h"
#include "Voice/Brains/BrainMessage.h"

class VoiceCommandEngine;

/// Hold-to-talk with a recorder of its own, and a review of what was heard before it is sent.
class RivuderoSession : public HeldTalkSession
{
public:
    RivuderoSession();
    ~RivuderoSession() override;

    /// For the session's own call of the brain, which it makes while there is no `onAgentTurn`.
    std::function<QCoro::Task<QString>()> onNotchContext = []() -> QCoro::Task<QString> { co_return {}; };

private:
    void openRecorder() override;
    QCoro::Task<Take> closeRecorder(std::chrono::duration<double> held, std::stop_token stop) override;
    void dropRecording() override;
    QString understood(const QString &heard) const override;
    QCoro::Task<std::optional<QString>> review(QString words, std::stop_token stop) override;
    QCoro::Task<TurnAnswer> answerAlone(QString words, std::stop_token stop) override;
    void remember(BrainMessage::Role role, const QString &text);

    QList<BrainMessage> m_history;
    std::unique_ptr<VoiceCommandEngine> m_stt; ///< from the first press
};
