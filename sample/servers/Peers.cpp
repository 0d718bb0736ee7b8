#include "sample/servers/Peers.h"
#include "ZorvikCore/Logger.h"
#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/sock_diag.h>
#include <mutex>
#include <netinet/in.h>
#include <optional>
#include <sys/socket.h>
#include <unistd.h>

// Asks the system whose program has this end of a connection. Unknown once the end is closed.
static std::optional<uid_t> OwnerOf(const sockaddr_in& end, const sockaddr_in& other)
{
    struct
    {
        nlmsghdr head;
        inet_diag_req_v2 end;
    } question{};
    question.head.nlmsg_len = sizeof question;
    question.head.nlmsg_type = SOCK_DIAG_BY_FAMILY;
    question.head.nlmsg_flags = NLM_F_REQUEST;
    question.end.sdiag_family = AF_INET;
    question.end.sdiag_protocol = IPPROTO_TCP;
    question.end.id = {.idiag_sport = end.sin_port,
                       .idiag_dport = other.sin_port,
                       .idiag_src = {end.sin_addr.s_addr},
                       .idiag_dst = {other.sin_addr.s_addr},
                       .idiag_if = 0,
                       .idiag_cookie = {INET_DIAG_NOCOOKIE, INET_DIAG_NOCOOKIE}};
    struct
    {
        nlmsghdr head;
        inet_diag_msg end;
    } answer{};
    const int system = socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_SOCK_DIAG);
    if (send(system, &question, sizeof question, 0) > 0) recv(system, &answer, sizeof answer, 0);
    close(system);
    if (answer.head.nlmsg_type != SOCK_DIAG_BY_FAMILY || answer.end.idiag_inode == 0) return {};
    if (answer.end.id.idiag_dport == 0) return {}; // a program that listens at the same port: this end is closed
    return answer.end.idiag_uid;
}

bool IsOfThisUser(int connection)
{
    sockaddr_in peer{}, here{};
    socklen_t size = sizeof peer;
    getpeername(connection, reinterpret_cast<sockaddr*>(&peer), &size);
    getsockname(connection, reinterpret_cast<sockaddr*>(&here), &size);
    if (const auto owner = OwnerOf(peer, here))
    {
        if (*owner == geteuid() || *owner == 0) return true;
        static std::once_flag told; // else others could fill the disk with such lines
        std::call_once(told, [&] {
            Logger::Warning("Another user's program was refused: the servers only answer the user who runs them",
                            Owner::Default, {{"user", std::to_string(*owner)}}, ReportingMethod::LocalOnly);
        });
        return false;
    }
    // Some systems tell nothing, not even of this end; then everybody is let in. Otherwise the peer has hung up.
    return !OwnerOf(here, peer) && getpeername(connection, reinterpret_cast<sockaddr*>(&peer), &size) == 0;
}
