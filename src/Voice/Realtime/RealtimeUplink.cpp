#include "Voice/Realtime/RealtimeUplink.h"

#include "Voice/Realtime/RealtimeSocket.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

/// The gain moves once for each buffer, and is tuned to this length.
constexpr size_t bufferFrames = 2048;
/// 700 ms: before that, the gate was closed to an answer's last word.
constexpr qsizetype keptSize = 48 * 700;
/// 550 ms: a wireless speaker, too, has played that word before them.
constexpr qsizetype echolessSize = 48 * 550;
constexpr float loudestEcho = 0.06f;
constexpr float faintestSpeech = 0.2f;
constexpr qsizetype longestSpeech = 48 * 300'000; // five minutes

RealtimeUplink::RealtimeUplink(const Clock &clock, Listener listener)
    : m_listener(std::make_shared<Listener>(std::move(listener))), m_pipe(clock)
{
    m_pipe.onSend = [this](const QByteArray &chunk) {
        // Sending only posts to the socket's thread. Under the lock, no chunk can slip in behind a commit.
        const std::scoped_lock locked(m_gateLock);
        if (m_gate)
            send(chunk);
        else
            m_unsent = (m_unsent + chunk).right(keptSize);
        return m_gate != nullptr;
    };
    m_pipe.onLevel = [this](float level) { tell([level](const Listener &listener) { listener.onLevel(level); }); };
    m_pipe.onStatus = [this](const QString &line) {
        tell([line](const Listener &listener) { listener.onWarning(line); });
    };
}

RealtimeUplink::~RealtimeUplink()
{
    setGate(nullptr);
    m_input.reset();
    m_pipe.reset();
}

Result<double, QString> RealtimeUplink::installCapture(Microphone &microphone)
{
    m_input.reset();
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
    if (socket)
        m_unsent.clear();
}

void RealtimeUplink::openAfterEcho(RealtimeSocket *socket)
{
    const std::scoped_lock locked(m_gateLock);
    m_gate = socket;
    const QByteArray words = std::exchange(m_unsent, {});
    if (ZuveZurezMicPipe::pcmPeak(words.right(echolessSize)) > loudestEcho)
        send(words);
}

void RealtimeUplink::confirm(std::chrono::milliseconds latest)
{
    const std::scoped_lock locked(m_gateLock);
    m_unconfirmed = m_unconfirmed.right(qsizetype(48 * latest.count()));
}

QByteArray RealtimeUplink::unconfirmedSpeech()
{
    const std::scoped_lock locked(m_gateLock);
    return ZuveZurezMicPipe::pcmPeak(m_unconfirmed) < faintestSpeech ? QByteArray() : m_unconfirmed;
}

void RealtimeUplink::send(const QByteArray &sound)
{
    if (m_unconfirmed.size() < longestSpeech)
        m_unconfirmed += sound;
    m_gate->send(uR"({"type":"input_audio_buffer.append","audio":"%1"})"_s.arg(QLatin1String(sound.toBase64())));
}

void RealtimeUplink::gather(std::span<const float> samples)
{
    m_gathered.insert(m_gathered.end(), samples.begin(), samples.end());
    if (m_gathered.size() >= bufferFrames)
        m_pipe.enqueue(std::exchange(m_gathered, {}));
}

void RealtimeUplink::tell(std::function<void(const Listener &)> news)
{
    QMetaObject::invokeMethod(
        QCoreApplication::instance(),
        [listener = std::weak_ptr(m_listener), news] {
            if (const auto alive = listener.lock())
                news(*alive);
        },
        Qt::QueuedConnection);
}
