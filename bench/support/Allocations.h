#pragma once
#include <cstddef>

// How often memory was allocated since the program started.
extern std::size_t allocations;
