#pragma once
// Damaged input for the readers of foreign data. Each .cpp beside this file is a program of its own:
//
//     void Try(std::string_view input) { Check(ReadFrame(written, again), "what was written can't be read"); }
//     std::vector<std::string> Examples() { return {…}; }               // valid ones, which the fuzzer then damages
//
// tools/fuzz runs these programs. An input that crashes one is kept in build/fuzz/found, and can be its argument.
#include <string>
#include <string_view>
#include <vector>

void Try(std::string_view input);
std::vector<std::string> Examples();

void Check(bool holds, const char* otherwise);
