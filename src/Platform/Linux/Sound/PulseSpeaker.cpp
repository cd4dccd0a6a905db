#include "Platform/Linux/Sound/PulseSpeaker.h"

#include "Platform/Linux/Sound/PulseLibrary.h"
#include "Platform/Linux/Sound/SoundServer.h"
#include "Platform/StopScope.h"

#include <QElapsedTimer>
#include <QTimer>

#include <deque>
#include <mutex>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr qint64 bytesOf(std::chrono::milliseconds time)
{
    return Speaker::bytesPerSecond * time.count() / 1000;
}

/// Headphones without a cable may take seconds to wake.
constexpr auto patience = 4s;

/// Has a stream only while there is sound. The sound server's thread feeds the stream, with silence when speech is
/// late: under PipeWire a stream that runs dry loses what comes next. The main thread looks how much was heard.
class PulseOutput : public AudioOutput
{
public:
    PulseOutput(std::shared_ptr<SoundServer> server, Speaker::Request request)
        : m_server(std::move(server)), m_request(std::move(request))
    {
        m_watch.setTimerType(Qt::PreciseTimer);
        m_watch.callOnTimeout([this] { report(); });
    }
    ~PulseOutput() override { PulseOutput::flush(); }

    void write(const QByteArray &pcm) override
    {
        const std::scoped_lock locked(*m_server);
        m_waiting += pcm;
        if (m_watch.isActive())
            return;
        m_watch.start(20ms);
        m_sinceProgress.start();
        m_server->whenConnected([this, wanted = m_connecting.renew()] {
            if (!wanted.stop_requested())
                connectStream();
        });
    }

    void flush() override
    {
        const std::scoped_lock locked(*m_server);
        m_watch.stop();
        m_connecting.stop();
        if (m_stream)
            SoundServer::end(std::exchange(m_stream, nullptr));
        m_waiting.clear();
        m_speech.clear();
        m_fed = 0;
        m_wasReady = false;
    }

private:
    struct Stretch
    {
        qint64 begin, end; ///< in the stream
    };

    void connectStream()
    {
        const pa_sample_spec format{PA_SAMPLE_S16LE, Speaker::sampleRate, 1};
        m_stream = pulse().stream_new(m_server->context(), "Speech", &format, nullptr);
        if (!m_stream)
            return;
        pulse().stream_set_write_callback(
            m_stream,
            [](pa_stream *, size_t size, void *self) { static_cast<PulseOutput *>(self)->feed(qint64(size)); }, this);
        constexpr auto usual = uint32_t(-1);
        // The server holds much, so that a busy machine makes no gaps, and gives the device little, so that sound can
        // end quickly. With less than 22 ms PipeWire would shorten its cycle for the whole desktop, and make gaps.
        const pa_buffer_attr sizes{usual, bytesOf(120ms), usual, bytesOf(24ms), usual};
        const auto flags =
            pa_stream_flags_t(PA_STREAM_EARLY_REQUESTS | PA_STREAM_AUTO_TIMING_UPDATE | PA_STREAM_INTERPOLATE_TIMING);
        pulse().stream_connect_playback(m_stream, nullptr, &sizes, flags, nullptr, nullptr);
    }

    void feed(qint64 size)
    {
        QByteArray pcm = m_waiting.left(size);
        m_waiting.remove(0, pcm.size());
        if (!pcm.isEmpty())
            m_speech.push_back({m_fed, m_fed + pcm.size()});
        pcm.append(size - pcm.size(), '\0');
        m_fed += size;
        pulse().stream_write(m_stream, pcm.constData(), size_t(size), nullptr, 0, PA_SEEK_RELATIVE);
    }

    std::optional<SpeakerError> loss()
    {
        const pa_stream_state_t state = m_stream ? pulse().stream_get_state(m_stream) : PA_STREAM_CREATING;
        // Without a speaker the server offers a device that swallows all sound.
        const bool isSwallowed =
            state == PA_STREAM_READY && QByteArray(pulse().stream_get_device_name(m_stream)) == "auto_null";
        if (isSwallowed || !PA_STREAM_IS_GOOD(state) || m_server->isGone())
            return m_wasReady ? SpeakerError{u"The speaker was disconnected"_s} : SpeakerError{};
        m_wasReady |= state == PA_STREAM_READY;
        if (m_sinceProgress.hasExpired(std::chrono::milliseconds(patience).count()))
            return SpeakerError{u"The sound server does not answer"_s};
        return std::nullopt;
    }

    qint64 takeHeard()
    {
        pa_usec_t time = 0;
        if (!m_wasReady || pulse().stream_get_time(m_stream, &time) < 0)
            return 0;
        const qint64 position = 2 * qint64(time * Speaker::sampleRate / 1'000'000);
        qint64 heard = 0;
        while (!m_speech.empty() && m_speech.front().begin < position) {
            Stretch &stretch = m_speech.front();
            const qint64 reached = std::min(position, stretch.end);
            heard += reached - std::exchange(stretch.begin, reached);
            if (reached == stretch.end)
                m_speech.pop_front();
        }
        return heard;
    }

    void report()
    {
        std::unique_lock locked(*m_server);
        const std::optional<SpeakerError> error = loss();
        const qint64 heard = error ? 0 : takeHeard();
        const bool isPending = !m_waiting.isEmpty() || !m_speech.empty();
        locked.unlock();

        if (heard > 0)
            m_sinceProgress.start();
        if (error || (!isPending && m_sinceProgress.hasExpired(100)))
            flush();
        const Speaker::Request request = m_request; // a copy: its callbacks may destroy this object
        if (error && isPending)
            request.onLost(*error);
        else if (heard > 0)
            request.onHeard(heard);
    }

    std::shared_ptr<SoundServer> m_server;
    Speaker::Request m_request;
    QTimer m_watch;
    QElapsedTimer m_sinceProgress;
    StopScope m_connecting;
    pa_stream *m_stream = nullptr;
    QByteArray m_waiting;
    std::deque<Stretch> m_speech; ///< what was fed and not yet heard, without the silence in between
    qint64 m_fed = 0;
    bool m_wasReady = false;
};

} // namespace

Speaker::Opened PulseSpeaker::open(Request request)
{
    if (!m_server->prepare())
        return SpeakerError{};
    {
        const std::scoped_lock locked(*m_server);
        m_server->whenConnected([] {}); // connects already, while the first sound is being synthesized
        if (m_server->isGone())
            return SpeakerError{};
    }
    return std::unique_ptr<AudioOutput>(std::make_unique<PulseOutput>(m_server, std::move(request)));
}
