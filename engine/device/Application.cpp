#include "engine/device/Application.h"
#include "ZorvikCore/Logger.h"
#include <cstring>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace engine
{
static sockaddr_un AddressIn(const std::filesystem::path& folder)
{
    sockaddr_un address{.sun_family = AF_UNIX};
    const std::string path = folder / "links";
    if (path.size() < sizeof address.sun_path) std::memcpy(address.sun_path, path.c_str(), path.size());
    return address;
}

void AppLinks::OnClose()
{
    if (_socket >= 0) close(_socket);
}

void AppLinks::Listen(const std::filesystem::path& folder)
{
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    const sockaddr_un address = AddressIn(folder);
    unlink(address.sun_path); // left by an earlier run
    _socket = socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (bind(_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
        Logger::Warning("No links can reach the game", Owner::Tag10, {{"folder", folder}});
}

bool AppLinks::HandOver(const std::filesystem::path& folder, const std::string& link)
{
    const sockaddr_un address = AddressIn(folder);
    const int way = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const auto sent =
        sendto(way, link.data(), link.size(), 0, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    close(way);
    return sent == static_cast<ssize_t>(link.size());
}

void AppLinks::OnStep(Step step)
{
    if (step != Step::DeviceEvents || _socket < 0) return;
    for (ssize_t size = 0; (size = recv(_socket, nullptr, 0, MSG_PEEK | MSG_TRUNC)) >= 0;) // the next link's length
    {
        std::string link(static_cast<std::size_t>(size), '\0');
        recv(_socket, link.data(), link.size(), 0);
        if (!link.empty()) AppLinkOpened::Fire(link);
    }
}
} // namespace engine
