#pragma once

#include "App/Talk/Sessions/HeldTalkSession.h"

class VoiceCommandEngine;

/// Hold-to-talk with a recorder of its own, and a review of what was heard before it is sent.
class RivuderoSession : public HeldTalkSession
{
public:
    RivuderoSession();
    ~RivuderoSession() override;

private:
    void openRecorder() override;
    QCoro::Task<Take> closeRecorder(std::stop_token stop) override;
    void dropRecording() override;
    QString understood(const QString &heard) const override;
    QCoro::Task<std::optional<QString>> review(QString words, std::stop_token stop) override;

    std::unique_ptr<VoiceCommandEngine> m_stt; ///< from the first press
};
