#include "Platform/Network/RelayedReply.h"

#include <QCoreApplication>
#include <QPointer>
#include <QSslError>
#include <QThread>

#include <algorithm>
#include <atomic>
#include <mutex>
#include <optional>
#include <utility>

namespace {

class NetworkThread
{
public:
    NetworkThread()
    {
        m_thread.setObjectName("Network");
        m_network->moveToThread(&m_thread);
        QObject::connect(&m_thread, &QThread::finished, m_network, &QObject::deleteLater);
        m_thread.start();
    }

    ~NetworkThread()
    {
        m_thread.quit();
        m_thread.wait();
    }

    void post(std::function<void(QObject &network)> work)
    {
        QMetaObject::invokeMethod(m_network, [network = m_network, work = std::move(work)] { work(*network); });
    }

private:
    QThread m_thread;
    QObject *m_network = new QObject;
};

/// Runs from the first request to the end of the application object, which closing a secure connection needs.
NetworkThread *networkThread = nullptr;

/// What has happened to a reply since the main thread last looked.
struct News
{
    QVariant status;
    QList<QNetworkReply::RawHeaderPair> headers;
    QList<QByteArray> blocks;
    QList<QSslError> sslErrors;
    std::optional<QNetworkReply::NetworkError> end;
};

} // namespace

// A server may send without end, and much faster than the main thread reads. Then the connection has to wait.
constexpr qint64 mostUnread = 4 * 1024 * 1024;
constexpr qint64 networkBuffer = 1024 * 1024;

struct RelayedReply::Relay
{
    QPointer<QNetworkReply> reply; ///< for the network's thread only
    std::atomic<qint64> unread = 0; ///< handed over, and not read yet
    std::atomic_bool isWaiting = false; ///< holds back what follows, until the main thread has read most of that

    std::mutex guard;
    RelayedReply *listener = nullptr;
    std::optional<News> news;

    /// Calls the listener once, however much is added before it takes the news.
    void addNews(const std::function<void(News &)> &add)
    {
        const std::scoped_lock lock(guard);
        if (!listener)
            return;
        if (!news) {
            news = News();
            QMetaObject::invokeMethod(listener, &RelayedReply::takeNews, Qt::QueuedConnection);
        }
        add(*news);
    }

    void report(QNetworkReply &from, std::optional<NetworkError> end)
    {
        const QByteArray block = from.isOpen() ? from.readAll() : QByteArray(); // closed after a time-out
        unread += block.size();
        addNews([&](News &latest) {
            latest.status = from.attribute(QNetworkRequest::HttpStatusCodeAttribute);
            latest.headers = from.rawHeaderPairs();
            latest.blocks << block;
            latest.end = end;
        });
    }

    void reportPiece()
    {
        if (unread > mostUnread) {
            isWaiting = true;
            if (unread >= mostUnread / 2 || !isWaiting.exchange(false)) // all may have been read meanwhile
                return;
        }
        if (reply)
            report(*reply, std::nullopt);
    }

    static void follow(const std::shared_ptr<Relay> &relay, QNetworkReply *reply)
    {
        relay->reply = reply;
        // For a request with a body Qt forgets the buffer's size, so it is set again once the body is sent.
        const auto limitBuffer = [reply] { reply->setReadBufferSize(networkBuffer); };
        limitBuffer();
        connect(reply, &QNetworkReply::requestSent, reply, limitBuffer);
        connect(reply, &QNetworkReply::readyRead, reply, [relay] { relay->reportPiece(); });
        connect(reply, &QNetworkReply::finished, reply, [relay, reply] { relay->report(*reply, reply->error()); });
        connect(reply, &QNetworkReply::sslErrors, reply, [relay](const QList<QSslError> &errors) {
            relay->addNews([&errors](News &latest) { latest.sslErrors = errors; });
        });
    }
};

RelayedReply::RelayedReply(const QUrl &url, Sender send) : m_relay(std::make_shared<Relay>())
{
    setUrl(url);
    open(ReadOnly | Unbuffered);
    m_relay->listener = this;
    if (!networkThread) {
        networkThread = new NetworkThread;
        qAddPostRoutine([] { delete std::exchange(networkThread, nullptr); });
    }
    networkThread->post(
        [relay = m_relay, send = std::move(send)](QObject &network) { Relay::follow(relay, send(network)); });
}

RelayedReply::~RelayedReply()
{
    if (isRunning())
        letGo();
}

void RelayedReply::abort()
{
    if (isRunning())
        finish(OperationCanceledError);
}

qint64 RelayedReply::readData(char *to, qint64 most)
{
    qint64 size = 0;
    while (size < most && !m_blocks.isEmpty()) {
        const QByteArrayView rest = QByteArrayView(m_blocks.constFirst()).sliced(m_readOfFirstBlock);
        const qsizetype count = std::min<qsizetype>(rest.size(), most - size);
        std::copy_n(rest.data(), count, to + size);
        size += count;
        m_readOfFirstBlock += count;
        if (count == rest.size()) {
            m_blocks.removeFirst();
            m_readOfFirstBlock = 0;
        }
    }
    m_relay->unread -= size;
    if (m_relay->isWaiting && m_relay->unread < mostUnread / 2 && networkThread && m_relay->isWaiting.exchange(false))
        networkThread->post([relay = m_relay](QObject &) { relay->reportPiece(); });
    return size;
}

void RelayedReply::takeNews()
{
    std::unique_lock lock(m_relay->guard);
    News news = std::exchange(m_relay->news, std::nullopt).value_or(News());
    lock.unlock();
    if (isFinished())
        return; // aborted meanwhile

    if (news.status.isValid() && !attribute(QNetworkRequest::HttpStatusCodeAttribute).isValid()) {
        setAttribute(QNetworkRequest::HttpStatusCodeAttribute, news.status);
        for (const auto &[name, value] : std::as_const(news.headers))
            setRawHeader(name, value);
    }
    m_blocks.append(std::move(news.blocks));
    if (!news.sslErrors.isEmpty())
        Q_EMIT sslErrors(news.sslErrors);
    if (news.end)
        finish(*news.end);
    else
        Q_EMIT readyRead();
}

void RelayedReply::finish(NetworkError error)
{
    letGo();
    setError(error, {});
    setFinished(true);
    Q_EMIT finished();
}

void RelayedReply::letGo()
{
    {
        const std::scoped_lock lock(m_relay->guard);
        m_relay->listener = nullptr;
    }
    if (networkThread) // deleting a reply that is still running closes its connection
        networkThread->post([relay = m_relay](QObject &) { delete relay->reply.data(); });
}
