/*
 * Runs one microphone capture at a time and turns it into a WAV file. `start` checks the
 * permission and opens the input, whose thread then appends samples to `m_recording` under
 * `m_sampleLock` and feeds live recognition if there is one. Callbacks reach the main thread
 * through `post`, which drops them once their capture's token is stopped. Each way of ending goes
 * through `finish`, which closes the input, takes the recording out and leaves the service idle;
 * `stop` and `stopForTalk` then have `write` resample and save it in the background.
 */
#include "Voice/Hearing/AudioCaptureService.h"

#include "Perf/PerfJourney.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Microphone.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Facilities/SystemSpeech.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Voice/Hearing/DictationPCMWav.h"

#include <QDir>
#include <QScopeGuard>
#include <QUuid>

#include <cmath>

using namespace Qt::StringLiterals;

static constexpr int fileRate = 16000;
static constexpr double padSeconds = 0.08;
static constexpr double shortestSeconds = 0.1;
static constexpr double mostMissing = 1; ///< in seconds
/// The share of a recording that may be lost on a busy machine, or by clocks that differ.
static constexpr double usualLoss = 0.01;

static QString word(bool truth)
{
    return truth ? u"true"_s : u"false"_s;
}

AudioCaptureService::AudioCaptureService(Platform &platform) : m_platform(platform) {}

AudioCaptureService::~AudioCaptureService()
{
    // The input must close here: members are destroyed in reverse order, so the lock and the
    // recording would go before `m_input`, while the audio thread might still use them.
    cancel();
}

Result<std::monostate, AudioCaptureError> AudioCaptureService::start(const Options &options)
{
    const auto endJourney = qScopeGuard([] { PerfJourney::end(PerfJourney::ID::TalkArm); });
    // A second start reports success but leaves the running capture, its options and its trace as
    // they are.
    if (!isIdle())
        return std::monostate();

    m_onLost = options.onLost;
    // Must come before the first mark, as the trace ignores marks until it has begun. Without a
    // key press, times count from now.
    startupTrace.begin(options.pressedAt.value_or(uptime()));
    startupTrace.mark("captureCalledMs"_L1, uptime());
    auto error = ensureMicrophonePermission();
    if (!error) {
        startupTrace.mark("permissionCheckedMs"_L1, uptime());
        m_state = CaptureState::Starting;
        error = primeEngine(options.voiceIsolation);
    }
    if (error) {
        // Brings the state back to idle and stops the token, also when the input was never opened.
        cancel();
        return *error;
    }

    m_state = CaptureState::Running;
    startupTrace.mark("engineStartedMs"_L1, uptime());
    if (options.livePartials)
        beginLiveSpeech(options.speechLocale);
    m_startedAt = uptime();
    log(u"[Audio] capture start state=running(voiceIsolation: %1) engine=true sr=%2"_s.arg(word(options.voiceIsolation))
            .arg(int(m_input->sampleRate())));
    return std::monostate();
}

// Never waits for the user's answer: an undecided permission is requested and the start fails as
// pending, so the capture has to be started again afterwards.
std::optional<AudioCaptureError> AudioCaptureService::ensureMicrophonePermission()
{
    Permissions &permissions = *m_platform.permissions;
    // An absent device is no refusal: it is looked for again.
    if (permissions.isGranted(Permission::Microphone) || m_platform.microphone->isKnownToBeAbsent())
        return std::nullopt;
    if (!permissions.isUndecided(Permission::Microphone))
        return AudioCaptureError{AudioCaptureError::PermissionDenied};
    permissions.request(Permission::Microphone);
    return AudioCaptureError{AudioCaptureError::PermissionPending};
}

std::optional<AudioCaptureError> AudioCaptureService::primeEngine(bool voiceIsolation)
{
    // Both callbacks below carry this token, so that whatever they queue can be told from the
    // calls of a later capture.
    const std::stop_token capture = m_capture.renew();
    Microphone::Request request{
        .preferredRate = fileRate, // the system resamples with a filter, `downsample` without one
        .voiceIsolation = voiceIsolation,
        .onSamples = [this, capture](std::span<const float> samples) { appendTapBuffer(samples, capture); },
        .onLost = [this, capture](const QString &reason) { noteLost(reason, capture); }};
    startupTrace.mark("inputConfiguredMs"_L1, uptime());

    auto opened = m_platform.microphone->open(std::move(request));
    if (!opened && opened.error().kind == MicrophoneError::NoDevice)
        return AudioCaptureError{AudioCaptureError::NoInputDevice};
    if (!opened)
        return AudioCaptureError{AudioCaptureError::EngineFailed, opened.error().sentence};
    m_input = *std::move(opened);
    startupTrace.mark("tapInstalledMs"_L1, uptime());
    log(u"[Audio] primed isolation=%1 sr=%2"_s.arg(word(voiceIsolation)).arg(int(m_input->sampleRate())));

    // The audio thread may be delivering samples already. They can be stored before the rate is
    // known, because the rate is first needed by live recognition, which begins later, and by
    // `finish`.
    const std::scoped_lock locked(m_sampleLock);
    m_recording.sampleRate = m_input->sampleRate();
    return std::nullopt;
}

