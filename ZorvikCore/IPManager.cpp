#include "ZorvikCore/IPManager.h"
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <memory>
#include <netinet/in.h>
#include <unistd.h>

static bool SystemHasIPv6()
{
    const int probe = socket(AF_INET6, SOCK_DGRAM, 0);
    if (probe >= 0) close(probe);
    return probe >= 0;
}

Text IPManager::GetIP(AddressFamily Addfam)
{
    const bool six = Addfam == AddressFamily::IPv6;
    if (six && !SystemHasIPv6()) return nullptr;

    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) return "";
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(list, freeifaddrs);
    for (const ifaddrs* entry = list; entry; entry = entry->ifa_next)
    {
        const sockaddr* address = entry->ifa_addr;
        if (!address || address->sa_family != (six ? AF_INET6 : AF_INET)) continue;
        const void* bytes = six ? static_cast<const void*>(&reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr)
                                : &reinterpret_cast<const sockaddr_in*>(address)->sin_addr;
        char buffer[INET6_ADDRSTRLEN];
        const std::string_view text = inet_ntop(address->sa_family, bytes, buffer, sizeof buffer);
        if (text != "127.0.0.1" && text != "::1") return text;
    }
    return "";
}
