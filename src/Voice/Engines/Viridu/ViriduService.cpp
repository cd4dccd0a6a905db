/*
 * Runs the speech engine in a Python worker that is kept between requests. `transcribe` and `warm`
 * both acquire the worker, let `ensureWorker` start it if it isn't ready, and release it with the
 * epoch they were given. Disk work goes to the background. As the service can end during a wait,
 * the coroutines keep a token of `m_life` and ask it before they go on using members. When a
 * worker has died, `explainEnd` decides whether the installation is to blame.
 */
#include "Voice/Engines/Viridu/ViriduService.h"

#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Voice/Engines/Viridu/ViriduError.h"
#include "Voice/Engines/Viridu/ViriduInstaller.h"
#include "Voice/Engines/Viridu/ViriduRuntime.h"
#include "Voice/Engines/Worker/STTWorkerFailurePolicy.h"
#include "Voice/Engines/Worker/STTWorkerProtocol.h"

using namespace Qt::StringLiterals;

// The comparison is `>=`, so the fourth failed start in a row already counts as never starting.
constexpr int mostFailedStarts = 4;

// Looks at the disk unless there is an override, which is why `ensureWorker` calls it in the
// background.
static std::optional<PersistentWorker::Spec> workerSpec(const std::optional<STTWorkerLaunch> &launchOverride)
{
    if (!launchOverride && !ViriduRuntime::isAvailable())
        return std::nullopt;

    auto environment = QProcessEnvironment::systemEnvironment();
    // Without this Python would hold back what it writes to a pipe, and replies would come late.
    environment.insert(u"PYTHONUNBUFFERED"_s, u"1"_s);
    environment.insert(u"FERMION_CACHE_DIR"_s, ViriduRuntime::root() + "/models"_L1);
    environment.insert(u"HF_HOME"_s, ViriduRuntime::root() + "/hf-cache"_L1);
    // Keeps the Hugging Face library off the network, so the worker uses only what is on disk.
    environment.insert(u"HF_HUB_OFFLINE"_s, u"1"_s);
    environment.insert(u"FERMION_DEVICE"_s, u"mlx"_s);
    const STTWorkerLaunch launch = launchOverride.value_or(
        STTWorkerLaunch{ViriduRuntime::python(), {ViriduRuntime::resource(u"viridu_worker.py"_s)}});
    return PersistentWorker::Spec{launch.executable, launch.arguments, environment};
}

ViriduService::ViriduService(STTWorkerOptions options)
    : m_launchOverride(std::move(options.launchOverride)),
      m_worker(options.idleSeconds, options.requestTimeout, ViriduError::timeout)
{
}

ViriduService &ViriduService::shared()
{
    return Platform::current().shared<ViriduService>();
}

QCoro::Task<Transcription> ViriduService::transcribe(QString audioPath, DictationMode mode, QString language,
                                                     std::stop_token stop)
{
    if (mode == DictationMode::Translate || !Text::isAmong(language.toLower(), {u"en", u"auto", u""}))
        co_return ViriduError::translateUnsupported;

    const std::stop_token life = m_life.token();
    // Asked before the worker is acquired, so that a missing engine is reported without waiting
    // for a turn. `workerSpec` asks again, as the installation may be gone by then.
    if (!m_launchOverride && !co_await Background::ResultOf(&ViriduRuntime::isAvailable))
        co_return ViriduError::runtimeMissing;
    if (life.stop_requested())
        co_return SpeechError::cancelled();
    const auto epoch = co_await m_worker.acquire(stop);
    if (!epoch)
        co_return SpeechError::cancelled();

    const auto failure = co_await ensureWorker(stop);
    if (life.stop_requested())
        co_return SpeechError::cancelled();
    // The cancelled value only fills `reply` when there is no failure; the request then replaces
    // it at once.
    PersistentWorker::Reply reply = failure.value_or(SpeechError::cancelled());
    if (!failure)
        reply = co_await m_worker.request(STTWorkerProtocol::request(audioPath), stop);
    if (life.stop_requested())
        co_return SpeechError::cancelled();

    // A start that works sets the count back to 0, even if the request itself then fails.
    m_failedStarts = failure ? m_failedStarts + 1 : 0;
    Transcription heard = STTWorkerProtocol::transcript(reply, ViriduError::emptyOutput);
    // Read before the shutdown below, so that a worker stopped there on purpose isn't taken for
    // one that died.
    const bool hasDied = !m_worker.isReady();
    if (!heard && STTWorkerFailurePolicy::shouldShutdown(heard.error()))
        m_worker.shutdown();
    // Released before `explainEnd`, which may read the whole model; other requests needn't wait
    // for that.
    m_worker.release(*epoch);
    if (!heard && heard.error().kind == SpeechError::Failed && hasDied && !m_launchOverride)
        heard = co_await explainEnd();
    co_return heard;
}

QCoro::Task<> ViriduService::warm()
{
    const std::stop_token life = m_life.token();
    const auto epoch = co_await m_worker.acquire({});
    if (!epoch)
        co_return;
    const auto failure = co_await ensureWorker({});
    if (life.stop_requested())
        co_return;
    // A missing engine is no news here: warming is tried whether or not it is installed.
    if (failure && failure->kind != SpeechError::RuntimeMissing)
        log(u"[Viridu] warm failed: "_s + failure->sentence);
    m_worker.release(*epoch);
    if (failure && failure->kind == SpeechError::Failed && !m_launchOverride)
        co_await explainEnd();
}

/// Tells why the worker has ended. An odd recording may have stopped it, or memory may be short just now; only if its
/// files are damaged or it never starts is the engine to be installed anew.
QCoro::Task<SpeechError> ViriduService::explainEnd()
{
    const std::stop_token life = m_life.token();
    const bool isDamaged = co_await Background::ResultOf([neverStarts = m_failedStarts >= mostFailedStarts] {
        // After too many failed starts the model isn't read at all, since the verdict is already
        // clear.
        const bool isDamaged = neverStarts || !ViriduRuntime::isModelIntact();
        if (isDamaged)
            ViriduRuntime::forgetInstallation();
        return isDamaged;
    });
    // If the service has ended meanwhile, the installation is still forgotten, but the installer
    // isn't told.
    if (isDamaged && !life.stop_requested())
        ViriduInstaller::shared().noteDamage();
    co_return isDamaged ? ViriduError::damaged : ViriduError::stopped;
}

// Call it only while holding the worker, as both callers do. No value means that the worker is
// ready.
QCoro::Task<std::optional<SpeechError>> ViriduService::ensureWorker(std::stop_token stop)
{
    if (m_worker.isReady())
        co_return std::nullopt;

    const std::stop_token life = m_life.token();
    const auto spec = co_await Background::ResultOf([launch = m_launchOverride] { return workerSpec(launch); });
    if (life.stop_requested())
        co_return SpeechError::cancelled();
    if (!spec)
        co_return ViriduError::runtimeMissing;
    co_return co_await m_worker.start(*spec, STTWorkerProtocol::readyTimeout, stop);
}
