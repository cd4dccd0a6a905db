#pragma once

#include "Platform/Facilities/Clock.h"
#include "Platform/Storage/TraceFile.h"

#include <span>
#include <vector>

/// Turns what the microphone hears into 16-bit samples at 24 kHz of an even loudness, on a thread of its own.
class ZuveZurezMicPipe
{
public:
    struct Format
    {
        double sourceSampleRate;
        float maxGain;
        float targetPeak;
    };

    explicit ZuveZurezMicPipe(const Clock &clock);

    // These two wait for what was enqueued before, so no callback may use them.
    void configure(Format format);
    void reset();
    /// From any thread.
    void enqueue(std::vector<float> samples);

    static float pcmEnergy(QByteArrayView pcm);
    static float pcmPeak(QByteArrayView pcm);

    // Set before the first samples; called on the pipe's thread.
    /// True if the chunk was sent: only then is lasting silence worth a warning.
    std::function<bool(const QByteArray &chunk)> onSend;
    std::function<void(float level)> onLevel;
    std::function<void(const QString &warning)> onStatus;

private:
    void runAndWait(const std::function<void()> &work);
    void process(const std::vector<float> &samples);
    std::vector<float> resampleTo24k(const std::vector<float> &samples);
    void adaptGain(float rawPeak, float resampledPeak);
    void noteStatus(float rawPeak, float rms, float peak, bool isHeard);
    void log(const QString &message);

    const Clock &m_clock;
    TraceFile m_logFile;
    Format m_format{48000, 12, 0.4f};
    bool m_active = false;
    float m_micGain = 4;
    quint64 m_framesSent = 0;
    quint64 m_bytesSent = 0;
    quint64 m_tapCount = 0;
    int m_silentStreak = 0;
    bool m_warnedSilent = false;
    std::optional<Clock::Duration> m_lastStatusAt;
    std::vector<float> m_resampleCarry;
    QThreadPool m_queue; ///< declared last: its end waits for work that uses the members above
};
