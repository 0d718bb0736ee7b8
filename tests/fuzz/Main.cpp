#include "tests/fuzz/Fuzz.h"
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

void Check(bool holds, const char* otherwise)
{
    if (holds) return;
    std::puts(otherwise);
    std::abort();
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size)
{
    Try({reinterpret_cast<const char*>(bytes), size});
    return 0;
}

// Writes the examples into the folder from which the fuzzer begins.
extern "C" int LLVMFuzzerInitialize(int* count, char*** arguments)
{
    const std::filesystem::path folder = (*arguments)[*count - 1];
    if (!std::filesystem::is_directory(folder)) return 0;
    int number = 0;
    for (const std::string& example : Examples())
        std::ofstream(folder / ("example-" + std::to_string(number++)), std::ios::binary) << example;
    return 0;
}
