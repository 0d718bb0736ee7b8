// What a tick costs while enemies walk and a hero fights some of them. With 60 below 50 microseconds, with 500 below
// 500, and nothing is allocated.
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "KeltoSimulation/units/UnitFactory.h"
#include "bench/support/Allocations.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include <benchmark/benchmark.h>

using namespace sim;

struct Viewer : ISimListener
{
    void ReceiveUpdate(std::uint32_t, std::span<const std::uint8_t>) override {}
};

static void Walk(benchmark::State& state)
{
    TestTime time;
    NoAbTests abTests;
    SampleGameData gameData;
    // It allocates until the frames that are kept fill their history.
    GameSim sim(gameData, abTests, {.TimeSettings = time, .PvpSettings = {.OverrideSecondsOfUpdateHistory = 5}});
    sim.Init({.levelId = "level_1_1",
              .players = {{.playerId = "me", .heroes = {HeroUtility::CreateFake("hero_tide_guard", 60, 0, 1, 1)}}}});
    ISimContext& context = sim.GetContext();
    Viewer viewer;
    sim.SubscribeToViewUpdates(context.GetSimController().GetPlayers()[0]->GetPlayerHandle(), viewer);
    LevelMap& map = context.GetSimController().GetLevelMap();
    Player& player = *context.GetSimController().GetPlayers()[0];
    HeroUnit& hero = player.GetAllHeroInfo()[0]->GetHeroSpawnInstance();
    map.GetTile({3, 7})->TryPlaceHero(hero);
    hero.SetInPlay({});
    for (int i = 0; i < state.range(0); i++)
    {
        auto ogre = context.GetUnitFactory().BuildStandardEnemy(HostilityGroup::EnemyGroupA,
                                                                *gameData.GetItem<SO_EnemyData>("enemy_ogre"), 60);
        ogre->SpawnOnPath(
            {.path = *map.TryGetPathById(data::PathEnum::GroundedA), .targetPlayer = player.GetPlayerHandle()});
        context.GetEntitySystem().Keep(std::move(ogre));
    }
    for (int i = 0; i < 180; i++) sim.Tick();
    const std::size_t before = allocations;
    for (auto _ : state) sim.Tick();
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations);
}
BENCHMARK(Walk)->Arg(60)->Arg(500)->Iterations(180);
