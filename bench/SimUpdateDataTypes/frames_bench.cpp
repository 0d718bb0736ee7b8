// A frame in which 200 units move, turn, act and are hurt is written in under 100 microseconds and read in under 50.
// Neither allocates.
#include "SimUpdateDataTypes/Frames.h"
#include "bench/support/Allocations.h"
#include <benchmark/benchmark.h>

namespace
{
using namespace frames;

void FillBattle(SimUpdateFrameT& frame)
{
    for (std::uint32_t id = 1; id <= 200; id++)
    {
        const sim::EntityHandle unit(id);
        const auto place = static_cast<std::uint16_t>(id * 300);
        const int health = static_cast<int>(id) * 7;
        frame.UnitPositionChangedEventDataItems.Add() = {unit, place, place};
        frame.UnitRotationChangedEventDataItems.Add() = {unit, static_cast<std::uint8_t>(id)};
        frame.UnitStatsChangedEventDataItems.Add() = {unit, {health, -1}};
        frame.UnitActivityStateChangedEventDataItems.Add() = {unit, {UnitViewActivityState::Moving}};
        frame.UnitDamagedEventDataItems.Add() = {unit, sim::EntityHandle(1), health, true, true, {0, 0, 1}};
    }
}

template <class F>
void Measure(benchmark::State& state, F run)
{
    run();
    const std::size_t before = allocations;
    for (auto _ : state) run();
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations);
}

void FillAndWrite(benchmark::State& state)
{
    SimUpdateFrameT frame;
    FrameWriter writer;
    Measure(state, [&] {
        Clear(frame);
        FillBattle(frame);
        benchmark::DoNotOptimize(writer.Write(frame));
    });
}
BENCHMARK(FillAndWrite)->Unit(benchmark::kMicrosecond);

void Read(benchmark::State& state)
{
    SimUpdateFrameT frame;
    FrameWriter writer;
    FillBattle(frame);
    const Bytes bytes = writer.Write(frame);
    Measure(state, [&] { benchmark::DoNotOptimize(ReadFrame(bytes, frame)); });
    state.counters["bytes"] = static_cast<double>(bytes.size());
}
BENCHMARK(Read)->Unit(benchmark::kMicrosecond);

void Copy(benchmark::State& state)
{
    SimUpdateFrameT frame, copy;
    FillBattle(frame);
    Measure(state, [&] {
        copy = frame;
        benchmark::DoNotOptimize(copy);
    });
}
BENCHMARK(Copy)->Unit(benchmark::kMicrosecond);
} // namespace
