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
    // The first address of the family that isn't the loopback one; empty without such an address, absent on a
    // system without IPv6. From any thread.
    static Text GetIP(AddressFamily Addfam);
};