void AudioCaptureService::appendTapBuffer(std::span<const float> samples, const std::stop_token &capture)
{
    if (samples.empty())
        return;
    // The peak is found before the lock is taken, to hold it for less time.
    float peak = 0;
    for (const float sample : samples)
        peak = std::max(peak, std::abs(sample));
    {
        const std::scoped_lock locked(m_sampleLock);
        // Marks the arrival of the first samples, even if they are silent. `finish` uses it to
        // leave the device's warm-up out of the missing time.
        if (m_recording.samples.empty())
            m_recording.firstSoundAt = uptime();
        m_recording.samples.insert(m_recording.samples.end(), samples.begin(), samples.end());
        m_recording.peak = std::max(m_recording.peak, peak);
        feedLiveSpeech(samples);
    }
    if (startupTrace.firstBuffer(uptime()))
        post(capture, onCaptureReady);
    // The level is the peak times four, capped at 1: a peak of 0.1 gives 0.4, and 0.25 or more
    // gives 1.
    post(capture, onLevel, std::min(peak * 4, 1.f));
}

void AudioCaptureService::noteLost(const QString &reason, const std::stop_token &capture)
{
    log(u"[Audio] capture interrupted: "_s + reason);
    const AudioCaptureError error{AudioCaptureError::EngineFailed, reason};
    const std::scoped_lock locked(m_sampleLock);
    // Kept with the samples so that `finish` does not replace the reason with a guess of its own.
    // The state stays as it is until the capture is ended.
    m_recording.interruption = error;
    post(capture, onInterrupted, error);
    post(capture, m_onLost, reason);
}

void AudioCaptureService::beginLiveSpeech(const QString &locale)
{
    if (!m_platform.permissions->isGranted(Permission::SpeechRecognition))
        return;
    SystemSpeech &speech = *m_platform.systemSpeech;
    auto recognition = speech.listen({locale, u"en-US"_s, speech.defaultLocale()},
                                     [this, capture = m_capture.token()](const QString &text) {
                                         if (!text.isEmpty())
                                             post(capture, onPartial, text);
                                     });
    // Recognition is set up outside the lock, so the audio thread need not wait for it. Storing it
    // and feeding the samples so far under one lock means that the next buffer follows directly,
    // with no gap and no repetition.
    const std::scoped_lock locked(m_sampleLock);
    m_recognition = std::move(recognition);
    feedLiveSpeech(m_recording.samples);
}

// The caller must hold `m_sampleLock`, which also keeps the buffers in order. Does nothing without
// a recognition.
void AudioCaptureService::feedLiveSpeech(std::span<const float> samples)
{
    if (m_recognition && !samples.empty())
        m_recognition->append(DictationPCMWav::downsample(samples, m_recording.sampleRate, SystemSpeech::sampleRate));
}

template<typename Callback, typename... Arguments>
void AudioCaptureService::post(const std::stop_token &capture, const Callback &member, Arguments... arguments)
{
    // Holds the callback by reference, so it must be a member of this object, but copies the
    // arguments, which may be gone when the call runs. The token is checked at that time, on the
    // same thread that ends captures, so a call still queued then is dropped.
    const auto call = [capture, &member, arguments...] {
        // a copy, since the callback may replace itself
        if (const Callback callback = member; callback && !capture.stop_requested())
            callback(arguments...);
    };
    QMetaObject::invokeMethod(this, call, Qt::QueuedConnection);
}

// May be called in any state; when idle it gives an empty recording. The input has to go first,
// since its thread uses the recognition and the recording.
AudioCaptureService::Recording AudioCaptureService::finish()
{
    startupTrace.deactivate();
    m_input.reset(); // ends the audio thread's calls, so that the rest needs no lock
    m_recognition.reset();
    m_capture.stop();
    Recording recording = std::exchange(m_recording, {});
    // A start that failed was never running, so its elapsed time stays 0 and no loss is reported
    // for it.
    if (std::exchange(m_state, CaptureState::Idle) == CaptureState::Running)
        recording.elapsed = uptime() - m_startedAt;
    const double heard = recording.samples.empty() ? 0 : double(recording.samples.size()) / recording.sampleRate;
    // With 5 s elapsed, first samples 4.5 s ago and 3 s heard, 1.5 s are missing. The limit is 1 +
    // 3 * 0.01 = 1.03 s, so the recording counts as interrupted. Without samples `firstSoundAt` is
    // 0, and the elapsed time normally decides.
    const double missing = std::min(recording.elapsed, uptime() - recording.firstSoundAt) - heard;
    if (missing >= mostMissing + heard * usualLoss && !recording.interruption) { // samples arrive even in silence
        recording.interruption = {AudioCaptureError::EngineFailed,
                                  recording.samples.empty() ? u"No sound came from the microphone"_s
                                                            : u"The microphone stopped in the middle"_s};
    }
    return recording;
}

