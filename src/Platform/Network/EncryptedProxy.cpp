#include "Platform/Network/EncryptedProxy.h"

#include "Platform/Network/SocketPipe.h"

#include <QNetworkProxy>
#include <QSslSocket>

EncryptedProxy::EncryptedProxy(const QUrl &proxy, QObject *parent) : QTcpServer(parent)
{
    setProxy(QNetworkProxy::NoProxy);
    connect(this, &QTcpServer::newConnection, this, [this, proxy] {
        while (QTcpSocket *client = nextPendingConnection()) {
            auto *server = new QSslSocket(client);
            server->setProxy(QNetworkProxy::NoProxy);
            connect(client, &QTcpSocket::disconnected, client, &QObject::deleteLater);
            connect(server, &QSslSocket::errorOccurred, client, [client] {
                // Without an answer Qt would go on waiting.
                client->write("HTTP/1.1 502 No proxy\r\nContent-Length: 0\r\n" + failureHeader + ": 1\r\n\r\n");
                client->disconnectFromHost();
            });
            connect(server, &QSslSocket::encrypted, client, [client, server] {
                server->disconnect(client);
                SocketPipe::join(*client, *server);
            });
            server->connectToHostEncrypted(proxy.host(), quint16(proxy.port(443)));
        }
    });
    listen(QHostAddress::LocalHost);
}

#include "moc_EncryptedProxy.cpp"
