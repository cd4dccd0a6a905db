#include "Platform/Linux/Sound/PulseMicrophone.h"

#include "Platform/Linux/Sound/PulseLibrary.h"
#include "Platform/Linux/Sound/SoundServer.h"
#include "Platform/Linux/Sound/SoundSettings.h"
#include "Platform/Log.h"

#include <QThreadPool>
#include <QUuid>

#include <mutex>

using namespace Qt::StringLiterals;

static const QString unusable = u"Invalid mic format. Is another app using the mic exclusively?"_s;
static const QString unplugged = u"The microphone was disconnected"_s;

namespace {

class PulseInput : public AudioInput
{
public:
    PulseInput(std::shared_ptr<SoundServer> server, Microphone::Request request)
        : m_server(std::move(server)), m_request(std::move(request))
    {
    }

    ~PulseInput() override
    {
        const std::scoped_lock locked(*m_server);
        if (m_listener)
            m_server->sourceRemovalListeners.erase(*m_listener);
        close();
    }

    double sampleRate() const override { return m_rate; }
    bool isVoiceIsolated() const override { return m_filter.has_value(); }

    std::optional<MicrophoneError> open()
    {
        const std::scoped_lock locked(*m_server);
        const auto source = m_server->defaultMicrophone();
        if (!source)
            return MicrophoneError{MicrophoneError::NoDevice};
        m_rate = m_request.preferredRate > 0 ? m_request.preferredRate : source->rate;
        if (!(m_request.voiceIsolation && recordIsolated(source->name)) && !record(source->name))
            return MicrophoneError{MicrophoneError::Failed, unusable};

        m_isOpen = true;
        // A stream behind the filter does not end with the device.
        auto &listeners = m_server->sourceRemovalListeners;
        m_listener = listeners.emplace(listeners.end(), [this, ours = source->index](quint32 removed) {
            if (removed == ours)
                lose(unplugged);
        });
        return std::nullopt;
    }

private:
    bool record(const QByteArray &source)
    {
        const pa_sample_spec format{PA_SAMPLE_FLOAT32NE, uint32_t(m_rate), 1};
        m_stream = pulse().stream_new(m_server->context(), "Microphone", &format, nullptr);
        if (!m_stream)
            return false;
        pulse().stream_set_state_callback(
            m_stream, [](pa_stream *, void *self) { static_cast<PulseInput *>(self)->stateChanged(); }, this);
        pulse().stream_set_read_callback(
            m_stream, [](pa_stream *, size_t, void *self) { static_cast<PulseInput *>(self)->read(); }, this);

        constexpr auto usual = uint32_t(-1);
        const auto twentyMilliseconds = uint32_t(m_rate / 50 * sizeof(float));
        const pa_buffer_attr sizes{usual, usual, usual, usual, twentyMilliseconds};
        // A stream that may be moved goes on silently with whatever device is left.
        const auto flags = pa_stream_flags_t(PA_STREAM_ADJUST_LATENCY | PA_STREAM_DONT_MOVE);
        return pulse().stream_connect_record(m_stream, source.constData(), &sizes, flags) >= 0;
    }

    /// The server's echo canceller also takes noise out. Its gain control would turn the real microphone down.
    bool recordIsolated(const QByteArray &source)
    {
        const QByteArray name = "brillhaven_" + QUuid::createUuid().toByteArray(QUuid::Id128).first(8);
        const QByteArray arguments = "source_master=\"" + source + "\" source_name=" + name + " sink_name=" + name
            + "_out aec_method=webrtc aec_args=\"analog_gain_control=0 digital_gain_control=0\"";
        m_filter = loadFilter(arguments);
        if (!m_filter) {
            log(u"[Audio] Voice Isolation unavailable: the sound server has no echo canceller");
            return false;
        }
        const auto state = [this] { return pulse().stream_get_state(m_stream); };
        if (record(name) && m_server->await([&] { return state() != PA_STREAM_CREATING; })
            && state() == PA_STREAM_READY)
            return true;
        close();
        log(u"[Audio] Voice Processing start failed — capturing without it");
        return false;
    }

