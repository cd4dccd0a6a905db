/*
 * Lets one process ask another, known by its process id, to run a callback, over a local socket
 * whose name both sides derive from that id. The listener checks the caller's user, runs the
 * callback and then answers with one byte. The asking side counts an answer, not the mere
 * connection, as success.
 */
#include "Platform/Linux/ReopenSocket.h"

#include <QLocalSocket>

#include <sys/socket.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

static QString socketName(int pid)
{
    return u"brillhaven-reopen-%1"_s.arg(pid);
}

static bool isThisUser(const QLocalSocket &caller)
{
    // An abstract name has no file permissions, so other users can connect too; the kernel's
    // record of the peer tells them apart.
    ucred peer{};
    socklen_t size = sizeof peer;
    return getsockopt(int(caller.socketDescriptor()), SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0
        && peer.uid == getuid();
}

ReopenSocket::ReopenSocket(std::function<void()> onRequest)
{
    m_server.setSocketOptions(QLocalServer::AbstractNamespaceOption); // leaves no file after a crash
    m_server.listen(socketName(getpid()));
    QObject::connect(&m_server, &QLocalServer::newConnection, [this, onRequest = std::move(onRequest)] {
        while (const std::unique_ptr<QLocalSocket> caller{m_server.nextPendingConnection()}) {
            if (!isThisUser(*caller))
                continue;
            onRequest();
            caller->write("1");
            caller->flush();
        }
    });
}

bool ReopenSocket::request(int pid)
{
    QLocalSocket socket;
    socket.setSocketOptions(QLocalSocket::AbstractNamespaceOption);
    socket.connectToServer(socketName(pid));
    // The system also accepts a connection to a program that hangs, so an answer is waited for.
    return socket.waitForConnected(1000) && socket.waitForReadyRead(3000);
}
