#include "Platform/Linux/Sound/SoundServer.h"

#include "Platform/Linux/Sound/PulseLibrary.h"

#include <mutex>
#include <utility>

using namespace std::chrono_literals;

static constexpr auto longestWait = 1500ms;

static SoundServer &server(void *self)
{
    return *static_cast<SoundServer *>(self);
}

SoundServer::~SoundServer()
{
    if (!m_loop)
        return;
    {
        const std::scoped_lock locked(*this);
        if (isConnected())
            await(askForMicrophone()); // answered in order, so a filter that is being unloaded is gone by then
        disconnect();
    }
    pulse().threaded_mainloop_stop(m_loop);
    pulse().threaded_mainloop_free(m_loop);
}

bool SoundServer::prepare()
{
    if (!m_loop && pulse().isLoaded) {
        m_loop = pulse().threaded_mainloop_new();
        if (m_loop && pulse().threaded_mainloop_start(m_loop) < 0)
            pulse().threaded_mainloop_free(std::exchange(m_loop, nullptr));
    }
    if (!m_loop)
        m_hasNoMicrophone = true;
    return m_loop;
}

void SoundServer::lock()
{
    pulse().threaded_mainloop_lock(m_loop);
}

void SoundServer::unlock()
{
    pulse().threaded_mainloop_unlock(m_loop);
}

bool SoundServer::isConnected() const
{
    return m_context && pulse().context_get_state(m_context) == PA_CONTEXT_READY;
}

void SoundServer::whenConnected(std::function<void()> work)
{
    if (isConnected())
        return work();
    connect();
    if (m_context && PA_CONTEXT_IS_GOOD(pulse().context_get_state(m_context)))
        m_waiting.push_back(std::move(work));
}

void SoundServer::connect()
{
    if (m_context && PA_CONTEXT_IS_GOOD(pulse().context_get_state(m_context)))
        return;
    disconnect();
    m_context = pulse().context_new(pulse().threaded_mainloop_get_api(m_loop), "Brillhaven");
    if (!m_context)
        return;
    pulse().context_set_state_callback(m_context, [](pa_context *, void *self) { server(self).stateChanged(); }, this);
    const char *address = m_address.isEmpty() ? nullptr : m_address.constData();
    if (pulse().context_connect(m_context, address, PA_CONTEXT_NOAUTOSPAWN, nullptr) < 0)
        disconnect();
}

void SoundServer::disconnect()
{
    if (!m_context)
        return;
    pulse().context_disconnect(m_context);
    pulse().context_unref(std::exchange(m_context, nullptr));
}

void SoundServer::stateChanged()
{
    if (isConnected()) {
        const auto changed = [](pa_context *, pa_subscription_event_type_t event, uint32_t index, void *self) {
            if (event == (PA_SUBSCRIPTION_EVENT_SOURCE | PA_SUBSCRIPTION_EVENT_REMOVE)) {
                for (const auto &listener : server(self).sourceRemovalListeners)
                    listener(index);
            }
            forget(server(self).askForMicrophone());
        };
        pulse().context_set_subscribe_callback(m_context, changed, this);
        const auto events = pa_subscription_mask_t(PA_SUBSCRIPTION_MASK_SOURCE | PA_SUBSCRIPTION_MASK_SERVER);
        forget(pulse().context_subscribe(m_context, events, nullptr, nullptr));
        for (const auto &work : std::exchange(m_waiting, {}))
            work();
    } else if (!PA_CONTEXT_IS_GOOD(pulse().context_get_state(m_context))) {
        m_waiting.clear();
        m_hasNoMicrophone = false; // a server that restarts has one again before anybody looks
    }
    wake();
}

pa_operation *SoundServer::askForMicrophone()
{
    const auto answered = [](pa_context *, const pa_source_info *info, int end, void *data) {
        if (end > 0)
            return;
        SoundServer &self = server(data);
        // Without a microphone the server offers what the speakers play.
        const bool isMicrophone = info && info->monitor_of_sink == PA_INVALID_INDEX;
        self.m_microphone.reset();
        if (isMicrophone)
            self.m_microphone = Source{info->name, info->index, int(info->sample_spec.rate)};
        self.m_hasNoMicrophone = !isMicrophone;
    };
    return pulse().context_get_source_info_by_name(m_context, "@DEFAULT_SOURCE@", answered, this);
}

std::optional<SoundServer::Source> SoundServer::defaultMicrophone()
{
    connect();
    const auto isSettled = [this] {
        return isConnected() || !PA_CONTEXT_IS_GOOD(pulse().context_get_state(m_context));
    };
    if (m_context && await(isSettled) && isConnected() && await(askForMicrophone()))
        return m_microphone;
    m_hasNoMicrophone = true;
    return std::nullopt;
}

bool SoundServer::await(const std::function<bool()> &isDone)
{
    return m_changed.wait_for(*this, longestWait, isDone);
}

bool SoundServer::await(pa_operation *operation)
{
    if (!operation)
        return false;
    pulse().operation_set_state_callback(operation, [](pa_operation *, void *self) { server(self).wake(); }, this);
    await([operation] { return pulse().operation_get_state(operation) != PA_OPERATION_RUNNING; });
    const bool isDone = pulse().operation_get_state(operation) == PA_OPERATION_DONE;
    forget(operation);
    return isDone;
}

void SoundServer::forget(pa_operation *operation)
{
    if (operation)
        pulse().operation_unref(operation);
}
