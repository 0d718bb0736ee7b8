#pragma once
#include <cstddef>

// The number of memory allocations since the program started.
extern std::size_t allocations;
