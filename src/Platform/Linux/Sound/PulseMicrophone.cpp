/*
 * Records from the microphone through the sound server, and tells whether there is one and whether
 * another program listens. Opening asks the server for the microphone, waits briefly for the
 * answer and connects a stream to it; the stream's samples go to the request's callback, through
 * the noise filter if there is one. The server's lock guards the state that its callbacks share
 * with the opening thread. Whatever ends the recording goes through one method, which keeps the
 * first reason.
 */
#include "Platform/Linux/Sound/PulseMicrophone.h"

#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Platform/Linux/Sound/NoiseFilter.h"
#include "Platform/Linux/Sound/PulseLibrary.h"
#include "Platform/Linux/Sound/SoundServer.h"
#include "Platform/Linux/Sound/SoundSettings.h"
#include "Platform/Log.h"
#include "Platform/Pending.h"

#include <QTimer>

#include <mutex>
#include <stop_token>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static const QString unusable = u"Invalid mic format. Is another app using the mic exclusively?"_s;
static const QString unplugged = u"The microphone was disconnected"_s;
static const QString stopped = u"The sound server stopped"_s;

namespace {

/// Opens step by step as the server answers, on its thread and under its lock.
class PulseInput : public AudioInput
{
public:
    PulseInput(std::shared_ptr<SoundServer> server, Microphone::Request request)
        : m_server(std::move(server)), m_request(std::move(request))
    {
        if (m_request.voiceIsolation)
            m_filter = NoiseFilter::make(m_request.preferredRate);
        if (m_request.voiceIsolation && !m_filter)
            log(u"[Audio] Voice Isolation unavailable: its library is missing");
    }

    ~PulseInput() override
    {
        const std::scoped_lock locked(*m_server);
        // A search for the microphone that is answered after this finds the token stopped and
        // leaves the object alone.
        m_life.request_stop();
        if (m_stream)
            SoundServer::end(m_stream);
    }

    double sampleRate() const override { return m_request.preferredRate; }

    /// False if there is plainly no microphone.
    bool open()
    {
        const std::scoped_lock locked(*m_server);
        m_server->findMicrophone([this, life = m_life.get_token()](const auto &microphone) {
            if (!life.stop_requested())
                begin(microphone);
        });
        // Long enough for a healthy sound server, and too short to be felt if it hangs.
        m_server->await(50ms, [this] { return m_isAnswered; });
        // An answer that came in time decides. Without one, opening fails only if the server is
        // connected and has no microphone; otherwise it succeeds, and the stream may follow later.
        if (m_isAnswered ? m_isAbsent : m_server->isConnected() && m_server->hasNoMicrophone())
            return false;

        m_isOpen = true;
        // A loss before m_isOpen was set, as from a stream that failed during the wait, was only
        // noted, so it is told here.
        if (m_loss && m_request.onLost)
            m_request.onLost(*m_loss);
        m_patience.callOnTimeout([this] {
            const std::scoped_lock locked(*m_server);
            if (!m_isAnswered)
                lose(u"The sound server does not answer"_s);
        });
        m_patience.setSingleShot(true);
        // An answer doesn't stop this timer; it finds m_isAnswered set and does nothing.
        m_patience.start(3s);
        return true;
    }

private:
    // May come during the wait in open or after it. Once the timer has reported a loss, a late
    // answer opens no stream.
    void begin(const QByteArray &microphone)
    {
        m_isAnswered = true;
        m_isAbsent = microphone.isEmpty();
        if (m_isAbsent)
            lose(u"No microphone found"_s);
        else if (!m_loss && !connectStream(microphone))
            streamEnded();
    }

    bool connectStream(const QByteArray &source)
    {
        const auto rate = uint32_t(m_request.preferredRate);
        const pa_sample_spec format{PA_SAMPLE_FLOAT32NE, rate, 1};
        m_stream = pulse().stream_new(m_server->context(), "Microphone", &format, nullptr);
        if (!m_stream)
            return false;
        pulse().stream_set_state_callback(
            m_stream, [](pa_stream *, void *self) { static_cast<PulseInput *>(self)->stateChanged(); }, this);
        pulse().stream_set_read_callback(
            m_stream, [](pa_stream *, size_t, void *self) { static_cast<PulseInput *>(self)->read(); }, this);

        // This value leaves a size to the server. Only the last one is set, the fragment in which
        // sound arrives: at 16 kHz 20 ms are 320 samples of 4 bytes, 1280 bytes.
        constexpr auto usual = uint32_t(-1);
        const auto twentyMilliseconds = uint32_t(rate / 50 * sizeof(float));
        const pa_buffer_attr sizes{usual, usual, usual, usual, twentyMilliseconds};
        // A stream that may be moved goes on silently with whatever device is left.
        const auto flags = pa_stream_flags_t(PA_STREAM_ADJUST_LATENCY | PA_STREAM_DONT_MOVE);
        return pulse().stream_connect_record(m_stream, source.constData(), &sizes, flags) >= 0;
    }

