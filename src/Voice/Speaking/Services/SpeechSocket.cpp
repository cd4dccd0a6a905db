#include "Voice/Speaking/Services/SpeechSocket.h"

#include "Platform/Expression.h"
#include "Platform/Network/Proxies.h"
#include "Platform/Platform.h"

#include <QCoreApplication>
#include <QWebSocket>

using namespace Qt::StringLiterals;

SpeechSocket::SpeechSocket(QUrl url, const HttpHeaders &headers, const QString &origin, std::stop_token stop)
    : m_url(std::move(url)),
      m_headers(headers),
      m_socket(new QWebSocket(origin, QWebSocketProtocol::VersionLatest, QCoreApplication::instance())),
      m_stop(std::move(stop)),
      m_onStop(m_stop, [this] { receive({Message::Ended}); })
{
    m_socket->setMaxAllowedIncomingMessageSize(Http::largestBody);
    connect(m_socket, &QWebSocket::connected, this, [this] { receive({Message::Opened}); });
    connect(m_socket, &QWebSocket::textMessageReceived, this,
            [this](const QString &text) { receive({Message::Text, text.toUtf8()}); });
    connect(m_socket, &QWebSocket::binaryMessageReceived, this,
            [this](const QByteArray &data) { receive({Message::Binary, data}); });
    const auto end = [this] {
        static const Expression status(uR"(status code: (\d+))"); // Qt tells it nowhere else
        receive({.kind = Message::Ended, .refusal = status->match(m_socket->errorString()).captured(1).toInt()});
    };
    connect(m_socket, &QWebSocket::disconnected, this, end);
    connect(m_socket, qOverload<QAbstractSocket::SocketError>(&QWebSocket::error), this, end);
    openOnceProxyIsKnown();
}

SpeechSocket::~SpeechSocket()
{
    if (!m_socket) // the end of the program has deleted it already
        return;
    // Deleted later, since this may run inside one of the socket's signals.
    m_socket->disconnect(this);
    m_socket->deleteLater();
}

void SpeechSocket::openOnceProxyIsKnown()
{
    Proxies &proxies = Platform::current().shared<Proxies>();
    const auto proxy = proxies.proxyFor(m_url);
    if (!proxy) {
        connect(&proxies, &Proxies::found, this, &SpeechSocket::openOnceProxyIsKnown, Qt::SingleShotConnection);
        return;
    }
    QUrl url = m_url;
    url.setScheme(url.scheme() == "http"_L1 ? u"ws"_s : u"wss"_s);
    QNetworkRequest request(url);
    for (const auto &[name, value] : m_headers.asKeyValueRange())
        request.setRawHeader(name, value);
    m_socket->setProxy(*proxy);
    m_socket->open(request);
}

void SpeechSocket::send(const QString &text)
{
    m_socket->sendTextMessage(text);
}

void SpeechSocket::receive(Message message)
{
    m_messages << std::move(message);
    if (const auto waiting = std::exchange(m_waiting, nullptr))
        waiting.resume();
}
