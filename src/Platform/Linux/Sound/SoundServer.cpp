/*
 * Keeps one PulseAudio context on a threaded main loop and turns the server's callbacks into
 * answers for waiting functions. `prepare` starts the loop, callers then hold the lock, and
 * `connect` makes a context whose progress arrives in `stateChanged`. Once ready, that subscribes
 * to changes, asks for the microphone and runs the work that waited; when the context fails,
 * `giveUpQuestions` clears the lists. Questions wait in lists, so one answer from the server
 * serves all who are in the list by then.
 */
#include "Platform/Linux/Sound/SoundServer.h"

#include "Platform/Linux/Sound/PulseLibrary.h"

#include <mutex>
#include <utility>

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
        disconnect();
    }
    // Stopping waits for the thread to end, and the thread needs the lock for that, so the scope
    // above must have released it.
    pulse().threaded_mainloop_stop(m_loop);
    pulse().threaded_mainloop_free(m_loop);
}

bool SoundServer::prepare()
{
    if (!m_loop && pulse().isLoaded) {
        m_loop = pulse().threaded_mainloop_new();
        // A loop whose thread didn't start is freed and forgotten, so that the destructor won't
        // stop it and a later call tries again.
        if (m_loop && pulse().threaded_mainloop_start(m_loop) < 0)
            pulse().threaded_mainloop_free(std::exchange(m_loop, nullptr));
    }
    if (!m_loop)
        m_hasNoMicrophone = true;
    return m_loop;
}

// With `lock` and `unlock` the server is itself a lock for `std::scoped_lock` and for the wait in
// `await`.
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
    // A context that is still connecting counts as good, so it is neither connected nor gone.
    return !m_context || !PA_CONTEXT_IS_GOOD(pulse().context_get_state(m_context));
}

void SoundServer::whenConnected(std::function<void()> work)
{
    if (isConnected())
        return work();
    connect();
    // If connecting failed at once, the work is dropped here instead of being kept for a later
    // connection.
    if (!isGone())
        m_waiting.push_back(std::move(work));
}

void SoundServer::connect()
{
    if (!isGone())
        return;
    // A context that failed or ended can't connect again, so it is released before a new one takes
    // its place.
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
    // Ending a good context reports its new state at once, so `stateChanged` may run within this
    // call and still needs `m_context`.
    pulse().context_disconnect(m_context);
    pulse().context_unref(std::exchange(m_context, nullptr));
}

void SoundServer::stateChanged()
{
    // The steps on the way to a connection fit neither branch and are passed over.
    if (isConnected()) {
        const auto changed = [](pa_context *, pa_subscription_event_type_t, uint32_t, void *self) {
            server(self).askForMicrophone();
        };
        pulse().context_set_subscribe_callback(m_context, changed, this);
        const auto events = pa_subscription_mask_t(PA_SUBSCRIPTION_MASK_SOURCE | PA_SUBSCRIPTION_MASK_SERVER);
        forget(pulse().context_subscribe(m_context, events, nullptr, nullptr));
        m_hasNoMicrophone = false; // until this server has said so
        askForMicrophone();
        // The list is emptied before it is walked, so work that calls back into this class can't
        // change it underway.
        for (const auto &work : std::exchange(m_waiting, {}))
            work();
    } else if (!PA_CONTEXT_IS_GOOD(pulse().context_get_state(m_context))) {
        giveUpQuestions();
    }
}

void SoundServer::giveUpQuestions()
{
    // Waiting work and questions about listeners are dropped without a call, while those who look
    // for a microphone are told that there is none.
    m_waiting.clear();
    m_listenerFinders.clear();
    if (m_finders.empty())
        m_hasNoMicrophone = false; // nobody is asking, and the server mostly restarts soon, with the microphone
    else
        noteMicrophone({});
}

void SoundServer::findMicrophone(std::function<void(const QByteArray &name)> found)
{
    connect();
    m_finders.push_back(std::move(found));
    // While the connection is on its way neither branch runs, and `stateChanged` asks once it is
    // ready.
    if (isConnected())
        askForMicrophone();
    else if (isGone())
        noteMicrophone({});
}

