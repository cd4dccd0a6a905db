/*
 * Keeps a WebSocket on a thread of its own, so that a busy main thread doesn't hold up the
 * traffic. Calls from outside are posted to m_onThread, and what the socket reports is posted back
 * to the main thread through tell(). The connection opens once the proxy is known. While there is
 * no network it tries again each second; other failures and a lost connection end in onClosed,
 * after which the owner needs a new object.
 */
#include "Voice/Realtime/RealtimeSocket.h"

#include "Platform/Expression.h"
#include "Platform/Network/Proxies.h"
#include "Platform/Platform.h"

#include <QCoreApplication>
#include <QTimer>
#include <QWebSocket>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr QStringView lost = u"The connection to OpenAI was lost";

static bool meansNoNetwork(QAbstractSocket::SocketError error)
{
    using enum QAbstractSocket::SocketError;
    // These errors say that the network isn't there yet, as after waking from sleep, so open()
    // tries again instead of reporting them.
    return error == HostNotFoundError || error == NetworkError || error == TemporaryError
        || error == ProxyNotFoundError;
}

/// The status of the server's answer, in words. Qt puts it into a text that names its own functions.
static QString reasonOf(const QString &error)
{
    static const Expression status(uR"(status code: (\d+))");
    // "status code: 401" gives "401". Without a match the code is empty, and the text of the error
    // itself decides.
    const QString code = status->match(error).captured(1);
    if (code == "401"_L1)
        return u"OpenAI refused the key — check it in Settings → Brain"_s;
    if (code == "403"_L1) // the country, the account or a proxy is the reason
        return u"OpenAI doesn't allow Realtime from here, or to your account"_s;
    if (!code.isEmpty())
        return u"OpenAI Realtime answered HTTP %1 — try again later"_s.arg(code);
    return error.startsWith("QWebSocket"_L1) ? u"OpenAI Realtime did not accept the connection"_s
                                             : "OpenAI Realtime: "_L1 + error;
}

RealtimeSocket::RealtimeSocket(QNetworkRequest request, Listener listener)
    : m_request(std::move(request)),
      m_listener(std::make_shared<Listener>(std::move(listener))),
      m_onThread(new QObject)
{
    m_thread.setObjectName("Realtime"_L1);
    m_onThread->moveToThread(&m_thread);
    // The object is deleted as its thread ends, and the QWebSocket goes with it as its child.
    QObject::connect(&m_thread, &QThread::finished, m_onThread, &QObject::deleteLater);
    m_thread.start();
    openOnceProxyIsKnown();
}

RealtimeSocket::~RealtimeSocket()
{
    // Posted like the calls before it, so a text that was sent just before still goes out first.
    // The signals are cut off before closing, so that an intended end isn't reported as a loss.
    // Waiting for the thread keeps the members alive while posted calls still use them.
    QMetaObject::invokeMethod(m_onThread, [this] {
        if (m_socket) {
            m_socket->disconnect(m_onThread);
            if (m_socket->isValid())
                m_socket->close(QWebSocketProtocol::CloseCodeGoingAway);
        }
        m_thread.quit();
    });
    m_thread.wait();
}

void RealtimeSocket::send(const QString &text)
{
    QMetaObject::invokeMethod(m_onThread, [this, text] {
        // A text that comes before the connection stands is dropped, not queued.
        if (m_socket && m_socket->isValid())
            m_socket->sendTextMessage(text);
    });
}

void RealtimeSocket::ping()
{
    QMetaObject::invokeMethod(m_onThread, [this] {
        if (m_socket && m_socket->isValid())
            m_socket->ping();
    });
}

void RealtimeSocket::openOnceProxyIsKnown()
{
    QUrl server = m_request.url();
    // A WebSocket starts as an HTTP request, so the proxy is looked up for the matching HTTP
    // scheme.
    server.setScheme(server.scheme() == "wss"_L1 ? u"https"_s : u"http"_s);
    auto &proxies = Platform::current().shared<Proxies>();
    if (const auto proxy = proxies.proxyFor(server)) {
        QMetaObject::invokeMethod(m_onThread, [this, proxy] { open(*proxy); });
        return;
    }
    // m_onMainThread as the context ends this wait when the socket is destroyed first.
    QObject::connect(
        &proxies, &Proxies::found, &m_onMainThread, [this] { openOnceProxyIsKnown(); }, Qt::SingleShotConnection);
}

void RealtimeSocket::open(const QNetworkProxy &proxy)
{
    // A retry arrives here from the timer and not from a signal of the old socket, which can
    // therefore be deleted at once.
    delete m_socket;
    m_socket = new QWebSocket(QString(), QWebSocketProtocol::VersionLatest, m_onThread);
    m_socket->setProxy(proxy);

    const auto received = [this](const QByteArray &message) {
        tell([message](const Listener &listener) { listener.onMessage(message); });
    };
    const auto closed = [this](const QString &reason) {
        // An error and `disconnected` may both follow from one loss. Cutting the signals off lets
        // only the first be told.
        m_socket->disconnect(m_onThread);
        tell([reason](const Listener &listener) { listener.onClosed(reason); });
    };
    QObject::connect(m_socket, &QWebSocket::binaryMessageReceived, m_onThread, received);
    QObject::connect(m_socket, &QWebSocket::textMessageReceived, m_onThread,
                     [received](const QString &text) { received(text.toUtf8()); });
    QObject::connect(m_socket, &QWebSocket::pong, m_onThread,
                     [this] { tell([](const Listener &listener) { listener.onPong(); }); });

    // Shared by the handlers of this attempt; a retry gets a new one that starts at false.
    const auto wasConnected = std::make_shared<bool>(false);
    QObject::connect(m_socket, &QWebSocket::connected, m_onThread, [this, wasConnected, closed] {
        *wasConnected = true;
        // Connected only now: a failed attempt sends `disconnected` too, before it tells why it failed.
        QObject::connect(m_socket, &QWebSocket::disconnected, m_onThread, [this, closed] {
            const QString reason = m_socket->closeReason();
            closed(lost.toString() + (reason.isEmpty() ? reason : ": "_L1 + reason));
        });
    });
    QObject::connect(m_socket, qOverload<QAbstractSocket::SocketError>(&QWebSocket::error), m_onThread,
                     [this, wasConnected, closed, proxy](QAbstractSocket::SocketError error) {
                         if (*wasConnected)
                             return closed(lost.toString());
                         if (!meansNoNetwork(error))
                             return closed(reasonOf(m_socket->errorString()));
                         // Without this the failed attempt could report more errors and start a
                         // second timer.
                         m_socket->disconnect(m_onThread);
                         QTimer::singleShot(1s, m_onThread, [this, proxy] { open(proxy); });
                     });
    m_socket->open(m_request);
}

void RealtimeSocket::tell(std::function<void(const Listener &)> news)
{
    // The listener is looked up only on the main thread, so news that is still queued when the
    // socket is destroyed there is dropped. The lock also keeps the listener alive while its own
    // callback destroys the socket, as onClosed does with m_nextSocket.
    QMetaObject::invokeMethod(QCoreApplication::instance(), [listener = std::weak_ptr(m_listener), news] {
        if (const auto alive = listener.lock())
            news(*alive);
    });
}
