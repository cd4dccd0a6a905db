#pragma once

#include "App/Talk/Sessions/HeldTalkSession.h"

/// The default way to talk: records with dictation's microphone, and sends what was heard at once.
class LocalPTTVoiceSession : public HeldTalkSession
{
public:
    LocalPTTVoiceSession();
    ~LocalPTTVoiceSession() override;

    /// Up to three from the front, each with the blank that must follow it. Empty if nothing else was said.
    static QString stripWakePhrases(const QString &text);

private:
    void openRecorder() override;
    QCoro::Task<Take> closeRecorder(std::stop_token stop) override;
    void dropRecording() override;
    QString understood(const QString &heard) const override;
};
