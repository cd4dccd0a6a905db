/*
 * Turns recordings into text through a Python worker that keeps one model loaded between requests.
 * `transcribe` checks what is missing, acquires the worker, converts the recording, lets `hear`
 * start the worker if need be and send the request, then releases the worker and removes the
 * converted copy. `warm` goes the same way, but stops once the worker has started. An acquired
 * worker is released with its epoch unless the service has ended meanwhile. `m_loadedModel` means
 * something only while the worker is ready.
 */
#include "Voice/Engines/Parakeet/ParakeetService.h"

#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Voice/Engines/EngineRecording.h"
#include "Voice/Engines/Parakeet/ParakeetError.h"
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"
#include "Voice/Engines/Worker/STTWorkerFailurePolicy.h"
#include "Voice/Engines/Worker/STTWorkerProtocol.h"

#include <QFile>

using namespace Qt::StringLiterals;

static QProcessEnvironment workerEnvironment(ParakeetModel model)
{
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"PARAKEET_MODEL"_s, "nemo-parakeet-"_L1 + Cases::rawValue(model));
    environment.insert(u"PARAKEET_QUANT"_s, u"int8"_s);
    environment.insert(u"PYTHONUNBUFFERED"_s, u"1"_s);
    // A cache folder that the user has set is kept. Otherwise it is one of the two places that
    // `ParakeetRuntime` searches for models: the one in the home folder if it exists, else the
    // engine's own.
    if (environment.value(u"HF_HOME"_s).isEmpty()) {
        const QString own = Platform::current().folders.home + "/models/huggingface"_L1;
        environment.insert(u"HF_HOME"_s, QFile::exists(own) ? own : ParakeetRuntime::engineFolder() + "/hf-cache"_L1);
    }
    // Added only if the engine's own folder holds an .onnx file. For a model in a cache, the
    // worker has the name and `HF_HOME` to go by.
    if (const QString folder = ParakeetRuntime::modelDir(model); ParakeetRuntime::holdsModel(folder))
        environment.insert(u"PARAKEET_MODEL_PATH"_s, folder);
    return environment;
}

// Looks at the disk, so it runs in the background. Empty if the runtime is missing; with a launch
// override the runtime isn't looked for, but the worker still gets the model's environment.
static std::optional<PersistentWorker::Spec> workerSpec(ParakeetModel model,
                                                        const std::optional<STTWorkerLaunch> &launch)
{
    if (launch)
        return PersistentWorker::Spec{launch->executable, launch->arguments, workerEnvironment(model)};
    ParakeetRuntime::ensureWorkerInstalled();
    if (!ParakeetRuntime::isRuntimeInstalled())
        return std::nullopt;
    return PersistentWorker::Spec{
        ParakeetRuntime::python(), {ParakeetRuntime::workerScript()}, workerEnvironment(model)};
}

static QCoro::Task<Result<QString, SpeechError>> ensureWav(QString path, std::stop_token stop)
{
    const QString name = Paths::lastComponent(path);
    // Such a name marks a recording that needs no conversion: "tarrowind-16k-1.wav" is returned as
    // it is, "note.wav" is converted.
    if (name.startsWith("tarrowind-16k-"_L1) && name.endsWith(".wav"_L1))
        co_return path;
    co_return co_await EngineRecording::convert(path, stop);
}

ParakeetService::ParakeetService(STTWorkerOptions options)
    : m_launchOverride(std::move(options.launchOverride)),
      m_worker(options.idleSeconds, options.requestTimeout, ParakeetError::timeout)
{
}

ParakeetService &ParakeetService::shared()
{
    return Platform::current().shared<ParakeetService>();
}

QCoro::Task<std::optional<SpeechError>> ParakeetService::whatIsMissing(ParakeetModel model) const
{
    // With an override neither runtime nor model is looked for, so the engine counts as ready.
    if (m_launchOverride)
        co_return std::nullopt;
    // Captures the model but not the service, which may end while the disk is read.
    co_return co_await Background::ResultOf([model]() -> std::optional<SpeechError> {
        if (!ParakeetRuntime::isRuntimeInstalled())
            return ParakeetError::runtimeMissing;
        if (!ParakeetRuntime::isModelReady(model))
            return ParakeetError::modelMissing;
        return std::nullopt;
    });
}

