#pragma once

#include "Platform/Published.h"
#include "Platform/Result.h"
#include "Platform/StopScope.h"
#include "Voice/Enrollment/VoiceProfile.h"

#include <QCoroTask>

#include <functional>
#include <memory>

class AudioCaptureService;

struct EnrollmentError
{
    QString sentence;
};

/// Records the user reading a few phrases, and keeps them with what was heard as the voice profile.
class VoiceEnrollmentService : public QObject
{
    Q_OBJECT

public:
    enum class Phase { Idle, Recording, Transcribing };
    /// What a WAV file says; none if that can't be told.
    using Transcribe = std::function<QCoro::Task<std::optional<QString>>(QString wavPath, std::stop_token stop)>;

    PUBLISHED(VoiceProfile, profile, setProfile) ///< empty until somebody has asked to `load` it
    PUBLISHED(Phase, phase, setPhase, Phase::Idle)
    PUBLISHED_OPTIONAL(QString, lastError, setLastError)
    PUBLISHED(float, liveLevel, setLiveLevel)

    static VoiceEnrollmentService &shared();
    VoiceEnrollmentService();
    ~VoiceEnrollmentService() override;

    static QStringList enrollmentPhrases();
    QStringList remainingPhrases(const QDateTime &since = {}) const;

    /// In the background.
    void load();
    /// Answers with the failure, if there is one. Does nothing unless idle.
    [[nodiscard]] std::optional<EnrollmentError> startSample();
    [[nodiscard]] QCoro::Task<Result<VoiceSample, EnrollmentError>> finishSample(QString prompt, Transcribe transcribe);
    void cancelRecording();
    /// Whether every recording is gone. Samples whose recording is not stay in the profile.
    QCoro::Task<bool> deleteAll();

private:
    QCoro::Task<Result<VoiceSample, EnrollmentError>> storeSample(QString prompt, Transcribe transcribe);
    void publishChanged(const VoiceProfile &profile);
    void becomeIdle();

    std::unique_ptr<AudioCaptureService> m_audio;
    QDateTime m_recordStarted;
    StopScope m_load;
    StopScope m_life;
};
