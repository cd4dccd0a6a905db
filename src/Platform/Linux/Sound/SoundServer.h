#pragma once

#include <QByteArray>

#include <atomic>
#include <condition_variable>
#include <functional>
#include <list>
#include <optional>

struct pa_context;
struct pa_operation;
struct pa_threaded_mainloop;

/// The connection to the desktop's sound server: made when sound is first needed, and anew after it was lost. Qt's own
/// would neither notice a lost device nor a restarted server. Callbacks run on the connection's thread, under its lock.
class SoundServer
{
public:
    struct Source
    {
        QByteArray name;
        quint32 index = 0;
        int rate = 0;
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
    pa_context *context() const { return m_context; }

    /// Asks the server, and waits for it.
    std::optional<Source> defaultMicrophone();

    /// The waits are short, as a server that hangs must not stop the program. False if the time ran out.
    bool await(const std::function<bool()> &isDone);
    /// Takes the operation over. Its callback may still run after a wait that failed.
    bool await(pa_operation *operation);
    void wake() { m_changed.notify_all(); }
    static void forget(pa_operation *operation);

    std::list<std::function<void(quint32 index)>> sourceRemovalListeners;

private:
    void connect();
    void disconnect();
    void stateChanged();
    pa_operation *askForMicrophone();

    QByteArray m_address;
    pa_threaded_mainloop *m_loop = nullptr;
    pa_context *m_context = nullptr;
    std::condition_variable_any m_changed;
    std::list<std::function<void()>> m_waiting;
    std::optional<Source> m_microphone;
    std::atomic<bool> m_hasNoMicrophone = false;
};