QCoro::Task<ModelReadyStatus> ParakeetService::ensureReady(ParakeetModel model) const
{
    if (const auto missing = co_await whatIsMissing(model))
        co_return {false, missing->sentence};
    co_return {true, Cases::label(model) + u" installed — loads on use"_s};
}

QCoro::Task<> ParakeetService::warm(ParakeetModel model)
{
    // Copied before the first wait, so that it can be asked later without touching the service.
    const std::stop_token life = m_life.token();
    if (co_await whatIsMissing(model) || life.stop_requested())
        co_return;
    // Without an epoch the worker was not acquired, and there is nothing to release.
    const auto epoch = co_await m_worker.acquire({});
    if (!epoch)
        co_return;
    const auto failure = co_await ensureWorker(model, {});
    // Must come before the worker is touched: if the service has ended, `m_worker` has gone with
    // it.
    if (life.stop_requested())
        co_return;
    if (failure) {
        // Before the release, so that the next one to acquire the worker doesn't find a failed
        // start.
        m_worker.shutdown();
        log(u"[Parakeet] warm failed: "_s + failure->sentence);
    }
    m_worker.release(*epoch);
}

QCoro::Task<Transcription> ParakeetService::transcribe(QString audioPath, ParakeetModel model, DictationMode mode,
                                                       std::stop_token stop)
{
    if (mode == DictationMode::Translate)
        co_return ParakeetError::translateUnsupported;

    const std::stop_token life = m_life.token();
    if (const auto missing = co_await whatIsMissing(model))
        co_return *missing;
    if (life.stop_requested())
        co_return SpeechError::cancelled();
    // `stop` also ends the wait for a worker that is busy with another request.
    const auto epoch = co_await m_worker.acquire(stop);
    if (!epoch)
        co_return SpeechError::cancelled();

    // Converted only after the worker is acquired, so requests that still wait leave no copies on
    // the disk.
    const auto wav = co_await ensureWav(audioPath, stop);
    // The error of the conversion, or "cancelled", which stands if the service ended during the
    // conversion.
    Transcription heard = wav ? SpeechError::cancelled() : wav.error();
    if (wav && !life.stop_requested())
        heard = co_await hear(*wav, model, stop);
    // The policy decides which errors cost the worker its process; after others it stays loaded
    // for the next request. Shutting down comes before releasing, as in `warm`.
    if (!life.stop_requested()) {
        if (!heard && STTWorkerFailurePolicy::shouldShutdown(heard.error()))
            m_worker.shutdown();
        m_worker.release(*epoch);
    }
    // Uses no members, so the copy is removed even if the service has ended. The original path
    // goes along so that a recording that was not converted is kept.
    if (wav)
        co_await EngineRecording::discard(*wav, audioPath);
    co_return heard;
}

QCoro::Task<Transcription> ParakeetService::hear(QString wavPath, ParakeetModel model, std::stop_token stop)
{
    const std::stop_token life = m_life.token();
    const auto failure = co_await ensureWorker(model, stop);
    // An error from the start is passed on as it is; "cancelled" stands in only if there was none.
    if (failure || life.stop_requested())
        co_return failure.value_or(SpeechError::cancelled());
    const auto reply = co_await m_worker.request(STTWorkerProtocol::request(wavPath), stop);
    co_return STTWorkerProtocol::transcript(reply, ParakeetError::emptyOutput);
}

QCoro::Task<std::optional<SpeechError>> ParakeetService::ensureWorker(ParakeetModel model, std::stop_token stop)
{
    // The model is set by the environment when the process starts, so changing from v2 to v3 needs
    // a new start.
    if (m_worker.isReady() && m_loadedModel == model)
        co_return std::nullopt;

    const std::stop_token life = m_life.token();
    // The override is copied into the task, which therefore doesn't read members from another
    // thread.
    const auto spec =
        co_await Background::ResultOf([model, launch = m_launchOverride] { return workerSpec(model, launch); });
    if (life.stop_requested())
        co_return SpeechError::cancelled();
    if (!spec)
        co_return ParakeetError::runtimeMissing;

    // Cleared before the start: if that fails, no earlier model may pass for the loaded one.
    m_loadedModel.reset();
    const auto failure = co_await m_worker.start(*spec, STTWorkerProtocol::readyTimeout, stop);
    if (!failure)
        m_loadedModel = model;
    co_return failure;
}
