#pragma once
// The device's own address in its network.
#include "ZorvikCore/Text.h"
#include <cstdint>

enum class AddressFamily : std::int32_t
{
    IPv4,
    IPv6
};

struct IPManager
{
    // Returns the first address of the family that isn't a loopback address; empty if there is none. For IPv6, null if
    // the system doesn't have it. May be called from any thread.
    static Text GetIP(AddressFamily Addfam);
};
