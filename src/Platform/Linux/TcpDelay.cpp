#include "Platform/Network/TcpDelay.h"

#include <cstdlib>
#include <memory>

#include <dirent.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

/// Qt doesn't tell which socket a request has, so this goes through all of them.
void TcpDelay::end()
{
    const std::unique_ptr<DIR, int (*)(DIR *)> open(opendir("/proc/self/fd"), closedir);
    while (const dirent *entry = open ? readdir(open.get()) : nullptr) {
        const int descriptor = std::atoi(entry->d_name);
        int protocol = 0;
        socklen_t size = sizeof protocol;
        const int yes = 1;
        if (::getsockopt(descriptor, SOL_SOCKET, SO_PROTOCOL, &protocol, &size) == 0 && protocol == IPPROTO_TCP)
            ::setsockopt(descriptor, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    }
}
