/*
 * Finds out whether a port of this machine is served, and by whose program. `isClosed` tries to
 * connect, while the other functions read the kernel's socket tables, from which `usersAt` picks
 * the owners of listening sockets, and judge those by user number. Nothing is cached, so an answer
 * holds only for the moment of the call.
 */
#include "Platform/Network/LoopbackPort.h"

#include <QFile>

#include <algorithm>
#include <cerrno>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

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
    // Any other outcome, such as a connection still under way, leaves doubt and counts as not
    // closed.
    return error == ECONNREFUSED;
}

static QByteArray kernelsTables()
{
    QByteArray lines;
    for (const QString &path : std::as_const(LoopbackPort::tables())) {
        if (QFile table(path); table.open(QIODevice::ReadOnly))
            lines += table.readAll();
    }
    return lines;
}

/// The users whose programs listen on this port. There may be two: one at 127.0.0.1, and one at ::1.
static QList<uint> usersAt(quint16 port, const QByteArray &tables)
{
    // Addresses are written as the 32-bit words that they are in memory.
    const auto word = [](quint32 number) {
        return QByteArray::number(htonl(number), 16).rightJustified(8, '0').toUpper();
    };
    const QByteArray any = word(INADDR_ANY), loopback = word(INADDR_LOOPBACK), mapped = any + any + word(0xFFFF);
    const QByteArrayList reached{any, loopback, any.repeated(4), mapped + any, mapped + loopback};

    QList<uint> users;
    for (const QByteArray &line : tables.split('\n')) {
        const QByteArrayList columns = line.simplified().split(' ');
        const QByteArrayList local = columns.value(1).split(':');
        // In a row that starts with "0: 0100007F:1F90 00000000:0000 0A", the port is 1F90, which
        // is 8080, and column 7 holds the user. The heading has "st" in column 3 and so drops out.
        const bool isListening = columns.size() > 7 && columns[3] == "0A";
        if (isListening && local.value(1).toUShort(nullptr, 16) == port && reached.contains(local.value(0)))
            users << columns[7].toUInt();
    }
    return users;
}

LoopbackPort::Listener LoopbackPort::listener(quint16 port)
{
    return listenerIn(kernelsTables(), port, ::geteuid());
}

LoopbackPort::Listener LoopbackPort::listenerIn(const QByteArray &tables, quint16 port, uint user)
{
    const QList<uint> users = usersAt(port, tables);
    // Has to come first, as `all_of` is true for an empty list.
    if (users.isEmpty())
        return Listener::Nobody;
    // One stranger is enough: for user 1000, the owners 0 and 1000 give `ThisUser`, but 1000 and
    // 1001 give `Stranger`.
    const bool isTrusted = std::ranges::all_of(users, [user](uint each) { return each == 0 || each == user; });
    return isTrusted ? Listener::ThisUser : Listener::Stranger;
}

bool LoopbackPort::isAnotherPersons(quint16 port)
{
    // Lower numbers count as services: to user 1000, 1001 is another person and 999 is not.
    constexpr uint firstPerson = 1000;
    return std::ranges::any_of(usersAt(port, kernelsTables()),
                               [](uint each) { return each >= firstPerson && each != ::geteuid(); });
}

QStringList &LoopbackPort::tables()
{
    static QStringList paths{u"/proc/net/tcp"_s, u"/proc/net/tcp6"_s}; // a socket of IPv6 may serve both
    return paths;
}
