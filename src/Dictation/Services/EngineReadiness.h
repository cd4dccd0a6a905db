#pragma once

#include "Platform/Force.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "Voice/Engines/ModelReadyStatus.h"
#include "Voice/Engines/Whisper/WhisperModel.h"

#include <QCoroTask>

class DictationController;

enum class PromptForPermissions { No, Yes };

/// Whether the chosen engine can transcribe; warms it, and fetches Whisper's models. Its tasks need not be awaited.
class EngineReadiness : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, modelReady, setModelReady)
    PUBLISHED(QString, modelStatus, setModelStatus, QStringLiteral("Checking engine…"))
    PUBLISHED(double, modelDownloadProgress, setModelDownloadProgress)
    PUBLISHED(QString, modelDownloadStatus, setModelDownloadStatus)

public:
    explicit EngineReadiness(DictationController &dictation);

    void bindModelDownload();
    void followInstaller();
    QCoro::Task<> checkAtLaunch();

    QCoro::Task<> refreshModelStatus(PromptForPermissions prompt);
    /// What the engine lacks, as a line for the user.
    const QString &complaint() const { return m_complaint; }
    /// Each does nothing unless its engine is the chosen one.
    QCoro::Task<> warmWhisper();
    QCoro::Task<> warmParakeet();
    /// Warms the chosen engine while the user speaks.
    QCoro::Task<> warmForDictation();

    /// Selects the model when it has arrived, unless the user has selected another meanwhile.
    QCoro::Task<> downloadWhisperModel(WhisperModel model, Force force = Force::No);

private:
    QCoro::Task<> warmChosenEngine();
    void publish(const ModelReadyStatus &readiness);

    DictationController &m_dictation;
    QString m_complaint; ///< the line of the last check, if the engine was not ready
    StopScope m_life;
};