void SoundServer::askForMicrophone()
{
    const auto answered = [](pa_context *, const pa_source_info *info, int end, void *self) {
        // A successful question gets two calls, one with the source and one with `end` at 1 that
        // only closes the list. A failed one has a negative `end` and no source, and so reports no
        // microphone.
        if (end > 0)
            return;
        // Without a microphone the server offers the sound that the speakers play.
        const bool isMicrophone = info && info->monitor_of_sink == PA_INVALID_INDEX;
        server(self).noteMicrophone(isMicrophone ? info->name : "");
    };
    forget(pulse().context_get_source_info_by_name(m_context, "@DEFAULT_SOURCE@", answered, this));
}

void SoundServer::noteMicrophone(const QByteArray &name)
{
    // Set before the functions run and before `await` wakes, so both see the new state.
    m_hasNoMicrophone = name.isEmpty();
    for (const auto &found : std::exchange(m_finders, {}))
        found(name);
    m_changed.notify_all();
}

void SoundServer::findListeners(std::function<void(bool areThere)> found)
{
    m_listenerFinders.push_back(std::move(found));
    const auto noteSource = [](pa_context *, const pa_source_info *info, int, void *self) {
        if (info && info->monitor_of_sink != PA_INVALID_INDEX)
            server(self).m_monitors.insert(info->index);
    };
    // Called for each recording and then once without any, at the end or on failure, which is when
    // the result is told.
    const auto noteRecording = [](pa_context *, const pa_source_output_info *info, int, void *self) {
        if (info)
            server(self).m_hasListeners |= server(self).isListener(*info);
        else
            server(self).noteListeners();
    };
    forget(pulse().context_get_source_info_list(m_context, noteSource, this)); // answered before the next question
    forget(pulse().context_get_source_output_info_list(m_context, noteRecording, this));
}

bool SoundServer::isListener(const pa_source_output_info &recording) const
{
    const bool isModule = recording.client == PA_INVALID_INDEX; // a part of the server, such as its echo cancellation
    const bool isBrillhaven = recording.client == pulse().context_get_index(m_context);
    const bool isLevelMeter = QByteArray(recording.resample_method) == "peaks"
        || QByteArray(pulse().proplist_gets(recording.proplist, "resample.peaks")) == "true"; // PipeWire
    return !isModule && !isBrillhaven && !isLevelMeter && !recording.corked && !m_monitors.contains(recording.source);
}

void SoundServer::noteListeners()
{
    const bool areThere = std::exchange(m_hasListeners, false);
    // If two callers ask before the first answer, that answer serves both, and the second one
    // finds the list empty.
    for (const auto &found : std::exchange(m_listenerFinders, {}))
        found(areThere);
}

void SoundServer::await(std::chrono::milliseconds longest, const std::function<bool()> &isDone)
{
    // The wait releases the lock while it sleeps. Were it held twice, the connection's thread
    // would stay locked out and no answer could come.
    m_changed.wait_for(*this, longest, isDone);
}

void SoundServer::forget(pa_operation *operation)
{
    // Releasing the reference doesn't cancel the operation. There is none if the request could not
    // be made.
    if (operation)
        pulse().operation_unref(operation);
}

void SoundServer::end(pa_stream *stream)
{
    // A stream that is still being made can't be ended yet, and would stay open.
    const auto endOnceReady = [](pa_stream *stream, void *) {
        if (pulse().stream_get_state(stream) == PA_STREAM_READY)
            pulse().stream_disconnect(stream);
    };
    pulse().stream_set_read_callback(stream, nullptr, nullptr);
    pulse().stream_set_write_callback(stream, nullptr, nullptr);
    pulse().stream_set_state_callback(stream, endOnceReady, nullptr);
    // A stream that is ready may see no further change of state, so it is ended directly. For one
    // still being made the callback does it later, as the context keeps its own reference beyond
    // the release below.
    endOnceReady(stream, nullptr);
    pulse().stream_unref(stream);
}
