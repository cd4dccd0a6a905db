#pragma once

#include "Platform/Result.h"
#include "Platform/StopScope.h"
#include "Voice/Hearing/AudioCaptureError.h"
#include "Voice/Hearing/CaptureStartupTrace.h"

#include <QCoroTask>
#include <QObject>

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <variant>
#include <vector>

class AudioInput;
class LiveRecognition;
class Platform;

enum class CaptureState { Idle, Starting, Running };

struct TalkCaptureExport
{
    QString url; ///< the path of the WAV file
    qsizetype sampleCount16k = 0; ///< both counts leave out the silence at either end
    qsizetype nativeSampleCount = 0;
    double seconds = 0;
    float peak = 0;
    QString interruption = {}; ///< why the recording ends early, such as a microphone that was unplugged

    /// Whether this sounds like a muted microphone. A recognizer may make up words for such a recording.
    bool isSilent() const { return peak < faintestPeak; }
    static constexpr float faintestPeak = 0.004f;
};

/// Records the microphone for dictation and talk, into a 16 kHz WAV file that only the user can read and that the
/// caller must delete. Main thread only, callbacks too; none of them runs after its capture has ended.
class AudioCaptureService : public QObject
{
public:
    using Export = Result<TalkCaptureExport, AudioCaptureError>;

    struct Options
    {
        bool livePartials = false;
        QString speechLocale = {}; ///< of the live partials
        bool voiceIsolation = false;
        std::optional<double> pressedAt = {}; ///< seconds of `Clock::elapsed`
        std::function<void(const QString &)> onLost = {}; ///< like `onInterrupted`, for this capture alone
    };

    explicit AudioCaptureService(Platform &platform);
    ~AudioCaptureService() override;

    /// Does nothing unless idle, and is idle again after a failure.
    Result<std::monostate, AudioCaptureError> start(const Options &options);
    /// The recording, perhaps interrupted. The microphone is closed and the state idle when the call returns; only the
    /// file is waited for.
    [[nodiscard]] QCoro::Task<Export> stop();
    /// Like `stop`, but a recording that was short or silent counts too.
    [[nodiscard]] QCoro::Task<std::optional<TalkCaptureExport>> stopForTalk();
    void cancel();

    bool isIdle() const { return m_state == CaptureState::Idle; }

    /// Deletes a recording in the background. `path` may be empty.
    static void removeRecording(const QString &path);
    /// Deletes recordings that a killed run of the program has left. To be called at start; returns at once.
    static void removeLeftovers(const QString &temporaryFolder);

    std::function<void(const QString &)> onPartial;
    std::function<void(float)> onLevel;
    std::function<void()> onCaptureReady;
    /// The microphone went away. `stop` must still be called, and gives what was recorded until then.
    std::function<void(const AudioCaptureError &)> onInterrupted;

    CaptureStartupTrace startupTrace;

private:
    struct Recording
    {
        std::vector<float> samples;
        double sampleRate = 0;
        float peak = 0;
        double elapsed = 0;
        double firstSoundAt = 0;
        std::optional<AudioCaptureError> interruption;
    };

    std::optional<AudioCaptureError> ensureMicrophonePermission();
    std::optional<AudioCaptureError> primeEngine(bool voiceIsolation);
    void appendTapBuffer(std::span<const float> samples, const std::stop_token &capture);
    void noteLost(const QString &reason, const std::stop_token &capture);
    void beginLiveSpeech(const QString &locale);
    void feedLiveSpeech(std::span<const float> samples);
    template<typename Callback, typename... Arguments>
    void post(const std::stop_token &capture, const Callback &member, Arguments... arguments);
    Recording finish();
    static QCoro::Task<Export> write(Recording recording, QString pathPrefix);
    double uptime() const;

    Platform &m_platform;
    CaptureState m_state = CaptureState::Idle;
    double m_startedAt = 0;
    std::function<void(const QString &)> m_onLost;
    StopScope m_capture;
    std::unique_ptr<AudioInput> m_input;

    std::mutex m_sampleLock; ///< guards the members below, which the audio thread uses too
    Recording m_recording;
    std::unique_ptr<LiveRecognition> m_recognition;
};
