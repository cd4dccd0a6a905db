#include "Platform/Network/HttpConnections.h"

#include "Platform/HarmlessQtMessages.h"
#include "Platform/Network/RelayedReply.h"
#include "Platform/Network/TcpDelay.h"

#include <QCoreApplication>
#include <QNetworkAccessManager>
#include <QNetworkInterface>
#include <QThread>

#include <algorithm>
#include <cstring>

using namespace Qt::StringLiterals;

/// Qt repeats a request whose connection broke, also a POST that the server may have carried out already.
/// It gives up when it can't read the body from its beginning again.
class BodyToSendOnce : public QIODevice
{
public:
    explicit BodyToSendOnce(const QByteArray &body) : m_body(body) { open(ReadOnly | Unbuffered); }

    qint64 size() const override { return m_body.size(); }
    bool seek(qint64) override { return false; }

protected:
    qint64 readData(char *to, qint64 most) override
    {
        const qint64 size = std::min<qint64>(most, m_body.size() - pos());
        std::memcpy(to, m_body.constData() + pos(), size_t(size));
        return size;
    }
    qint64 writeData(const char *, qint64) override { return -1; }

private:
    QByteArray m_body;
};

/// Gives Qt always the same proxy. Without a proxy, "NoProxy" would leave plain connections without a buffer, and when
/// one breaks, Qt may take that for the end of the answer. "DefaultProxy" means no proxy here too, but with a buffer.
class OneProxy : public QNetworkProxyFactory
{
public:
    OneProxy(const QNetworkProxy &proxy, const QList<QHostAddress> &addresses) : proxy(proxy), addresses(addresses) {}

    const QNetworkProxy proxy;
    QList<QHostAddress> addresses; ///< of this computer, when its manager last made a connection

private:
    QList<QNetworkProxy> queryProxy(const QNetworkProxyQuery &query) override
    {
        if (query.protocolTag() == "http"_L1 && proxy.type() == QNetworkProxy::NoProxy)
            return {QNetworkProxy(QNetworkProxy::DefaultProxy)};
        return {proxy};
    }
};

/// Qt complains when a server's name isn't found after its request was cancelled.
static bool isAboutCancelledLookup(const QMessageLogContext &, QtMsgType, const QString &message)
{
    return message.contains("_q_hostLookupFinished could not de-queue request"_L1);
}

/// Qt opens at most six connections to a server and lets further requests wait. Streams hold theirs for minutes,
/// so a request that would wait gets a manager with connections of its own. So does each proxy.
static QNetworkAccessManager &managerFor(QObject &network, const QUrl &url, const QNetworkProxy &proxy)
{
    constexpr int connections = 6;
    const QList<QHostAddress> addresses = QNetworkInterface::allAddresses();
    const auto managers = network.findChildren<QNetworkAccessManager *>(Qt::FindDirectChildrenOnly);
    for (QNetworkAccessManager *manager : managers) {
        auto &way = *static_cast<OneProxy *>(manager->proxyFactory());
        if (way.proxy != proxy)
            continue;
        const auto replies = manager->findChildren<QNetworkReply *>(Qt::FindDirectChildrenOnly);
        // A kept connection whose own address is gone would let a request hang for minutes.
        if (way.addresses != addresses) {
            if (std::ranges::any_of(replies, &QNetworkReply::isRunning)) // they would end, too
                continue;
            manager->clearConnectionCache();
            way.addresses = addresses;
        }
        const auto busy = std::count_if(replies.begin(), replies.end(), [&url](const QNetworkReply *reply) {
            return reply->isRunning() && reply->url().authority() == url.authority();
        });
        if (busy < connections)
            return *manager;
    }
    // Otherwise Qt itself would look for the default proxy, and all other answers would wait for that.
    if (managers.isEmpty())
        QNetworkProxy::setApplicationProxy(QNetworkProxy::NoProxy);
    dropHarmlessQtMessages<isAboutCancelledLookup>();
    auto *manager = new QNetworkAccessManager(&network);
    manager->setProxyFactory(new OneProxy(proxy, addresses));
    return *manager;
}

static QNetworkReply *send(const Http::Request &request, const QNetworkProxy &proxy, QNetworkAccessManager &manager)
{
    QNetworkRequest call(request.url);
    call.setTransferTimeout(int(request.limit.count()));
    call.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    call.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
    call.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
    call.setAttribute(QNetworkRequest::AuthenticationReuseAttribute, QNetworkRequest::Manual);
    call.setAttribute(QNetworkRequest::Http2AllowedAttribute, false); // Qt 6.4 reads its headers unsafely
    call.setRawHeader("User-Agent", "Brillhaven/" BRILLHAVEN_VERSION);
    for (auto header = request.headers.begin(); header != request.headers.end(); ++header)
        call.setRawHeader(header.key(), header.value());
    // Qt signs in to a proxy only on the way to an encrypted server.
    if (request.url.scheme() == "http"_L1 && proxy.type() == QNetworkProxy::HttpProxy && !proxy.user().isEmpty())
        call.setRawHeader("Proxy-Authorization",
                          "Basic " + (proxy.user() + u':' + proxy.password()).toUtf8().toBase64());

    if (request.method == Http::Get)
        return manager.get(call);
    if (request.method == Http::Head)
        return manager.head(call);
    auto *body = new BodyToSendOnce(request.body);
    QNetworkReply *reply = manager.post(call, body);
    body->setParent(reply);
    return reply;
}

HttpReply HttpConnections::start(const Http::Request &request, const QNetworkProxy &proxy)
{
    Q_ASSERT(QThread::currentThread() == QCoreApplication::instance()->thread());
    return HttpReply(new RelayedReply(request.url, [request, proxy](QObject &network) {
        QNetworkReply *reply = send(request, proxy, managerFor(network, request.url, proxy));
        QObject::connect(reply, &QNetworkReply::requestSent, reply, TcpDelay::end);
        return reply;
    }));
}
