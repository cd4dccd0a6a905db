#include "Platform/Linux/Sound/SoundServer.h"

#include "Platform/Linux/Sound/PulseLibrary.h"

#include <QUuid>

#include <algorithm>
#include <mutex>
#include <utility>

#include <sys/time.h>

using namespace std::chrono_literals;

static constexpr char filterModule[] = "module-echo-cancel";
static constexpr char filterPrefix[] = "brillhaven_";
static constexpr auto restTime = 2s; // longer than between two sentences
static constexpr int mostLooks = 5; // while others play or record, it never rests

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
        bool isAnswered = false;
        if (m_hasLoadedFilter && isConnected()) {
            m_hasNewWork = false;
            lookAtSpareFilters();
            await(1s, [this] { return m_spareFilters.empty(); });
            dropSpareFilters([](const SpareFilter &) { return true; });
            // Answers come in order, so a filter that is being unloaded is gone by then.
            findMicrophone([&isAnswered](const auto &) { isAnswered = true; });
            await(1s, [&isAnswered] { return isAnswered; });
        }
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

bool SoundServer::isGone() const
{
    return !m_context || !PA_CONTEXT_IS_GOOD(pulse().context_get_state(m_context));
}

void SoundServer::whenConnected(std::function<void()> work)
{
    m_hasNewWork = true;
    if (isConnected())
        return work();
    connect();
    if (!isGone())
        m_waiting.push_back(std::move(work));
}

void SoundServer::connect()
{
    if (!isGone())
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
    m_spareFilters.clear(); // on a new server their numbers mean other modules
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
            server(self).askForMicrophone();
        };
        pulse().context_set_subscribe_callback(m_context, changed, this);
        const auto events = pa_subscription_mask_t(PA_SUBSCRIPTION_MASK_SOURCE | PA_SUBSCRIPTION_MASK_SERVER);
        forget(pulse().context_subscribe(m_context, events, nullptr, nullptr));
        m_hasNoMicrophone = false; // until this server has said so
        unloadLeftoverFilters();
        askForMicrophone();
        for (const auto &work : std::exchange(m_waiting, {}))
            work();
    } else if (!PA_CONTEXT_IS_GOOD(pulse().context_get_state(m_context))) {
        giveUpQuestions();
    }
}

void SoundServer::giveUpQuestions()
{
    m_waiting.clear();
    for (const FilterLoad &load : std::exchange(m_filterLoads, {}))
        load.loaded(std::nullopt);
    if (m_finders.empty())
        m_hasNoMicrophone = false; // a server that restarts has one again before anybody looks
    else
        noteMicrophone(std::nullopt);
}

void SoundServer::findMicrophone(std::function<void(const std::optional<Source> &)> found)
{
    m_hasNewWork = true;
    connect();
    m_finders.push_back(std::move(found));
    if (isConnected())
        askForMicrophone();
    else if (isGone())
        noteMicrophone(std::nullopt);
}

void SoundServer::askForMicrophone()
{
    const auto answered = [](pa_context *, const pa_source_info *info, int end, void *self) {
        if (end > 0)
            return;
        // Without a microphone the server offers what the speakers play.
        const bool isMicrophone = info && info->monitor_of_sink == PA_INVALID_INDEX;
        server(self).noteMicrophone(isMicrophone ? std::optional(Source{info->name, info->index}) : std::nullopt);
    };
    forget(pulse().context_get_source_info_by_name(m_context, "@DEFAULT_SOURCE@", answered, this));
}

void SoundServer::noteMicrophone(const std::optional<Source> &microphone)
{
    m_hasNoMicrophone = !microphone;
    for (const auto &found : std::exchange(m_finders, {}))
        found(microphone);
    m_changed.notify_all();
}

