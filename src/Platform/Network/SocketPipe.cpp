/*
 * Carries bytes both ways between two sockets. Each direction holds at most 1 MiB in either
 * buffer, so a slow receiver in the end slows the sender.
 */
#include "Platform/Network/SocketPipe.h"

constexpr qint64 mostOnTheWay = 1 << 20;

static void pass(QTcpSocket &from, QTcpSocket &to)
{
    from.setReadBufferSize(mostOnTheWay);
    const auto move = [&from, &to] {
        if (const qint64 room = mostOnTheWay - to.bytesToWrite(); room > 0)
            to.write(from.read(room));
        // Closes only after the last bytes have been read; `disconnectFromHost` still sends what
        // waits in `to`.
        if (from.state() == QAbstractSocket::UnconnectedState && from.bytesAvailable() == 0)
            to.disconnectFromHost();
    };
    QObject::connect(&from, &QTcpSocket::readyRead, &to, move);
    QObject::connect(&from, &QTcpSocket::disconnected, &to, move);
    QObject::connect(&to, &QTcpSocket::bytesWritten, &from, move);
    // Data that came before these connections may be announced by no further signal.
    move();
}

void SocketPipe::join(QTcpSocket &one, QTcpSocket &other)
{
    pass(one, other);
    pass(other, one);
}
