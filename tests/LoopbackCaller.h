#pragma once

#include <QByteArray>

#include <array>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

/// A plain connection to 127.0.0.1. Each step blocks, for a minute at most.
class LoopbackCaller
{
public:
    explicit LoopbackCaller(quint16 port) : m_socket(::socket(AF_INET, SOCK_STREAM, 0))
    {
        const timeval limit{.tv_sec = 60};
        const int on = 1;
        setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
        setsockopt(m_socket, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
        setsockopt(m_socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        const sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
        (void)::connect(m_socket, reinterpret_cast<const sockaddr *>(&address), sizeof address);
    }
    ~LoopbackCaller() { ::close(m_socket); }
    LoopbackCaller(const LoopbackCaller &) = delete;
    LoopbackCaller &operator=(const LoopbackCaller &) = delete;

    LoopbackCaller &send(const QByteArray &bytes)
    {
        ::send(m_socket, bytes.constData(), bytes.size(), MSG_NOSIGNAL);
        return *this;
    }
    LoopbackCaller &endSending()
    {
        ::shutdown(m_socket, SHUT_WR);
        return *this;
    }
    /// All that comes until the server closes; nothing if it doesn't close, or resets the connection.
    QByteArray answer() const
    {
        QByteArray all;
        std::array<char, 16'384> bytes;
        ssize_t size = 0;
        while ((size = ::recv(m_socket, bytes.data(), bytes.size(), 0)) > 0)
            all.append(bytes.data(), size);
        return size == 0 ? all : QByteArray();
    }

private:
    int m_socket;
};
