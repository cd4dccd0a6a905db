#include "Platform/LoopbackPort.h"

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
