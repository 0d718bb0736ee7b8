#include "ZorvikCore/UniqueId.h"
#include "ZorvikCore/Format.h"
#include <openssl/rand.h>
#include <stdexcept>

std::string UniqueId::NewRandom()
{
    std::uint64_t halves[2];
    if (RAND_bytes(reinterpret_cast<unsigned char*>(halves), sizeof halves) != 1)
        throw std::runtime_error("the system has no random bytes");
    return Format("{0:x16}{1:x16}", halves[0], halves[1]);
}
