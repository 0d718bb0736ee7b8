#include "engine/device/Application.h"
#include "ZorvikCore/Logger.h"
#include <cstdio>
#include <fcntl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace engine
{
namespace
{
// The socket's address in a folder. It names the opened folder, whose path may be longer than an address can be.
struct Place
{
    const int folder;
    sockaddr_un address{.sun_family = AF_UNIX};

    explicit Place(const std::filesystem::path& path) : folder(open(path.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC))
    {
        std::snprintf(address.sun_path, sizeof address.sun_path, "/proc/self/fd/%d/links", folder);
    }
    Place(const Place&) = delete;
    ~Place() { close(folder); }

    const sockaddr* Address() const { return reinterpret_cast<const sockaddr*>(&address); }
};
} // namespace

void AppLinks::OnClose()
{
    if (_socket >= 0) close(_socket);
}

void AppLinks::Listen(const std::filesystem::path& folder)
{
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    const Place place(folder);
    unlink(place.address.sun_path); // of an earlier run, or of another game
    OnClose();
    _socket = socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (bind(_socket, place.Address(), sizeof place.address) != 0)
        Logger::Warning("No links can reach the game", Owner::Tag10, {{"folder", folder}});
}

bool AppLinks::HandOver(const std::filesystem::path& folder, const std::string& link)
{
    const Place place(folder);
    const int way = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const auto sent = sendto(way, link.data(), link.size(), 0, place.Address(), sizeof place.address);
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
