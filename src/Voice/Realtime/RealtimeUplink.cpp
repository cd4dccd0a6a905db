/*
 * Gathers the microphone's samples into larger buffers, lets the pipe turn them into PCM chunks,
 * and posts these as base64 in JSON messages while a socket is set as the gate. Sound thus crosses
 * from the audio thread to the pipe's thread, while reports go to the main thread through `tell`.
 * `m_gateLock` guards the gate, which `setGate` may change while chunks are under way.
 */
#include "Voice/Realtime/RealtimeUplink.h"

#include "Voice/Realtime/RealtimeSocket.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

/// The gain of `ZuveZurezMicPipe` moves once for each buffer, and is tuned to this length.
constexpr size_t bufferFrames = 2048;

RealtimeUplink::RealtimeUplink(const Clock &clock, Listener listener)
    : m_listener(std::make_shared<Listener>(std::move(listener))), m_pipe(clock)
{
    m_pipe.onSend = [this](const QByteArray &chunk) {
        // The lock is short, as sending only posts to the socket's thread. It keeps a late chunk from following the
        // commit of a turn.
        const std::scoped_lock locked(m_gateLock);
        if (m_gate)
            m_gate->send(
                uR"({"type":"input_audio_buffer.append","audio":"%1"})"_s.arg(QLatin1String(chunk.toBase64())));
        return m_gate != nullptr;
    };
    m_pipe.onLevel = [this](float level) { tell([level](const Listener &listener) { listener.onLevel(level); }); };
    m_pipe.onStatus = [this](const QString &line) {
        tell([line](const Listener &listener) { listener.onWarning(line); });
    };
}

RealtimeUplink::~RealtimeUplink()
{
    // The order matters: first no chunk may reach the socket any more, then the source of samples
    // ends, and last the pipe's `reset` waits for buffers that are still queued.
    setGate(nullptr);
    m_input.reset();
    m_pipe.reset();
}

Result<double, QString> RealtimeUplink::installCapture(Microphone &microphone)
{
    auto opened = microphone.open({
        .onSamples = [this](std::span<const float> samples) { gather(samples); },
        .onLost = [this](const QString &why) { tell([why](const Listener &listener) { listener.onLost(why); }); },
    });
    if (!opened && opened.error().kind == MicrophoneError::Failed)
        return opened.error().sentence;
    if (opened)
        m_input = *std::move(opened);
    if (!m_input || m_input->sampleRate() <= 0)
        return u"No microphone found"_s;
    m_pipe.configure({.sourceSampleRate = m_input->sampleRate(), .maxGain = 8, .targetPeak = 0.32f});
    return m_input->sampleRate();
}

void RealtimeUplink::setGate(RealtimeSocket *socket)
{
    const std::scoped_lock locked(m_gateLock);
    m_gate = socket;
}

void RealtimeUplink::gather(std::span<const float> samples)
{
    // Buffers may be longer than the limit, as they aren't cut: blocks of 480 samples go out after
    // the fifth, 2400 at once.
    m_gathered.insert(m_gathered.end(), samples.begin(), samples.end());
    if (m_gathered.size() >= bufferFrames)
        m_pipe.enqueue(std::exchange(m_gathered, {}));
}

void RealtimeUplink::tell(std::function<void(const Listener &)> news)
{
    QMetaObject::invokeMethod(
        QCoreApplication::instance(),
        [listener = std::weak_ptr(m_listener), news] {
            // The strong pointer keeps the listener alive during the callback, even if the
            // callback destroys the uplink.
            if (const auto alive = listener.lock())
                news(*alive);
        },
        Qt::QueuedConnection);
}
