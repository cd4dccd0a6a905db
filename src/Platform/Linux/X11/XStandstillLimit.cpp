#include "Platform/Linux/X11/XStandstillLimit.h"

#include <array>
#include <csignal>

#include <sys/socket.h>

using namespace Qt::StringLiterals;

/// Its input tells that we live and closes when we end. Its output is the line, which is shared: what cuts it here cuts it
/// for us too.
constexpr QStringView watch = uR"(
import os, select, socket
while select.select([0], [], [], 1)[0]:
    if not os.read(0, 100):
        os._exit(0)
socket.socket(fileno=1).shutdown(socket.SHUT_RDWR)
)";

XStandstillLimit::XStandstillLimit(xcb_connection_t *line)
{
    std::array<int, 2> ends{};
    if (::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends.data()) != 0)
        return;
    m_life = Descriptor(ends[0]);
    const Descriptor heard(ends[1]);
    m_watch.emplace(ChildProcess::Command{.program = ChildProcess::find(u"python3"_s),
                                          .arguments = {u"-ISc"_s, watch.toString()},
                                          .inputFile = heard,
                                          .outputFile = xcb_get_file_descriptor(line)});
}

XStandstillLimit::~XStandstillLimit()
{
    if (!m_watch || m_watch->id() == 0)
        return;
    m_watch->signalGroup(SIGKILL);
    m_watch->result(); // leaves no zombie
}

void XStandstillLimit::proveLife() const
{
    ::send(m_life, "", 1, MSG_NOSIGNAL | MSG_DONTWAIT);
}
