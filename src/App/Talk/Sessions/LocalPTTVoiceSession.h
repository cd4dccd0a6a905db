#pragma once

#include "App/Talk/Sessions/HeldTalkSession.h"

/// The default way to talk: records with dictation's microphone, and sends what was heard at once.
class LocalPTTVoiceSession : public HeldTalkSession
{
public:
    LocalPTTVoiceSession();
    ~LocalPTTVoiceSession() override;

    /// Takes up to three wake phrases from the front. Empty if nothing else was said.
    static QString stripWakePhrases(const QString &text);

private:
    void openRecorder() override;
    QCoro::Task<Take> closeRecorder(std::stop_token stop) override;
    void dropRecording() override;
    QString understood(const QString &heard) const override;
};
