#pragma once

#include "Platform/DelayedWork.h"
#include "Platform/StopScope.h"
#include "Voice/Speaking/PauseLimiter.h"
#include "Voice/Speaking/Services/SpeechSource.h"

#include <QObject>

/// The sound of one text in one voice, growing while it is synthesized. Synthesis ends with this object. Texts that
/// were spoken lately come from memory.
class SpeechClip : public QObject
{
    Q_OBJECT

public:
    SpeechClip(SpeechVoice voice, QString text);

    const SpeechVoice voice;
    const QString text;

    const QByteArray &pcm() const { return m_pcm; }
    bool isComplete() const { return m_isComplete; }
    bool isFromMemory() const { return m_isFromMemory; }
    const std::optional<SynthesisError> &error() const { return m_error; }

Q_SIGNALS:
    void changed();

private:
    QCoro::Task<> synthesize(std::stop_token stop);
    void add(const QByteArray &pcm);
    void watch();
    void fail(SynthesisError error);
    QString cacheKey() const;

    PauseLimiter m_pauses;
    QByteArray m_pcm;
    std::optional<SynthesisError> m_error;
    bool m_isComplete = false;
    bool m_isFromMemory = false;
    Clock::Duration m_lastProgress{};
    DelayedWork m_watch;
    StopScope m_synthesis;
};
