#pragma once
// A parallel loop on all processors, which returns when all of its work is done.
//
//     SideBySide(pictures.size(), [&](std::size_t i) { pictures[i] = Draw(i); });
#include <algorithm>
#include <atomic>
#include <future>
#include <sched.h>
#include <vector>

namespace engine
{
// Returns how many processors this program may use: std::thread::hardware_concurrency counts those of the machine.
inline std::size_t Processors()
{
    static const std::size_t count = [] {
        cpu_set_t own;
        return sched_getaffinity(0, sizeof own, &own) == 0 ? static_cast<std::size_t>(CPU_COUNT(&own)) : 1;
    }();
    return count;
}

// Calls the function with each number below `count`, in no particular order, and returns when all calls are done.
// Rethrows an exception of a call.
template <class F>
void SideBySide(std::size_t count, F&& call)
{
    std::atomic<std::size_t> next = 0;
    const auto work = [&] {
        for (std::size_t i; (i = next++) < count;) call(i);
    };
    std::vector<std::future<void>> helpers; // destroying them waits until they have finished
    for (std::size_t i = 1; i < std::min(count, Processors()); i++)
        helpers.push_back(std::async(std::launch::async, work));
    work();
    for (auto& helper : helpers) helper.get();
}
} // namespace engine
