#pragma once
// Work that has to be done before the frame goes on, shared by all processors.
//
//     SideBySide(pictures.size(), [&](std::size_t i) { pictures[i] = Draw(i); });
#include <algorithm>
#include <atomic>
#include <future>
#include <sched.h>
#include <vector>

namespace engine
{
// The processors that this program may use: std::thread::hardware_concurrency counts those of the whole machine.
inline std::size_t Processors()
{
    static const std::size_t count = [] {
        cpu_set_t own;
        return sched_getaffinity(0, sizeof own, &own) == 0 ? static_cast<std::size_t>(CPU_COUNT(&own)) : 1;
    }();
    return count;
}

// Calls the function with each number below the count, in no certain order, and returns when all is done. An exception
// of a call is thrown here.
template <class F>
void SideBySide(std::size_t count, F&& call)
{
    std::atomic<std::size_t> next = 0;
    const auto work = [&] {
        for (std::size_t i; (i = next++) < count;) call(i);
    };
    std::vector<std::future<void>> helpers; // end before it returns
    for (std::size_t i = 1; i < std::min(count, Processors()); i++)
        helpers.push_back(std::async(std::launch::async, work));
    work();
    for (auto& helper : helpers) helper.get();
}
} // namespace engine
