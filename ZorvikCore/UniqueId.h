#pragma once
// Random ids that can't be guessed: 32 digits of 0 to 9 and a to f.
#include <string>

struct UniqueId
{
    static std::string NewRandom();
};
