/*
 * Collects microphone samples during a hold of the talk key and exports them as a WAV file.
 * `beginPushToTalk` drops the former sound and, once permission is decided, lets `start` open the
 * input, whose callbacks fill `m_pcm` under its lock. `releaseListening` closes the input before
 * it exports. Two stop scopes mark stale work: `m_press` that of an ended hold, `m_recording` that
 * of a forgotten sound.
 */
#include "Voice/Hearing/VoiceCommandEngine.h"

#include "Perf/PerfJourney.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Microphone.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Voice/Engines/Parakeet/ParakeetSTT.h"
#include "Voice/Engines/Whisper/WhisperSTT.h"
#include "Voice/Hearing/AudioCaptureService.h"

#include <QScopeGuard>

#include <cmath>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static constexpr int recognizerRate = 16000;
static constexpr double shortestSeconds = 0.15;

static bool mayListen(const Platform &platform)
{
    // An absent device is no refusal: it is looked for again.
    return platform.permissions->isGranted(Permission::Microphone) || platform.microphone->isKnownToBeAbsent();
}

VoiceCommandEngine::VoiceCommandEngine(Platform &platform, std::function<void()> warmSTT)
    : m_platform(platform), m_warmSTT(warmSTT ? std::move(warmSTT) : ParakeetSTT::ensureWarm)
{
}

VoiceCommandEngine::~VoiceCommandEngine()
{
    // Members are destroyed in reverse order, so without this the samples and their lock would go
    // before the input whose callbacks use them.
    closeMicrophone();
}

void VoiceCommandEngine::beginPushToTalk()
{
    closeMicrophone();
    forgetSamples();
    m_phase = Phase::Starting;
    m_warmSTT();

    // Taken after `closeMicrophone`, which stops the former press.
    const std::stop_token press = m_press.token();
    if (!m_platform.permissions->isUndecided(Permission::Microphone))
        return start(press);
    m_platform.permissions->request(Permission::Microphone, [this, press] {
        QMetaObject::invokeMethod(QCoreApplication::instance(), [this, press] {
            // The key may have been released while the user was asked. Then nothing opens, and the
            // journey that `start` would end is ended here.
            if (press.stop_requested())
                PerfJourney::end(PerfJourney::ID::TalkArm);
            else
                start(press);
        });
    });
}

void VoiceCommandEngine::start(const std::stop_token &press)
{
    const auto endJourney = qScopeGuard([] { PerfJourney::end(PerfJourney::ID::TalkArm); });
    if (!mayListen(m_platform))
        return fail(u"Microphone access denied"_s);

    const auto heard = [this, press](std::span<const float> samples) {
        appendPCM(samples);
        publishMicLevel(samples, press);
    };
    const auto lost = [this, press](const QString &reason) {
        const auto report = [this, press, reason] {
            if (press.stop_requested())
                return;
            stopCapture();
            fail(reason);
        };
        // Queued, because `stopCapture` destroys the very input that is calling back.
        QMetaObject::invokeMethod(this, report, Qt::QueuedConnection);
    };
    auto opened = m_platform.microphone->open({.preferredRate = recognizerRate, .onSamples = heard, .onLost = lost});
    if (!opened && opened.error().kind == MicrophoneError::NoDevice)
        return fail(u"No microphone input"_s);
    if (!opened) {
        fail(opened.error().sentence);
        return stopCapture();
    }
    m_input = *std::move(opened);
    // 16 kHz is only a preference. The file must carry the input's real rate, or it would play at
    // the wrong speed.
    m_pcmSampleRate = m_input->sampleRate();
    m_phase = Phase::Capturing;
}

void VoiceCommandEngine::fail(const QString &message)
{
    m_phase = Phase::Idle;
    if (onError)
        onError(message);
}

void VoiceCommandEngine::closeMicrophone()
{
    m_phase = Phase::Idle;
    m_input.reset();
    // Makes levels and loss reports that are still queued do nothing.
    m_press.stop();
}

void VoiceCommandEngine::stopCapture()
{
    closeMicrophone();
    if (onMicLevel)
        onMicLevel(0);
}

QCoro::Task<std::optional<QString>> VoiceCommandEngine::releaseListening()
{
    closeMicrophone();
    const std::stop_token recording = m_recording.token();
    const auto path = co_await exportRecording();
    if (!recording.stop_requested())
        lastRecordingURL = path;
    co_return path;
}

QCoro::Task<std::optional<QString>> VoiceCommandEngine::exportRecording()
{
    std::unique_lock locked(m_pcmLock);
    // `QList` shares its data until one side changes, so the lock is held briefly and the file is
    // written without it.
    const QList<float> samples = m_pcm;
    locked.unlock();
    // At 16000 Hz the limit is 2400 samples: 2400 give no file, 2401 do.
    if (samples.size() <= qsizetype(m_pcmSampleRate * shortestSeconds))
        co_return std::nullopt;

    const auto written = co_await Background::ResultOf(
        [samples, rate = m_pcmSampleRate] { return WhisperSTT::writeWAV(samples, rate); });
    if (!written) {
        log(u"[STT] WAV export failed: "_s + written.error().sentence);
        co_return std::nullopt;
    }
    co_return *written;
}

void VoiceCommandEngine::clearRecording()
{
    // Comes first, since `forgetSamples` drops the path.
    AudioCaptureService::removeRecording(lastRecordingURL.value_or(QString()));
    forgetSamples();
}

void VoiceCommandEngine::forgetSamples()
{
    m_recording.stop();
    lastRecordingURL.reset();
    const std::scoped_lock locked(m_pcmLock);
    m_pcm = {};
}

void VoiceCommandEngine::appendPCM(std::span<const float> samples)
{
    const std::scoped_lock locked(m_pcmLock);
    std::ranges::copy(samples, std::back_inserter(m_pcm));
}

void VoiceCommandEngine::publishMicLevel(std::span<const float> samples, const std::stop_token &press)
{
    // One level at most waits for the main thread; blocks that arrive meanwhile are not measured.
    // The test for an empty block comes first, because a flag set for it would never be cleared.
    if (samples.empty() || m_micLevelPublishPending.exchange(true))
        return;
    float peak = 0, squares = 0;
    for (const float sample : samples) {
        peak = std::max(peak, std::abs(sample));
        squares += sample * sample;
    }
    // The louder of two measures, at most 1: a root mean square of 0.05 gives 0.7 and a peak of
    // 0.2 gives 0.44, so the level is 0.7.
    const float level = std::min(std::max(std::sqrt(squares / float(samples.size())) * 14, peak * 2.2f), 1.f);

    const auto publish = [this, press, level, time = m_platform.clock->elapsed()] {
        // Cleared before the tests, so that a dropped level also makes room for the next.
        m_micLevelPublishPending = false;
        // Quiet levels always pass, so that the meter comes to rest at once.
        if (press.stop_requested() || (time - m_lastMicLevelAt < 40ms && level > 0.02f))
            return;
        m_lastMicLevelAt = time;
        if (onMicLevel)
            onMicLevel(level);
    };
    QMetaObject::invokeMethod(this, publish, Qt::QueuedConnection);
}