    void read()
    {
        const void *data = nullptr;
        size_t size = 0;
        // Size 0 means that the buffer is empty, and then nothing may be dropped. A gap has a size
        // but no data, and must be dropped like sound for the reading to move on.
        while (pulse().stream_peek(m_stream, &data, &size) == 0 && size > 0) {
            if (data && !m_loss) { // no data is a gap
                const std::span samples(static_cast<const float *>(data), size / sizeof(float));
                m_request.onSamples(m_filter ? m_filter->filter(samples) : samples);
            }
            pulse().stream_drop(m_stream);
        }
    }

    void stateChanged()
    {
        const pa_stream_state_t state = pulse().stream_get_state(m_stream);
        // Kept after the stream fails, so that a device that once worked is reported as
        // disconnected and not as unusable.
        m_wasReady |= state == PA_STREAM_READY;
        if (!PA_STREAM_IS_GOOD(state))
            streamEnded();
    }

    // The connection is asked about first, since its end takes the stream with it and would look
    // like an unplugged device.
    void streamEnded() { lose(!m_server->isConnected() ? stopped : m_wasReady ? unplugged : unusable); }

    // Keeps the first reason and drops later ones. Once open has succeeded, onLost is called from
    // here with the server's lock held.
    void lose(const QString &reason)
    {
        if (m_loss)
            return;
        m_loss = reason;
        if (m_isOpen && m_request.onLost)
            m_request.onLost(reason);
    }

    std::shared_ptr<SoundServer> m_server;
    Microphone::Request m_request;
    std::stop_source m_life;
    QTimer m_patience;
    std::unique_ptr<NoiseFilter> m_filter; ///< null without voice isolation
    pa_stream *m_stream = nullptr;
    std::optional<QString> m_loss;
    bool m_isAnswered = false;
    bool m_isAbsent = false;
    bool m_isOpen = false;
    bool m_wasReady = false;
};

} // namespace

Microphone::Opened PulseMicrophone::open(Request request)
{
    if (!m_server->prepare())
        return MicrophoneError{MicrophoneError::NoDevice};
    auto input = std::make_unique<PulseInput>(m_server, std::move(request));
    if (!input->open())
        return MicrophoneError{MicrophoneError::NoDevice};
    return std::unique_ptr<AudioInput>(std::move(input));
}

bool PulseMicrophone::isKnownToBeAbsent() const
{
    return m_server->hasNoMicrophone();
}

void PulseMicrophone::lookForDevice(std::function<void()> answered)
{
    // There is no search to wait for in this case, so the caller gets its answer at once.
    if (!m_server->prepare())
        return answered();
    const std::scoped_lock locked(*m_server);
    m_server->findMicrophone([answered](const auto &) { answered(); });
}

// Gives nullopt where the answer is unknown: the server can't be prepared, is gone, or says
// nothing within a second.
QCoro::Task<std::optional<bool>> PulseMicrophone::isHeardElsewhere(std::stop_token stop)
{
    if (!m_server->prepare())
        co_return std::nullopt;
    const Pending<std::optional<bool>> answer;
    const auto tell = [answer](bool isHeard) {
        // Moves the answer from the server's thread to the application's, where the timer below
        // fulfils it too.
        QMetaObject::invokeMethod(QCoreApplication::instance(), [answer, isHeard] { answer.fulfil(isHeard); });
    };
    {
        // The lock is released before the co_await. Held while the coroutine is suspended, it
        // would keep the server's thread from delivering the answer.
        const std::scoped_lock locked(*m_server);
        m_server->whenConnected([server = m_server.get(), tell] { server->findListeners(tell); });
        if (m_server->isGone())
            co_return std::nullopt;
    }
    QTimer::singleShot(1s, QCoreApplication::instance(), [answer] { answer.fulfil(std::nullopt); });
    co_return (co_await answer.wait(stop)).value_or(std::nullopt);
}

void PulseMicrophone::showModePicker(std::function<void(QString reason)> failed)
{
    KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForPress);
    Background::run(QCoreApplication::instance(), SoundSettings::open, [failed = std::move(failed)](bool isOpen) {
        // The callback is for failure alone; settings that opened are not reported.
        if (isOpen)
            return;
        const QString reason = u"No sound settings found on this desktop: pavucontrol has some"_s;
        log("[Audio] "_L1 + reason);
        failed(reason);
    });
}
