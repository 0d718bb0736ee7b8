// Measures a frame, from its bytes to the last listener, while 200 units walk and fight. Below 0.2 milliseconds, and
// nothing is allocated.
#include "SimUpdateDataTypes/Quantization.h"
#include "battle/client/ClientSimEventForwarder.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/ClientUpdateBuffer.h"
#include "bench/support/Allocations.h"
#include "shell/NetworkLogService.h"
#include <benchmark/benchmark.h>

using namespace battle;
using namespace frames;
using sim::EntityHandle;

static constexpr std::uint32_t units = 200, warmUp = 100, frameCount = 1000;

static std::vector<std::uint8_t> FrameOfAFight(std::uint32_t number)
{
    SimUpdateFrameT frame;
    frame.FrameNumber = number;
    frame.GameInfoItem.SimState = GameSimState::Running;
    frame.GameTimeInfoItem.MainSimStream = {sim::MAIN_SIM_HANDLE, 0.05f * static_cast<float>(number)};
    for (std::uint32_t unit = 1; unit <= units; unit++)
    {
        const Vec2 place{static_cast<float>(unit % 20), 0.01f * static_cast<float>(number)};
        if (number == 1)
        {
            auto& spawned = frame.EnemySpawnInitDataItems.Add();
            spawned.UnitId = "enemy_goblin";
            spawned.EntityHandle = EntityHandle(unit);
            spawned.InitialPos = {place.x, 0, place.y};
        }
        const auto [x, z] = QuantizeXzPos(place);
        frame.UnitPositionChangedEventDataItems.Add() = {EntityHandle(unit), x, z};
        frame.UnitRotationChangedEventDataItems.Add() = {EntityHandle(unit),
                                                         QuantizeHeadingToYAxisRot({1, 0, place.y})};
        if (unit % 5 != number % 5) continue;
        frame.UnitStatsChangedEventDataItems.Add() = {EntityHandle(unit), {static_cast<int>(number % 90) + 1, -1}};
        frame.UnitDamagedEventDataItems.Add().AttackedEntityHandle = EntityHandle(unit);
    }
    FrameWriter writer;
    SimUpdateFramesT batch;
    const Bytes bytes = writer.Write(frame);
    batch.Updates.Add().SerializedData.assign(bytes.begin(), bytes.end());
    const Bytes whole = writer.Write(batch);
    return {whole.begin(), whole.end()};
}

struct Listener : Object
{
    Listener() { ClientUnitDamagedEvent::RegisterListener<&Listener::OnDamaged>(this); }
    void OnDamaged(const UnitDamagedEventDataT&) { count++; }
    int count = 0;
};

static void ShowFrame(benchmark::State& state)
{
    std::vector<std::vector<std::uint8_t>> fight;
    for (std::uint32_t number = 1; number <= warmUp + frameCount; number++) fight.push_back(FrameOfAFight(number));
    ServicesManager::Set<EventManager>(Make<EventManager>());
    ServicesManager::Set<NetworkLogService>(Make<NetworkLogService>());
    ClientUpdateBuffer buffer(false);
    UpdateState shown;
    Listener listener;
    auto next = fight.begin();
    const auto show = [&] {
        buffer.PushUpdateData(*next++);
        buffer.Tick(0.05f);
        while (buffer.TryGetNextInterpolatedFrame(shown)) ForwardEvents(shown.BaseFrame);
    };
    for (std::uint32_t i = 0; i < warmUp; i++) show();
    const std::size_t before = allocations;
    for (auto _ : state) show();
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations);
    state.counters["events"] = listener.count;
    ServicesManager::DeleteAll();
}
BENCHMARK(ShowFrame)->Iterations(frameCount)->Unit(benchmark::kMicrosecond);
