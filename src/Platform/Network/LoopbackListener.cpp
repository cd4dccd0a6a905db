/*
 * Runs a server for each loopback address and turns the sockets they accept into connections. A
 * socket goes from `incomingConnection` to `accept`, which makes room if there are too many and
 * announces the new one with `connected`. Servers and connections are both children of the
 * listener, so `close` can delete the former and leave the latter.
 */
#include "Platform/Network/LoopbackListener.h"

#include "Platform/Network/LoopbackConnection.h"

#include <QNetworkProxy>
#include <QTcpServer>
#include <QTimer>

using namespace std::chrono_literals;

class LoopbackListener::Server : public QTcpServer
{
public:
    explicit Server(LoopbackListener &listener) : QTcpServer(&listener), m_listener(listener)
    {
        setProxy(QNetworkProxy::NoProxy);
        setListenBacklogSize(1024);
        // Qt stops accepting for good when the process runs out of descriptors.
        connect(this, &QTcpServer::acceptError, this, [this] {
            Q_EMIT m_listener.waiting(errorString());
            QTimer::singleShot(1s, this, &QTcpServer::resumeAccepting);
        });
    }

private:
    void incomingConnection(qintptr socket) override { m_listener.accept(int(socket)); }

    LoopbackListener &m_listener;
};

Result<quint16, QString> LoopbackListener::listen(quint16 port)
{
    for (const auto address : {QHostAddress::LocalHost, QHostAddress::LocalHostIPv6}) {
        auto *server = new Server(*this);
        if (server->listen(address, port)) {
            port = server->serverPort();
            continue;
        }
        const bool lacksIPv6 =
            address == QHostAddress::LocalHostIPv6 && server->serverError() != QAbstractSocket::AddressInUseError;
        if (!lacksIPv6) {
            const QString error = server->errorString();
            close();
            return error;
        }
    }
    return port;
}

void LoopbackListener::accept(int socket)
{
    auto *newest = new LoopbackConnection(socket, timeToAsk, this);
    // A cheap test first: the children include the servers, so this count is never too low.
    if (children().size() > mostConnections) {
        const auto open = findChildren<LoopbackConnection *>(Qt::FindDirectChildrenOnly);
        if (open.size() > mostConnections) {
            // Children stand in order of creation. If 256 older connections are all held, the
            // newest is the first that isn't, and is refused.
            const auto *oldest = *std::ranges::find_if_not(open, &LoopbackConnection::isHeld);
            const bool isRefused = oldest == newest;
            delete oldest; // at once: a whole crowd is accepted before the event loop turns
            if (isRefused)
                return;
        }
    }
    Q_EMIT connected(newest);
}

void LoopbackListener::close()
{
    qDeleteAll(findChildren<QTcpServer *>());
}

#include "moc_LoopbackListener.cpp"
