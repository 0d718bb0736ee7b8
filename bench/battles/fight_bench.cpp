// 60 enemies walk through a level, with all that the screen shows of them. If each is hit once a second, a frame takes
// less than 1 millisecond, or less than 16 including its painting without a graphics card. Without hits, only requests
// to the server allocate.
#include "SimUpdateDataTypes/Quantization.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/game/LocalSimService.h"
#include "battle/visuals/SimViewService.h"
#include "bench/support/Allocations.h"
#include "bench/support/WholeGame.h"
#include "engine/ui/Canvas.h"
#include "services/heroes/HeroService.h"
#include "shell/QualitySettingsService.h"
#include <benchmark/benchmark.h>

using namespace battle;
using namespace frames;
using sim::EntityHandle;

namespace
{
constexpr std::uint32_t units = 60, firstUnit = 1000;
constexpr int ticksInASecond = 20, framesInATick = 3;

struct Fight : WholeGame
{
    SimViewService* view = nullptr;
    std::uint32_t lastFrame = 0;
    float time = 0;

    Fight()
    {
        const auto heroes = The<HeroService>().GetAllOwnedHeroUniqueIds();
        Finish(GameplayLoadingService::LoadAndPlayLevel(LevelLoadData::LocalLoad("level_1_2", heroes, "bench")));
        for (int i = 0; i < 300; i++) Frame(); // until the camera is in its place

        // From now on, the benchmark produces the simulation's frames itself.
        ServicesManager::Delete<LocalSimService>();
        view = ServicesManager::Get<SimViewService>();
        lastFrame = view->GetLastFrameReceived();
        time = view->GetMainSimElapsedTime();
    }

    std::vector<std::uint8_t> NextTick(bool areHit)
    {
        SimUpdateFrameT frame;
        frame.FrameNumber = ++lastFrame;
        frame.GameInfoItem.SimState = GameSimState::Running;
        frame.GameTimeInfoItem.MainSimStream = {sim::MAIN_SIM_HANDLE, time += 1.0f / ticksInASecond};
        for (std::uint32_t i = 0; i < units; i++)
        {
            const EntityHandle unit(firstUnit + i);
            const auto along = static_cast<float>(lastFrame % 200) / 200;
            const Vec2 place{static_cast<float>(i % 10) - 4.5f, static_cast<float>(i / 10) - 3 + along};
            const auto [x, z] = QuantizeXzPos(place);
            frame.UnitPositionChangedEventDataItems.Add() = {unit, x, z};
            if (areHit && i % ticksInASecond == lastFrame % ticksInASecond)
            {
                auto& hit = frame.UnitDamagedEventDataItems.Add();
                hit.AttackedEntityHandle = unit;
                hit.DamageAmount = 12;
                hit.ShowDamageText = hit.ShowHitVfx = true;
                frame.UnitStatsChangedEventDataItems.Add() = {unit, {static_cast<int>(lastFrame % 90) + 5, -1}};
            }
        }
        return Write(frame);
    }

    std::vector<std::uint8_t> Arrival()
    {
        SimUpdateFrameT frame;
        frame.FrameNumber = ++lastFrame;
        frame.GameInfoItem.SimState = GameSimState::Running;
        frame.GameTimeInfoItem.MainSimStream = {sim::MAIN_SIM_HANDLE, time += 1.0f / ticksInASecond};
        for (std::uint32_t i = 0; i < units; i++)
        {
            auto& enemy = frame.EnemySpawnInitDataItems.Add();
            enemy.UnitId = i % 3 ? "enemy_goblin" : "enemy_bat";
            enemy.EntityHandle = EntityHandle(firstUnit + i);
            enemy.PathId = PathEnum::GroundedA;
            frame.UnitStatsChangedEventDataItems.Add() = {enemy.EntityHandle, {60, 100}}; // hurt, so health bars show
            frame.UnitActivityStateChangedEventDataItems.Add() = {enemy.EntityHandle, {UnitViewActivityState::Moving}};
        }
        return Write(frame);
    }

    static std::vector<std::uint8_t> Write(const SimUpdateFrameT& frame)
    {
        FrameWriter writer;
        SimUpdateFramesT batch;
        const Bytes bytes = writer.Write(frame);
        batch.Updates.Add().SerializedData.assign(bytes.begin(), bytes.end());
        const Bytes whole = writer.Write(batch);
        return {whole.begin(), whole.end()};
    }
};

void FightOfSixty(benchmark::State& state)
{
    constexpr int warmUp = 20 * ticksInASecond;
    Fight fight;
    const bool areHit = state.range(0) != 0, isPainted = state.range(1) != 0;
    The<QualitySettingsService>().SetGameplayQualityLevelPreference(state.range(2) ? QualityLevel::Low
                                                                                   : QualityLevel::High);
    if (isPainted) fight.OpenWindow();
    std::vector<std::vector<std::uint8_t>> ticks{fight.Arrival()};
    while (ticks.size() < warmUp + 300) ticks.push_back(fight.NextTick(areHit));
    std::size_t tick = 0;
    int frame = 0;
    const auto show = [&] {
        if (frame++ % framesInATick == 0) fight.view->ReceiveUpdateBytes(ticks.at(tick++));
        fight.Frame();
    };
    while (tick < warmUp) show();
    if (const char* file = std::getenv("SHOT")) fight.screen->TakePicture().SavePng(file);
    std::size_t allocated = 0, pictures = 0;
    for (auto _ : state)
    {
        const std::size_t before = allocations;
        show();
        allocated += allocations - before;
        if (!isPainted) fight.screen->MakeList();
        pictures += !fight.screen->IsPainting();
    }
    state.counters["pictures"] = static_cast<double>(pictures); // a slow picture takes several frames
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocated), benchmark::Counter::kAvgIterations);
}
BENCHMARK(FightOfSixty)
    ->ArgNames({"hit", "painted", "low"})
    ->Args({0, 0, 0})
    ->Args({1, 0, 0})
    ->Args({1, 1, 0})
    ->Args({1, 1, 1})
    ->Iterations(600)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMicrosecond);
} // namespace
