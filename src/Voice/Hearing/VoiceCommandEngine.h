#pragma once

#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QList>
#include <QObject>

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>

class AudioInput;
class Platform;

/// The recorder of `RivuderoSession`: keeps what is said while the talk key is held, and recognizes nothing. Main
/// thread only, callbacks too.
class VoiceCommandEngine : public QObject
{
public:
    enum class Phase { Idle, Starting, Capturing };

    /// `warmSTT` runs at every press; unless given, it warms Parakeet.
    explicit VoiceCommandEngine(Platform &platform, std::function<void()> warmSTT = {});
    ~VoiceCommandEngine() override;

    void beginPushToTalk();
    /// Closes the microphone at once. The caller must delete the recording. It also becomes `lastRecordingURL`, unless
    /// it was cleared meanwhile or a new one began.
    [[nodiscard]] QCoro::Task<std::optional<QString>> releaseListening();
    void stopCapture();
    /// The path of a new WAV file; none for 0.15 s or less.
    [[nodiscard]] QCoro::Task<std::optional<QString>> exportRecording();
    /// Forgets the sound, and deletes the last file.
    void clearRecording();

    Phase phase() const { return m_phase; }

    std::optional<QString> lastRecordingURL;
    /// Also called when the microphone goes away during the hold; the release then gives what was heard until then.
    std::function<void(const QString &)> onError;
    std::function<void(float)> onMicLevel;

private:
    void start(const std::stop_token &press);
    void fail(const QString &message);
    void closeMicrophone();
    void appendPCM(std::span<const float> samples);
    void publishMicLevel(std::span<const float> samples, const std::stop_token &press);
    void forgetSamples();

    Platform &m_platform;
    std::function<void()> m_warmSTT;
    Phase m_phase = Phase::Idle;
    StopScope m_press;
    StopScope m_recording;
    std::unique_ptr<AudioInput> m_input;
    double m_pcmSampleRate = 48000;
    std::chrono::milliseconds m_lastMicLevelAt{-1000};
    std::atomic<bool> m_micLevelPublishPending = false;

    std::mutex m_pcmLock;
    QList<float> m_pcm;
};
