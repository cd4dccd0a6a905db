#include "Platform/Network/HttpExchange.h"

#include "Platform/Background.h"
#include "Platform/Network/EncryptedProxy.h"
#include "Platform/Network/LoopbackPort.h"
#include "Platform/Network/Proxies.h"
#include "Platform/Platform.h"

#include <QCoreApplication>
#include <QSslError>
#include <QTimer>

#include <tuple>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Stands in for the reply until it is known by which proxy the request goes out, or whether it may.
class ReplyToCome : public QNetworkReply
{
public:
    explicit ReplyToCome(const Http::Request &request)
    {
        setUrl(request.url);
        QTimer::singleShot(request.limit, this, &ReplyToCome::abort);
    }

    void abort() override
    {
        setError(OperationCanceledError, {});
        setFinished(true);
        Q_EMIT finished();
    }

protected:
    qint64 readData(char *, qint64) override { return -1; }
};

static QString seconds(std::chrono::milliseconds time)
{
    return time == 1s ? u"1 second"_s : u"%1 seconds"_s.arg(double(time.count()) / 1000);
}

static quint16 portOf(const QUrl &url)
{
    return quint16(url.port(url.scheme() == "https"_L1 ? 443 : 80));
}

std::optional<HttpError> HttpExchange::obstacle(const Http::Request &request, const std::stop_token &stop)
{
    if (stop.stop_requested())
        return HttpError{HttpError::Cancelled, u"Cancelled."_s};

    const QString scheme = request.url.scheme();
    if ((scheme != "http"_L1 && scheme != "https"_L1) || request.url.host().isEmpty())
        return HttpError{HttpError::Unsendable, u"The address of a server begins with http:// or https://."_s};
    if (!request.url.isValid())
        return HttpError{HttpError::Unsendable,
                         u"The address of %1 is not valid. Check its port."_s.arg(request.url.host())};

    // A key that was pasted with a line break would otherwise add headers of its own.
    for (auto header = request.headers.begin(); header != request.headers.end(); ++header) {
        if (header.value().contains('\n') || header.value().contains('\r'))
            return HttpError{HttpError::Unsendable,
                             u"The header %1 contains a line break."_s.arg(QLatin1String(header.key()))};
    }
    return std::nullopt;
}

HttpExchange::HttpExchange(const Http::Request &request, std::stop_token stop)
    : m_request(request),
      m_stop(std::move(stop)),
      // Not aborted inside request_stop(): the caller of that is still at work, perhaps on another thread.
      m_onStop(m_stop, [this] { QMetaObject::invokeMethod(this, [this] { m_reply->abort(); }, Qt::QueuedConnection); })
{
    if (!m_request.body.isEmpty())
        m_request.method = Http::Post;
    begin();
    if (m_request.limitInAll > 0ms) {
        QTimer::singleShot(m_request.limitInAll, this, [this] {
            if (!m_reply->isRunning())
                return;
            m_isOverdue = true;
            m_reply->abort();
        });
    }
}

HttpExchange::~HttpExchange()
{
    // A caller who stops at the last event of a stream stops just before its end. With a moment more to reach that end,
    // the connection can serve the next request.
    if (m_reply->isRunning() && isSuccess() && !m_stop.stop_requested()) {
        QNetworkReply *reply = m_reply.release();
        reply->setParent(QCoreApplication::instance()); // the program may end first
        connect(reply, &QNetworkReply::finished, reply, &QObject::deleteLater);
        QTimer::singleShot(200ms, reply, &QObject::deleteLater);
    }
}

void HttpExchange::begin()
{
    const bool isForThisComputer = Proxies::isThisComputer(m_request.url);
    const bool tellsSomething = !m_request.body.isEmpty() || m_request.headers.contains("Authorization");
    if (isForThisComputer && !tellsSomething)
        return follow(HttpConnections::start(m_request, QNetworkProxy::NoProxy));
    follow(HttpReply(new ReplyToCome(m_request)));
    if (isForThisComputer)
        sendUnlessToStranger();
    else
        sendOnceProxyIsKnown();
}

/// Another user of this computer may listen on the port of the user's model server, and would get the user's words and
/// keys. So nothing is sent to such a port.
void HttpExchange::sendUnlessToStranger()
{
    const auto isStrangers = [port = portOf(m_request.url)] { return LoopbackPort::isAnotherPersons(port); };
    Background::run(this, isStrangers, [this](bool isHeldBack) {
        if (m_reply->isFinished())
            return; // stopped or overdue
        m_isHeldBack = isHeldBack;
        if (isHeldBack)
            m_reply->abort();
        else
            follow(HttpConnections::start(m_request, QNetworkProxy::NoProxy));
    });
}

void HttpExchange::sendOnceProxyIsKnown()
{
    if (m_reply->isFinished())
        return; // stopped or overdue
    auto &proxies = Platform::current().shared<Proxies>();
    if (const auto proxy = proxies.proxyFor(m_request.url)) {
        m_proxy = *proxy;
        return follow(HttpConnections::start(m_request, *proxy));
    }
    connect(&proxies, &Proxies::found, this, &HttpExchange::sendOnceProxyIsKnown, Qt::SingleShotConnection);
}

