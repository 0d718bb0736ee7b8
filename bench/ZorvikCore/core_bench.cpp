// Firing an event with ten listeners allocates nothing and costs at most five times the ten plain calls. A flow costs
// one allocation, its waits none.
#include "ZorvikCore/Event.h"
#include "ZorvikCore/MainLoop.h"
#include "bench/support/Allocations.h"
#include <benchmark/benchmark.h>

namespace
{
struct Tick : Event<Tick, int>
{
};

struct Counter : Object
{
    long sum = 0;
    [[gnu::noinline]] void Add(int n) { sum += n; }

    Task<> Wait(int frames)
    {
        for (int i = 0; i < frames; i++) co_await NextFrame();
    }
};

// Reports allocations for each iteration.
class Allocations
{
  public:
    explicit Allocations(benchmark::State& state) : _state(state), _before(allocations) {}
    ~Allocations()
    {
        _state.counters["allocations"] =
            benchmark::Counter(static_cast<double>(allocations - _before), benchmark::Counter::kAvgIterations);
    }

  private:
    benchmark::State& _state;
    std::size_t _before;
};

void TenPlainCalls(benchmark::State& state)
{
    std::vector<Owned<Counter>> counters;
    for (int i = 0; i < 10; i++) counters.push_back(Make<Counter>());
    for (auto _ : state)
        for (const auto& counter : counters) counter->Add(1);
}
BENCHMARK(TenPlainCalls);

void EventWithTenListeners(benchmark::State& state)
{
    ServicesManager::Set<EventManager>(Make<EventManager>());
    std::vector<Owned<Counter>> counters;
    for (int i = 0; i < 10; i++) Tick::RegisterListener<&Counter::Add>(counters.emplace_back(Make<Counter>()).get());
    {
        const Allocations count(state);
        for (auto _ : state) Tick::Fire(1);
    }
    ServicesManager::DeleteAll();
}
BENCHMARK(EventWithTenListeners);

void FlowWithTenWaits(benchmark::State& state)
{
    const auto counter = Make<Counter>();
    const Allocations count(state);
    for (auto _ : state)
    {
        counter->Wait(10).Forget();
        for (int i = 0; i < 10; i++) MainLoop::Frame();
    }
}
BENCHMARK(FlowWithTenWaits);
} // namespace
