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
    /// Transcribes a WAV file; none if that fails.
    using Transcribe = std::function<QCoro::Task<std::optional<QString>>(QString wavPath, std::stop_token stop)>;

    PUBLISHED(VoiceProfile, profile, setProfile) ///< empty until `load` has been called
    PUBLISHED(Phase, phase, setPhase, Phase::Idle)
    PUBLISHED_OPTIONAL(QString, lastError, setLastError)
    PUBLISHED(float, liveLevel, setLiveLevel)

    static VoiceEnrollmentService &shared();
    VoiceEnrollmentService();
    ~VoiceEnrollmentService() override;

    static QStringList enrollmentPhrases();
    QStringList remainingPhrases(const QDateTime &since = {}) const;

    /// Reads the profile in the background.
    void load();
    /// Answers with the failure, if there is one. Does nothing unless idle.
    [[nodiscard]] std::optional<EnrollmentError> startSample();
    [[nodiscard]] QCoro::Task<Result<VoiceSample, EnrollmentError>> finishSample(QString prompt, Transcribe transcribe);
    void cancelRecording();
    /// Answers whether every recording is gone. A sample whose recording can't be deleted stays in the profile.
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
