#include "Platform/Linux/X11/XStandstillLimit.h"

#include <array>
#include <csignal>

#include <sys/socket.h>

using namespace Qt::StringLiterals;

/// Its input tells that we live and closes when we end. Its output is the line, which is shared: what cuts it here cuts it
/// for us too. Perl starts many times faster than Python.
constexpr QStringView watch = uR"(
vec($input, 0, 1) = 1;
while (select($ready = $input, undef, undef, $ARGV[0])) {
    sysread(STDIN, $beats, 100) or exit;
}
shutdown(STDOUT, 2);
)";

XStandstillLimit::XStandstillLimit(xcb_connection_t *line, std::chrono::seconds longest)
{
    std::array<int, 2> ends{};
    if (::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends.data()) != 0)
        return;
    m_life = Descriptor(ends[0]);
    const Descriptor heard(ends[1]);
    m_watch.emplace(ChildProcess::Command{.program = ChildProcess::find(u"perl"_s),
                                          .arguments = {u"-e"_s, watch.toString(), QString::number(longest.count())},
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
