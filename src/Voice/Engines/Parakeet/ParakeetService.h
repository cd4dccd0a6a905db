#pragma once

#include "Voice/Engines/DictationMode.h"
#include "Voice/Engines/ModelReadyStatus.h"
#include "Voice/Engines/Parakeet/ParakeetModel.h"
#include "Voice/Engines/Worker/PersistentWorker.h"
#include "Voice/Engines/Worker/STTWorkerLaunch.h"

/// The large local models, in a worker that ends when it has not been used for a while. Main thread only.
class ParakeetService : public QObject
{
public:
    explicit ParakeetService(STTWorkerOptions options = {.idleSeconds = std::chrono::seconds(300)});
    static ParakeetService &shared();

    /// Looks whether runtime and model are there, without starting the worker.
    [[nodiscard]] QCoro::Task<ModelReadyStatus> ensureReady(ParakeetModel model) const;
    /// Loads the model ahead of its use, if it is installed. Nobody needs to wait for this.
    QCoro::Task<> warm(ParakeetModel model);
    /// Takes no language: the models tell it from the sound.
    [[nodiscard]] QCoro::Task<Transcription> transcribe(QString audioPath, ParakeetModel model, DictationMode mode,
                                                        std::stop_token stop = {});

private:
    QCoro::Task<std::optional<SpeechError>> whatIsMissing(ParakeetModel model) const;
    QCoro::Task<std::optional<SpeechError>> ensureWorker(ParakeetModel model, std::stop_token stop);
    QCoro::Task<Transcription> hear(QString wavPath, ParakeetModel model, std::stop_token stop);

    const std::optional<STTWorkerLaunch> m_launchOverride;
    PersistentWorker m_worker;
    std::optional<ParakeetModel> m_loadedModel;
    StopScope m_life;
};
