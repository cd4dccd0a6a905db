/*
 * Resamples microphone buffers to 24 kHz, evens out their loudness and hands them on as
 * little-endian 16-bit PCM. `enqueue` puts each buffer on a queue of one thread, where `process`
 * resamples, adapts the gain, measures, sends and reports in turn. `configure` and `reset` run on
 * the same queue, so the state needs no lock and they take effect between buffers. Buffers
 * processed before the first `configure` or after `reset` are dropped.
 */
#include "Voice/Realtime/ZuveZurezMicPipe.h"

#include "Platform/Log.h"

#include <QtEndian>

#include <cmath>
#include <future>
#include <numeric>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr double uplinkRate = 24000;

static float peakOf(std::span<const float> samples)
{
    float peak = 0;
    for (const float sample : samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

static std::vector<float> samplesOf(QByteArrayView pcm)
{
    std::vector<float> samples(size_t(pcm.size() / 2));
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = float(qFromLittleEndian<qint16>(pcm.data() + 2 * i)) / 32768;
    return samples;
}

static QByteArray pcmOf(std::span<const float> samples, float gain)
{
    QByteArray pcm(qsizetype(samples.size()) * 2, Qt::Uninitialized);
    for (size_t i = 0; i < samples.size(); ++i) {
        const float louder = samples[i] * gain;
        // Converting NaN to an integer is undefined, so it becomes 0. Louder sound is cut off at
        // full scale: 0.5 at gain 4 would be 2, is clamped to 1 and stored as 32767.
        qToLittleEndian(qint16(std::isnan(louder) ? 0 : std::clamp(louder, -1.f, 1.f) * 32767), pcm.data() + 2 * i);
    }
    return pcm;
}

ZuveZurezMicPipe::ZuveZurezMicPipe(const Clock &clock)
    : m_clock(clock), m_logFile(u"/tmp/brillhaven-zuvezurez-mic.log"_s)
{
    m_queue.setMaxThreadCount(1);
}

void ZuveZurezMicPipe::runAndWait(const std::function<void()> &work)
{
    // Shared, since a packaged task can't be copied, while the function that holds it may have to
    // be.
    const auto task = std::make_shared<std::packaged_task<void()>>(work);
    const std::future<void> done = task->get_future();
    m_queue.start([task] { (*task)(); });
    // With one thread in the queue, a wait from that thread itself would never end.
    done.wait();
}

void ZuveZurezMicPipe::configure(Format format)
{
    runAndWait([this, format] {
        // `maxGain` must not fall below 1.5, the lower limit to which `adaptGain` clamps the
        // wanted gain, as `std::clamp` needs its limits in order.
        m_format = {std::max(format.sourceSampleRate, 8000.0), std::clamp(format.maxGain, 1.5f, 16.f),
                    std::clamp(format.targetPeak, 0.1f, 0.6f)};
        m_active = true;
        m_micGain = std::min(m_format.maxGain, 4.f);
        m_framesSent = m_bytesSent = m_tapCount = 0;
        m_silentStreak = 0;
        m_warnedSilent = false;
        m_resampleCarry.clear();
        log(QString::asprintf("configure active=true sr=%.0f aec=false gain=%.1f maxGain=%.1f",
                              m_format.sourceSampleRate, m_micGain, m_format.maxGain));
    });
}

void ZuveZurezMicPipe::reset()
{
    runAndWait([this] {
        m_active = false;
        m_resampleCarry.clear();
        log(u"reset frames=%1 bytes=%2 silentStreak=%3"_s.arg(m_framesSent).arg(m_bytesSent).arg(m_silentStreak));
    });
}

void ZuveZurezMicPipe::enqueue(std::vector<float> samples)
{
    if (!samples.empty())
        m_queue.start([this, samples = std::move(samples)] { process(samples); });
}

void ZuveZurezMicPipe::process(const std::vector<float> &samples)
{
    ++m_tapCount;
    if (!m_active) {
        if (m_tapCount % 50 == 1)
            log(u"drop: inactive tap#%1"_s.arg(m_tapCount));
        return;
    }
    const std::vector<float> resampled = resampleTo24k(samples);
    if (resampled.empty())
        return;
    const float rawPeak = peakOf(samples);
    adaptGain(rawPeak, peakOf(resampled));

    const QByteArray chunk = pcmOf(resampled, m_micGain);
    const float rms = pcmEnergy(chunk);
    const float peak = pcmPeak(chunk);
    if (onLevel)
        onLevel(std::min(std::max(rms * 14, peak), 1.f));
    m_silentStreak = rms > 0.006f || peak > 0.03f ? 0 : m_silentStreak + 1;
    ++m_framesSent;
    m_bytesSent += quint64(chunk.size());
    noteStatus(rawPeak, rms, peak, onSend && onSend(chunk));
}

std::vector<float> ZuveZurezMicPipe::resampleTo24k(const std::vector<float> &samples)
{
    if (std::abs(m_format.sourceSampleRate - uplinkRate) < 1)
        return samples;
    std::vector<float> &working = m_resampleCarry;
    working.insert(working.end(), samples.begin(), samples.end());

    const double step = m_format.sourceSampleRate / uplinkRate;
    // `working` must not be empty, or the subtraction would wrap around; `enqueue` sees to that by
    // refusing empty buffers. At 48000 Hz the step is 2: of 5 samples, positions 0 and 2 give the
    // output, four are erased, and the fifth waits for the next buffer.
    std::vector<float> output(size_t(double(working.size() - 1) / step));
    double position = 0;
    for (float &sample : output) {
        const auto i = size_t(position);
        const auto rest = float(position - double(i));
        sample = i + 1 < working.size() ? (1 - rest) * working[i] + rest * working[i + 1] : working.back();
        position += step;
    }
    working.erase(working.begin(), working.begin() + ptrdiff_t(std::min(size_t(position), working.size())));
    return output;
}

void ZuveZurezMicPipe::adaptGain(float rawPeak, float resampledPeak)
{
    // Near silence the gain sinks towards 1, so that it doesn't raise the noise. Otherwise it goes
    // 15 % of the way to the wanted gain: with target 0.32 and peak 0.08 that is 4, so a gain of 2
    // becomes 0.85 * 2 + 0.15 * 4 = 2.3.
    if (rawPeak < 0.004f && resampledPeak < 0.006f)
        m_micGain = std::max(m_micGain * 0.88f, 1.f);
    else if (resampledPeak > 0.0005f)
        m_micGain = 0.85f * m_micGain + 0.15f * std::clamp(m_format.targetPeak / resampledPeak, 1.5f, m_format.maxGain);
}

void ZuveZurezMicPipe::noteStatus(float rawPeak, float rms, float peak, bool isHeard)
{
    const Clock::Duration now = m_clock.elapsed();
    if (m_lastStatusAt && now - *m_lastStatusAt < 3s)
        return;
    m_lastStatusAt = now;
    log(QString::asprintf("Mic uplink rawPeak=%.3f rms=%.3f peak=%.2f gain=%.1fx frames=%llu", rawPeak, rms, peak,
                          m_micGain, m_framesSent));
    // The streak equals the frame count only if each chunk since `configure` was quiet.
    const bool isPause = quint64(m_silentStreak) < m_framesSent; // in a pause, some devices suppress all noise
    // The flag comes last in the condition, so it is set only when the warning is really due, once
    // for each `configure`.
    if (!isHeard || isPause || m_framesSent < 41 || rawPeak >= 0.001f || peak >= 0.01f
        || std::exchange(m_warnedSilent, true))
        return;
    const QString warning = u"Mic is silent — close other apps using the mic, check the desktop's sound settings"_s;
    log(warning);
    if (onStatus)
        onStatus(warning);
}

float ZuveZurezMicPipe::pcmEnergy(QByteArrayView pcm)
{
    if (pcm.size() < 4)
        return 0;
    const std::vector<float> samples = samplesOf(pcm);
    return std::sqrt(std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.f) / float(samples.size()));
}

float ZuveZurezMicPipe::pcmPeak(QByteArrayView pcm)
{
    return peakOf(samplesOf(pcm));
}

void ZuveZurezMicPipe::log(const QString &message)
{
    ::log(u"[ZuveZurez] "_s + message);
    m_logFile.append(m_clock.now().toString(Qt::ISODate) + u' ' + message);
}