// Takes its arguments by value: they live in the coroutine while the background work refers to
// them. Being static, it does not depend on the service during the wait.
QCoro::Task<AudioCaptureService::Export> AudioCaptureService::write(Recording recording, QString pathPrefix)
{
    // The random name keeps recordings apart; the callers' prefixes must match the patterns in
    // `removeLeftovers`.
    const QString path = pathPrefix + QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper() + ".wav"_L1;
    const auto writeFile = [&]() -> Export {
        const auto &[samples, rate, peak, elapsed, firstSoundAt, interruption] = recording;
        const std::vector<float> resampled = DictationPCMWav::downsample(samples, rate, fileRate);
        if (const auto written = DictationPCMWav::write(resampled, fileRate, path, padSeconds, padSeconds); !written)
            return written.error();
        const qsizetype native = std::ssize(samples);
        // Counts and length are taken without the padding: 48000 samples at 48 kHz give 16000 and
        // 1 s, though the file lasts 1.16 s.
        return TalkCaptureExport{path,   std::ssize(resampled),
                                 native, double(native) / rate,
                                 peak,   interruption ? interruption->message : QString()};
    };
    co_return co_await Background::ResultOf(writeFile);
}

QCoro::Task<AudioCaptureService::Export> AudioCaptureService::stop()
{
    if (isIdle())
        co_return AudioCaptureError{AudioCaptureError::EngineFailed, u"Not recording"_s};

    Recording recording = finish();
    const qsizetype native = std::ssize(recording.samples);
    // Too short only if both measures say so: at 48 kHz, under 0.1 s elapsed and fewer than 4800
    // samples. A known interruption explains more than either error and goes first.
    if (recording.elapsed < shortestSeconds && native < qsizetype(recording.sampleRate * shortestSeconds))
        co_return recording.interruption.value_or(AudioCaptureError{AudioCaptureError::TooShort});
    if (recording.peak < TalkCaptureExport::faintestPeak)
        co_return recording.interruption.value_or(AudioCaptureError{AudioCaptureError::Silent});

    // Read now, because the recording is moved away in the next statement.
    const int rate = int(recording.sampleRate);
    const auto written = co_await write(std::move(recording), m_platform.folders.temporary + "/tarrowind-16k-"_L1);
    if (written) {
        log(QString::asprintf("[Audio] wrote %lld frames @ 16k from %lld@%d peak=%.3f", written->sampleCount16k, native,
                              rate, written->peak));
    }
    co_return written;
}

QCoro::Task<std::optional<TalkCaptureExport>> AudioCaptureService::stopForTalk()
{
    Recording recording = finish();
    const qsizetype native = std::ssize(recording.samples);
    // Covers a call while idle too. Below this point the rate is divided by, so it must be
    // positive.
    if (native == 0 || recording.sampleRate <= 0) {
        log(QString::asprintf("[Audio] Talk export empty peak=%.4f sec=%.2f", recording.peak, recording.elapsed));
        if (recording.interruption)
            co_return TalkCaptureExport{.interruption = recording.interruption->message};
        co_return std::nullopt;
    }

    const int rate = int(recording.sampleRate);
    const auto written = co_await write(std::move(recording), m_platform.folders.temporary + "/bh-talk-16k-"_L1);
    if (!written) {
        log(u"[Audio] Talk WAV write failed: "_s + written.error().errorDescription());
        // A failed write still gives an export, with an empty path and the reason, so callers must
        // look at `url` before using the file.
        co_return TalkCaptureExport{.interruption = written.error().errorDescription()};
    }
    log(QString::asprintf("[Audio] Talk export %lld @16k from %lld@%d peak=%.3f sec=%.2f", written->sampleCount16k,
                          native, rate, written->peak, written->seconds));
    co_return *written;
}

void AudioCaptureService::cancel()
{
    finish();
}

void AudioCaptureService::removeRecording(const QString &path)
{
    if (!path.isEmpty())
        QThreadPool::globalInstance()->start([path] { QFile::remove(path); });
}

void AudioCaptureService::removeLeftovers(const QString &temporaryFolder)
{
    // The time is taken before the task is queued, so recordings that this run makes later are
    // newer and survive.
    QThreadPool::globalInstance()->start([temporaryFolder, start = QDateTime::currentDateTimeUtc()] {
        const QStringList names{u"tarrowind-16k-*"_s, u"bh-talk-16k-*"_s, u"bh-ptt-*"_s, u"tarrowind-out-*"_s,
                                u"bh-stt-bench-*"_s};
        for (const QFileInfo &file : QDir(temporaryFolder).entryInfoList(names, QDir::Files)) {
            if (file.lastModified() < start)
                QFile::remove(file.filePath());
        }
    });
}

double AudioCaptureService::uptime() const
{
    return std::chrono::duration<double>(m_platform.clock->elapsed()).count();
}
