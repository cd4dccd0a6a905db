#pragma once

#include "Voice/Engines/DictationMode.h"
#include "Voice/Engines/Worker/PersistentWorker.h"
#include "Voice/Engines/Worker/STTWorkerLaunch.h"

/// The default speech engine: English, on this machine, in a worker that stays warm. Main thread only.
class ViriduService
{
public:
    explicit ViriduService(STTWorkerOptions options = {});
    static ViriduService &shared();

    [[nodiscard]] QCoro::Task<Transcription> transcribe(QString audioPath, DictationMode mode, QString language,
                                                        std::stop_token stop = {});
    /// Starts the worker ahead of its use, if the engine is installed. Nobody needs to wait for this.
    QCoro::Task<> warm();

private:
    QCoro::Task<std::optional<SpeechError>> ensureWorker(std::stop_token stop);
    QCoro::Task<SpeechError> explainEnd();

    const std::optional<STTWorkerLaunch> m_launchOverride;
    PersistentWorker m_worker;
    int m_failedStarts = 0; ///< in a row, not counting those of `warm`
    StopScope m_life;
};
