#pragma once

#include <QByteArray>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <list>
#include <set>

struct pa_context;
struct pa_operation;
struct pa_source_output_info;
struct pa_stream;
struct pa_threaded_mainloop;

/// The connection to the desktop's sound server: made when sound is first needed, and anew after it was lost. Qt
/// Multimedia would neither notice a lost device nor a restarted server. Callbacks run on the connection's thread,
/// under its lock.
class SoundServer
{
public:
    /// Without an address: the desktop's server.
    explicit SoundServer(QByteArray address = {}) : m_address(std::move(address)) {}
    ~SoundServer();

    /// Starts the thread. False if the library is missing, and then only `hasNoMicrophone` may be used.
    bool prepare();
    /// As the server last said. Needs no lock.
    bool hasNoMicrophone() const { return m_hasNoMicrophone; }

    /// All members below need this lock, held once.
    void lock();
    void unlock();

    /// Runs `work` now or once the server has answered; never, if there is no server.
    void whenConnected(std::function<void()> work);
    bool isConnected() const;
    bool isGone() const; ///< neither connected nor on the way there
    pa_context *context() const { return m_context; }

    /// Connects if need be. `found` is called once, perhaps at once, or never if the server hangs. Without a microphone
    /// the name is empty.
    void findMicrophone(std::function<void(const QByteArray &name)> found);
    /// Needs a connection. `found` is told once whether other programs record from a microphone, or never if the
    /// connection is lost.
    void findListeners(std::function<void(bool areThere)> found);
    /// Lets the connection's thread work until `isDone`, which is asked after each answer about the microphone.
    void await(std::chrono::milliseconds longest, const std::function<bool()> &isDone);
    /// For a question whose answer comes by its callback.
    static void forget(pa_operation *operation);
    /// No callback of the stream runs after this.
    static void end(pa_stream *stream);

private:
    void connect();
    void disconnect();
    void stateChanged();
    void giveUpQuestions();
    void askForMicrophone();
    void noteMicrophone(const QByteArray &name);
    bool isListener(const pa_source_output_info &recording) const;
    void noteListeners();

    QByteArray m_address;
    pa_threaded_mainloop *m_loop = nullptr;
    pa_context *m_context = nullptr;
    std::condition_variable_any m_changed;
    std::list<std::function<void()>> m_waiting;
    std::list<std::function<void(const QByteArray &name)>> m_finders;
    std::list<std::function<void(bool)>> m_listenerFinders;
    std::set<uint32_t> m_monitors; ///< the sources that give what the speakers play
    bool m_hasListeners = false; ///< among the recordings that the server has listed so far
    std::atomic<bool> m_hasNoMicrophone = false;
};
