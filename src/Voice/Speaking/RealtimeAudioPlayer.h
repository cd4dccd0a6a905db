#pragma once

#include "Platform/Facilities/Speaker.h"
#include "Platform/Force.h"

#include <optional>

/// Plays speech that arrives in pieces: little-endian 16-bit mono at 24 kHz. Main thread only.
/// Its callbacks may stop it, but must not destroy it.
class RealtimeAudioPlayer
{
public:
    RealtimeAudioPlayer() = default;
    RealtimeAudioPlayer(const RealtimeAudioPlayer &) = delete;
    RealtimeAudioPlayer &operator=(const RealtimeAudioPlayer &) = delete;

    /// Called once when all has been heard, and cleared before that.
    std::function<void()> onPlaybackIdle;
    /// The level of the sound that is heard right now, from 0 to 1.
    std::function<void(float level)> onAudioLevel;
    /// The speaker is gone, and the waiting sound was dropped. Called once in a turn, which then drains as usual.
    std::function<void(const QString &sentence)> onFailure;

    /// Opens the speaker. Answers with the failure, if there is one.
    [[nodiscard]] std::optional<SpeakerError> start();
    void stop();
    bool isRunning() const { return m_output != nullptr; }

    void beginPlaybackTurn();
    /// A piece may end inside a sample.
    void appendPCM16(const QByteArray &pcm);
    /// Hands the gathered sound to the speaker; less than 100 ms only by force.
    void drainCoalesce(Force force);
    void endPlaybackTurn();
    /// Silence at once; new sound can follow.
    void flush();
    /// While this is set, new sound is kept, and played afterwards.
    void setIsHeldBack(bool isHeldBack);

    bool hasPendingPlayback() const;
    void notifyIdleIfReady();

private:
    void heard(qsizetype bytes);
    void lost(const SpeakerError &error);
    void dropSound();
    void reportLevel(float level);

    std::unique_ptr<AudioOutput> m_output;
    QByteArray m_coalesced;
    QByteArray m_unheard;
    qsizetype m_turnBuffers = 0;
    qsizetype m_turnBytes = 0;
    float m_level = 0;
    bool m_isTurnOpen = false;
    bool m_hasTurnFailed = false;
    bool m_isHeldBack = false;
};
