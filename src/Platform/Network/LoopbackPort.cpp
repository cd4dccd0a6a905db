#include "Platform/Network/LoopbackPort.h"

#include <QFile>

#include <cerrno>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

bool LoopbackPort::isClosed(quint16 port)
{
    const int line = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (line < 0)
        return false;
    const sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    int error = ::connect(line, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0 ? 0 : errno;
    // On this interface the refusal is there as soon as the call returns.
    if (socklen_t size = sizeof error; error == EINPROGRESS)
        ::getsockopt(line, SOL_SOCKET, SO_ERROR, &error, &size);
    ::close(line);
    return error == ECONNREFUSED;
}

LoopbackPort::Listener LoopbackPort::listener(quint16 port)
{
    QByteArray tables;
    for (const char *path : {"/proc/net/tcp", "/proc/net/tcp6"}) { // a socket of IPv6 may serve both
        if (QFile table(QString::fromLatin1(path)); table.open(QIODevice::ReadOnly))
            tables += table.readAll();
    }
    return listenerIn(tables, port, ::geteuid());
}

LoopbackPort::Listener LoopbackPort::listenerIn(const QByteArray &tables, quint16 port, uint user)
{
    // Addresses are written as the 32-bit words that they are in memory.
    const auto word = [](quint32 number) {
        return QByteArray::number(htonl(number), 16).rightJustified(8, '0').toUpper();
    };
    const QByteArray any = word(INADDR_ANY), loopback = word(INADDR_LOOPBACK), mapped = any + any + word(0xFFFF);
    const QByteArrayList reached{any, loopback, any.repeated(4), mapped + any, mapped + loopback};

    Listener found = Listener::Nobody;
    for (const QByteArray &line : tables.split('\n')) {
        const QByteArrayList columns = line.simplified().split(' ');
        const QByteArrayList local = columns.value(1).split(':');
        const bool isListening = columns.size() > 7 && columns[3] == "0A";
        if (!isListening || local.value(1).toUShort(nullptr, 16) != port || !reached.contains(local.value(0)))
            continue;
        if (columns[7] != "0" && columns[7] != QByteArray::number(user))
            return Listener::Stranger;
        found = Listener::ThisUser; // a stranger may still have the port beside us, in the other table
    }
    return found;
}
