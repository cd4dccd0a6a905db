#pragma once

#include "Platform/Force.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"
#include "Voice/Engines/SpeechError.h"
#include "Voice/Engines/Whisper/DownloadState.h"

#include <QCoroTask>

/// Fetches Whisper models, one at a time, and puts a file in its place only after it has been checked.
class ModelDownloadService : public QObject
{
    Q_OBJECT
    PUBLISHED(DownloadState, state, setState)

public:
    struct Source
    {
        QUrl url;
        qint64 bytes;
        QByteArray sha256;
    };
    static Source catalog(WhisperModel model);

    explicit ModelDownloadService(std::function<Source(WhisperModel)> source = catalog);
    static ModelDownloadService &shared();

    /// Answers with the failure, if there is one. Unless forced, a model that is on disk is not fetched again.
    [[nodiscard]] QCoro::Task<std::optional<SpeechError>> download(WhisperModel model, Force force = Force::No,
                                                                   std::stop_token stop = {});
    /// Cancels the download with that token, and no other.
    void cancelDownload(QUuid token);

    static QString modelsDirectory();
    static QString legacyModelsDirectory();
    static QString modelsDirectoryDisplayPath();
    // These two look at the disk: not for the main thread.
    static bool isDownloaded(WhisperModel model);
    static std::optional<QString> resolvedModelPath(WhisperModel model);

private:
    QCoro::Task<std::optional<SpeechError>> fetch(WhisperModel model, QUuid token, std::stop_token run);

    const std::function<Source(WhisperModel)> m_source;
    StopScope m_run;
    StopScope m_life;
};
