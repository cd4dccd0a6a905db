#pragma once

#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QString>

#include <functional>
#include <optional>

struct SpeechVoice;

/// Plays samples of voices on the settings page, one at a time. Asking for the sample that is playing stops it.
class VoicePreviewPlayer
{
public:
    static VoicePreviewPlayer &shared();

    /// The voice whose sample has begun to load, or none once it is over.
    std::function<void(const std::optional<QString> &voice)> onStateChange;

    /// Gets the reason why a sample could not be heard.
    std::function<void(const QString &reason)> onFailure;

    /// Plays a voice of OpenAI's, which needs a Platform key.
    void play(const QString &voice);
    void playEdge(const QString &voiceId);
    void stop();

    static QString phrase(const QString &voice);

private:
    bool togglesOff(const QString &voice);
    QCoro::Task<> playSample(SpeechVoice voice, QString text);

    std::optional<QString> m_playing;
    StopScope m_sample;
};
