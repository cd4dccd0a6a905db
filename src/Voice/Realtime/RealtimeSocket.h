#pragma once

#include <QNetworkRequest>
#include <QThread>

#include <functional>

class QNetworkProxy;
class QWebSocket;

/// A websocket on a thread of its own, so that the microphone's stream never waits for the main thread. While there is no
/// network it goes on trying. The callbacks run on the main thread, and never after this object's end, which they may cause.
class RealtimeSocket
{
public:
    struct Listener
    {
        std::function<void(const QByteArray &)> onMessage;
        std::function<void()> onPong;
        std::function<void(const QString &reason)> onClosed;
    };

    RealtimeSocket(QNetworkRequest request, Listener listener);
    /// Sends what is waiting, then closes the connection.
    ~RealtimeSocket();

    /// Safe from any thread. The text is dropped unless the connection stands.
    void send(const QString &text);
    void ping();

private:
    void openOnceProxyIsKnown();
    void open(const QNetworkProxy &proxy);
    void tell(std::function<void(const Listener &)> news);

    const QNetworkRequest m_request;
    const std::shared_ptr<Listener> m_listener;
    QObject m_onMainThread;
    QThread m_thread;
    QObject *m_onThread; ///< lives on `m_thread`, which deletes it as it ends
    QWebSocket *m_socket = nullptr; ///< a child of `m_onThread`
};
