#pragma once

#include <QByteArray>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <list>
#include <optional>

struct pa_context;
struct pa_operation;
struct pa_threaded_mainloop;
struct pa_time_event;

/// The connection to the desktop's sound server: made when sound is first needed, and anew after it was lost. Qt's own
/// would neither notice a lost device nor a restarted server. Callbacks run on the connection's thread, under its lock.
class SoundServer
{
public:
    struct Source
    {
        QByteArray name;
        quint32 index = 0;
    };

    /// An echo canceller, which also takes noise out. It stays in the server until it is unloaded.
    struct Filter
    {
        QByteArray source;
        quint32 module = 0;
        quint32 microphone = 0; ///< whose index it is
    };

    /// Without an address: the desktop's server.
    explicit SoundServer(QByteArray address = {}) : m_address(std::move(address)) {}
    ~SoundServer();

    /// Starts the thread. False if the library is missing, and then only `hasNoMicrophone` may be used.
    bool prepare();
    /// As last seen. Needs no lock.
    bool hasNoMicrophone() const { return m_hasNoMicrophone; }

    /// All below wants this lock, held once.
    void lock();
    void unlock();

    /// Runs `work` now or once the server has answered; never, if there is none.
    void whenConnected(std::function<void()> work);
    bool isConnected() const;
    bool isGone() const; ///< neither connected nor on the way there
    pa_context *context() const { return m_context; }

    /// Connects if need be. `found` is called once, perhaps at once; never, while the server hangs.
    void findMicrophone(std::function<void(const std::optional<Source> &)> found);
    /// Wants a connection. `loaded` is called like `found`.
    void loadFilter(const Source &microphone, std::function<void(const std::optional<Filter> &)> loaded);
    /// For one that has served: it is unloaded once it rests, unless the next recording takes it over.
    void giveBackFilter(const Filter &filter);
    void unloadFilter(quint32 module);

    /// Lets the connection's thread work until `isDone`, which is asked after each answer about the microphone.
    void await(std::chrono::milliseconds longest, const std::function<bool()> &isDone);
    static void forget(pa_operation *operation);

    std::list<std::function<void(quint32 index)>> sourceRemovalListeners;

private:
    struct FilterLoad
    {
        SoundServer *server;
        Filter filter;
        std::function<void(const std::optional<Filter> &)> loaded;
    };
    struct SpareFilter
    {
        Filter filter;
        int looksLeft;
    };

    void connect();
    void disconnect();
    void stateChanged();
    void giveUpQuestions();
    void unloadLeftoverFilters();
    void lookAtSpareFiltersSoon();
    void lookAtSpareFilters();
    void dropSpareFilters(const std::function<bool(SpareFilter &)> &isDone);
    void askForMicrophone();
    void noteMicrophone(const std::optional<Source> &microphone);

    QByteArray m_address;
    pa_threaded_mainloop *m_loop = nullptr;
    pa_context *m_context = nullptr;
    std::condition_variable_any m_changed;
    std::list<std::function<void()>> m_waiting;
    std::list<std::function<void(const std::optional<Source> &)>> m_finders;
    std::list<FilterLoad> m_filterLoads;
    std::list<SpareFilter> m_spareFilters;
    pa_time_event *m_nextLook = nullptr; ///< at those; ends with the loop
    bool m_hasLoadedFilter = false;
    bool m_hasNewWork = false; ///< since the last look at the spare filters
    std::atomic<bool> m_hasNoMicrophone = false;
};