void HttpExchange::follow(HttpReply reply)
{
    m_reply = std::move(reply);
    const auto resume = [this] {
        if (m_waiting && hasMoved())
            std::exchange(m_waiting, nullptr).resume();
    };
    connect(m_reply.get(), &QNetworkReply::readyRead, this, resume);
    connect(m_reply.get(), &QNetworkReply::finished, this, resume);
    connect(m_reply.get(), &QNetworkReply::sslErrors, this,
            [this](const QList<QSslError> &errors) { m_distrust = errors.value(0).errorString() + u'.'; });
}

bool HttpExchange::hasMoved()
{
    constexpr qsizetype largestPiece = 32 * 1024;
    if (m_piece.isEmpty() && m_reply->isOpen() && !m_stop.stop_requested())
        m_piece = m_reply->read(largestPiece);
    return !m_piece.isEmpty() || m_reply->isFinished();
}

QCoro::Task<Result<HttpAnswer, HttpError>> HttpExchange::answer()
{
    HttpAnswer answer;
    while (co_await more()) {
        answer.body += takePiece();
        if (answer.body.size() > Http::largestBody)
            co_return HttpError{HttpError::Oversized, u"The answer of %1 is too large."_s.arg(server())};
    }
    if (const auto failed = failure())
        co_return *failed;

    answer.status = status();
    for (const auto &[name, value] : m_reply->rawHeaderPairs())
        answer.headers[name.toLower()] = value;
    if (isSuccess())
        co_return answer;
    co_return HttpError{HttpError::Refused,
                        u"The server at %1 answered with status %2."_s.arg(server()).arg(answer.status), answer};
}

bool HttpExchange::followRedirect()
{
    const QByteArray location = m_reply->rawHeader("Location");
    if (failure() || status() < 300 || status() > 399 || location.isEmpty() || m_request.method == Http::Post)
        return false;

    const auto origin = [](const QUrl &url) { return std::tuple(url.scheme(), url.host(), portOf(url)); };
    const QUrl next = m_request.url.resolved(QUrl::fromEncoded(location));
    if (origin(next) != origin(m_request.url))
        return false;
    m_request.url = next;
    begin();
    return true;
}

int HttpExchange::status() const
{
    return m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
}

QString HttpExchange::server() const
{
    return m_reply->url().adjusted(QUrl::RemoveUserInfo).authority();
}

/// Qt calls most failures of a proxy an unknown error. If it doesn't find the proxy's name, it says that the server
/// wasn't found, and without encryption it says that the server refused when the proxy did.
bool HttpExchange::isProxysFault(QNetworkReply::NetworkError error) const
{
    if (m_proxy.type() == QNetworkProxy::NoProxy)
        return false;
    const bool isHttp = m_proxy.type() == QNetworkProxy::HttpProxy;
    return (error >= QNetworkReply::UnknownNetworkError && error <= QNetworkReply::UnknownProxyError)
        || m_reply->hasRawHeader(EncryptedProxy::failureHeader) || (isHttp && error == QNetworkReply::HostNotFoundError)
        || (isHttp && error == QNetworkReply::ConnectionRefusedError && m_request.url.scheme() == "http"_L1);
}

std::optional<HttpError> HttpExchange::failure() const
{
    if (m_stop.stop_requested())
        return HttpError{HttpError::Cancelled, u"Cancelled."_s};
    if (m_isHeldBack)
        return HttpError{
            HttpError::Unsendable,
            u"Port %1 belongs to another user of this computer; nothing was sent."_s.arg(portOf(m_request.url))};
    if (m_isOverdue)
        return HttpError{
            HttpError::TimedOut,
            u"The server at %1 did not finish its answer within %2."_s.arg(server(), seconds(m_request.limitInAll))};

    const auto error = m_reply->error();
    if (error == QNetworkReply::OperationCanceledError)
        return HttpError{HttpError::TimedOut,
                         u"The server at %1 did not answer within %2."_s.arg(server(), seconds(m_request.limit))};
    if (isProxysFault(error))
        return HttpError{HttpError::Unsendable,
                         u"The proxy %1 lets nothing through to %2."_s.arg(
                             Platform::current().shared<Proxies>().nameOf(m_proxy), server())};
    if (error == QNetworkReply::NoError || (status() != 0 && !isSuccess()))
        return std::nullopt;

    if (error == QNetworkReply::SslHandshakeFailedError)
        return HttpError{HttpError::Untrusted,
                         u"There is no secure connection to %1. %2"_s.arg(server(), m_distrust).trimmed()};
    if (status() != 0 || error == QNetworkReply::RemoteHostClosedError || error == QNetworkReply::ContentReSendError)
        return HttpError{HttpError::Disconnected,
                         u"The server at %1 broke off before its answer was complete."_s.arg(server())};
    return HttpError{HttpError::Unreachable, u"The server at %1 can't be reached."_s.arg(server())};
}