    std::optional<uint32_t> loadFilter(const QByteArray &arguments)
    {
        static std::optional<uint32_t> *awaited = nullptr;
        const auto loaded = [](pa_context *context, uint32_t index, void *) {
            if (index != PA_INVALID_INDEX && awaited && !*awaited)
                *awaited = index;
            else if (index != PA_INVALID_INDEX) // too late: it would hold the microphone open for nobody
                SoundServer::forget(pulse().context_unload_module(context, index, nullptr, nullptr));
        };
        std::optional<uint32_t> filter;
        awaited = &filter;
        m_server->await(pulse().context_load_module(m_server->context(), "module-echo-cancel", arguments.constData(),
                                                    loaded, nullptr));
        awaited = nullptr;
        return filter;
    }

    void read()
    {
        const void *data = nullptr;
        size_t size = 0;
        while (pulse().stream_peek(m_stream, &data, &size) == 0 && size > 0) {
            if (data && !m_isLost) // no data is a gap
                m_request.onSamples({static_cast<const float *>(data), size / sizeof(float)});
            pulse().stream_drop(m_stream);
        }
    }

    void stateChanged()
    {
        const pa_stream_state_t state = pulse().stream_get_state(m_stream);
        m_wasReady |= state == PA_STREAM_READY;
        if (!PA_STREAM_IS_GOOD(state) && !m_server->isConnected()) {
            m_filter.reset(); // on a new server its number means another module
            lose(u"The sound server stopped"_s);
        } else if (!PA_STREAM_IS_GOOD(state)) {
            lose(m_wasReady ? unplugged : unusable);
        }
        m_server->wake();
    }

    void lose(const QString &reason)
    {
        if (m_isOpen && !std::exchange(m_isLost, true) && m_request.onLost)
            m_request.onLost(reason);
    }

    void close()
    {
        if (m_stream) {
            // One that is still being made can't be ended yet, and would stay open.
            pulse().stream_set_read_callback(m_stream, nullptr, nullptr);
            pulse().stream_set_state_callback(m_stream, endWhenReady, nullptr);
            endWhenReady(m_stream, nullptr);
            pulse().stream_unref(std::exchange(m_stream, nullptr));
        }
        if (const auto filter = std::exchange(m_filter, std::nullopt); filter && m_server->isConnected())
            SoundServer::forget(pulse().context_unload_module(m_server->context(), *filter, nullptr, nullptr));
    }

    static void endWhenReady(pa_stream *stream, void *)
    {
        if (pulse().stream_get_state(stream) == PA_STREAM_READY)
            pulse().stream_disconnect(stream);
    }

    std::shared_ptr<SoundServer> m_server;
    Microphone::Request m_request;
    int m_rate = 0;
    pa_stream *m_stream = nullptr;
    std::optional<uint32_t> m_filter;
    std::optional<decltype(SoundServer::sourceRemovalListeners)::iterator> m_listener;
    bool m_isOpen = false;
    bool m_wasReady = false;
    bool m_isLost = false;
};

} // namespace

Microphone::Opened PulseMicrophone::open(Request request)
{
    if (!m_server->prepare())
        return MicrophoneError{MicrophoneError::NoDevice};
    auto input = std::make_unique<PulseInput>(m_server, std::move(request));
    if (const auto error = input->open())
        return *error;
    return std::unique_ptr<AudioInput>(std::move(input));
}

bool PulseMicrophone::isKnownToBeAbsent() const
{
    return m_server->hasNoMicrophone();
}

void PulseMicrophone::showModePicker()
{
    QThreadPool::globalInstance()->start([] {
        if (!SoundSettings::open())
            log(u"[Audio] This desktop has no sound settings that we know");
    });
}
