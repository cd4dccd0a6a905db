/*
 * Asks the kernel over a netlink socket for the established TCP connections and collects the
 * inodes of those that sent data lately, in small portions. IPv4 and IPv6 are two dumps on the
 * same socket, one after the other: a request goes out, and its replies are read to the end before
 * the next request.
 */
#include "Platform/Linux/SocketUse.h"

#include <QScopeGuard>

#include <array>

#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/rtnetlink.h>
#include <linux/sock_diag.h>
#include <linux/tcp.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

constexpr quint64 mostForKey = 200; // on the average, as each connection begins with more

static bool ask(int line, quint8 family)
{
    // States are asked for as a bit mask, in which TCP_ESTABLISHED is bit 1.
    constexpr quint32 established = 1 << 1;
    struct
    {
        nlmsghdr head;
        inet_diag_req_v2 wanted;
    } question{};
    question.head.nlmsg_len = sizeof question;
    question.head.nlmsg_type = SOCK_DIAG_BY_FAMILY;
    question.head.nlmsg_flags = NLM_F_REQUEST | NLM_F_DUMP;
    question.wanted.sdiag_family = family;
    question.wanted.sdiag_protocol = IPPROTO_TCP;
    question.wanted.idiag_ext = 1 << (INET_DIAG_INFO - 1);
    question.wanted.idiag_states = established;
    return send(line, &question, sizeof question, 0) == ssize_t(sizeof question);
}

static bool hasSentKeyWithin(std::chrono::milliseconds time, const nlmsghdr &message)
{
    // Behind the fixed part of the message comes a list of attributes; this is its length in
    // bytes, which RTA_NEXT counts down.
    int length = int(message.nlmsg_len - NLMSG_LENGTH(sizeof(inet_diag_msg)));
    const auto *fact = reinterpret_cast<const rtattr *>(static_cast<const inet_diag_msg *>(NLMSG_DATA(&message)) + 1);
    for (; RTA_OK(fact, length); fact = RTA_NEXT(fact, length)) {
        if (fact->rta_type != INET_DIAG_INFO)
            continue;
        const auto &use = *static_cast<const tcp_info *>(RTA_DATA(fact));
        // The average is multiplied out, so that a connection without data segments causes no
        // division by zero. Ten segments may carry 2000 bytes at most.
        return use.tcpi_last_data_sent <= time.count() && use.tcpi_bytes_sent <= mostForKey * use.tcpi_data_segs_out;
    }
    return false;
}

QSet<QString> SocketUse::sentWithin(std::chrono::milliseconds time)
{
    QSet<QString> found;
    // If this fails, sending fails as well and the result stays empty.
    const int line = socket(AF_NETLINK, SOCK_DGRAM | SOCK_CLOEXEC, NETLINK_SOCK_DIAG);
    const auto end = qScopeGuard([line] { close(line); });
    for (const quint8 family : {AF_INET, AF_INET6}) {
        bool isOver = !ask(line, family);
        while (!isOver) {
            alignas(nlmsghdr) std::array<char, 32768> answer;
            const ssize_t size = recv(line, answer.data(), answer.size(), 0);
            isOver = size <= 0;
            auto length = quint32(std::max<ssize_t>(size, 0));
            const auto *message = reinterpret_cast<const nlmsghdr *>(answer.data());
            for (; !isOver && NLMSG_OK(message, length); message = NLMSG_NEXT(message, length)) {
                // A dump ends with a message of another type, NLMSG_DONE or an error, and that
                // stops both loops.
                isOver = message->nlmsg_type != SOCK_DIAG_BY_FAMILY;
                if (!isOver && hasSentKeyWithin(time, *message))
                    found << u"socket:[%1]"_s.arg(static_cast<const inet_diag_msg *>(NLMSG_DATA(message))->idiag_inode);
            }
        }
    }
    return found;
}
