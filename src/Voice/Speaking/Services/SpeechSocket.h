#pragma once

#include "Platform/Network/Http.h"

#include <QObject>
#include <QPointer>

#include <coroutine>

class QWebSocket;

/// A websocket for one synthesis, read message by message. It ends with this object, or when it is stopped.
class SpeechSocket : public QObject
{
public:
    struct Message
    {
        enum Kind { Opened, Text, Binary, Ended };
        Kind kind;
        QByteArray data = {};
        int refusal = 0; ///< with `Ended`: the HTTP status that refused the handshake
    };

    /// `url` has the scheme of HTTP.
    SpeechSocket(QUrl url, const HttpHeaders &headers, const QString &origin, std::stop_token stop);
    ~SpeechSocket() override;

    void send(const QString &text);

    /// `co_await socket.next()`
    auto next()
    {
        struct Next
        {
            SpeechSocket &socket;
            bool await_ready() const { return socket.m_stop.stop_requested() || !socket.m_messages.isEmpty(); }
            void await_suspend(std::coroutine_handle<> waiting) const { socket.m_waiting = waiting; }
            Message await_resume() const
            {
                return socket.m_stop.stop_requested() ? Message{Message::Ended} : socket.m_messages.takeFirst();
            }
        };
        return Next{*this};
    }

private:
    void openOnceProxyIsKnown();
    void receive(Message message);

    QUrl m_url;
    HttpHeaders m_headers;
    QPointer<QWebSocket> m_socket;
    QList<Message> m_messages;
    std::coroutine_handle<> m_waiting;
    std::stop_token m_stop;
    std::stop_callback<std::function<void()>> m_onStop;
};