void SoundServer::loadFilter(const Source &microphone, std::function<void(const std::optional<Filter> &)> loaded)
{
    const auto spare = std::ranges::find(m_spareFilters, microphone.index,
                                         [](const SpareFilter &each) { return each.filter.microphone; });
    if (spare != m_spareFilters.end()) {
        const Filter filter = spare->filter;
        m_spareFilters.erase(spare);
        return loaded(filter);
    }
    const QByteArray name = filterPrefix + QUuid::createUuid().toByteArray(QUuid::Id128).first(8);
    // Its gain control would turn the real microphone down. Its format is PulseAudio's own choice; PipeWire
    // begins later with its own, and muffles speech at 16 kHz.
    const QByteArray arguments = "source_master=\"" + microphone.name + "\" source_name=" + name + " sink_name=" + name
        + "_out channels=1 rate=32000 aec_method=webrtc aec_args=\"analog_gain_control=0 digital_gain_control=0\"";
    const auto answered = [](pa_context *, uint32_t module, void *asked) {
        FilterLoad load = *static_cast<FilterLoad *>(asked);
        load.server->m_filterLoads.remove_if([asked](const FilterLoad &each) { return &each == asked; });
        load.filter.module = module;
        load.loaded(module == PA_INVALID_INDEX ? std::nullopt : std::optional(load.filter));
    };
    m_hasLoadedFilter = true;
    m_filterLoads.push_back({this, {.source = name, .microphone = microphone.index}, std::move(loaded)});
    forget(
        pulse().context_load_module(m_context, filterModule, arguments.constData(), answered, &m_filterLoads.back()));
}

/// PipeWire may crash over a filter that is unloaded while sound flows through it, and then all programs fall silent.
void SoundServer::giveBackFilter(const Filter &filter)
{
    if (!isConnected())
        return;
    m_spareFilters.push_back({filter, mostLooks});
    lookAtSpareFiltersSoon();
}

void SoundServer::lookAtSpareFiltersSoon()
{
    timeval time{};
    ::gettimeofday(&time, nullptr);
    time.tv_sec += restTime.count();
    const auto look = [](pa_mainloop_api *, pa_time_event *, const timeval *, void *self) {
        server(self).lookAtSpareFilters();
    };
    pa_mainloop_api *loop = pulse().threaded_mainloop_get_api(m_loop);
    if (m_nextLook)
        loop->time_restart(m_nextLook, &time);
    else
        m_nextLook = loop->time_new(loop, &time, look, this);
}

void SoundServer::lookAtSpareFilters()
{
    const auto answered = [](pa_context *, const pa_source_info *info, int, void *self) {
        // A suspended one may be about to begin, and so may any while a sound is on its way.
        if (info && info->state == PA_SOURCE_IDLE && !server(self).m_hasNewWork)
            server(self).dropSpareFilters([info](const SpareFilter &each) { return each.filter.source == info->name; });
    };
    dropSpareFilters([](SpareFilter &each) { return --each.looksLeft == 0; });
    if (!std::exchange(m_hasNewWork, false)) {
        for (const SpareFilter &each : m_spareFilters)
            forget(pulse().context_get_source_info_by_name(m_context, each.filter.source.constData(), answered, this));
    }
    if (!m_spareFilters.empty())
        lookAtSpareFiltersSoon();
}

void SoundServer::dropSpareFilters(const std::function<bool(SpareFilter &)> &isDone)
{
    m_spareFilters.remove_if([&](SpareFilter &each) {
        const bool isDropped = isDone(each);
        if (isDropped)
            unloadFilter(each.filter.module);
        return isDropped;
    });
    m_changed.notify_all();
}

void SoundServer::unloadFilter(quint32 module)
{
    if (isConnected())
        forget(pulse().context_unload_module(m_context, module, nullptr, nullptr));
}

/// Those of a run that was killed, or of a connection that broke: they would keep the microphone open.
void SoundServer::unloadLeftoverFilters()
{
    const auto listed = [](pa_context *, const pa_module_info *info, int, void *self) {
        const QByteArray ours = QByteArray(" source_name=") + filterPrefix;
        if (info && QByteArray(info->name) == filterModule && QByteArray(info->argument).contains(ours))
            server(self).unloadFilter(info->index);
    };
    forget(pulse().context_get_module_info_list(m_context, listed, this));
}

void SoundServer::await(std::chrono::milliseconds longest, const std::function<bool()> &isDone)
{
    m_changed.wait_for(*this, longest, isDone);
}

void SoundServer::forget(pa_operation *operation)
{
    if (operation)
        pulse().operation_unref(operation);
}
