// Measures a tick while ten heroes fight a crowd with all they have, including the frames for the player. About 12
// microseconds with 60 units, about 80 with 500 (600 times real time), and nothing is allocated.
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

static void Fight(benchmark::State& state)
{
    TestTime time;
    NoAbTests abTests;
    SampleGameData gameData;
    // A short history, since the simulation allocates until its frame history is full.
    GameSim sim(gameData, abTests, {.TimeSettings = time, .PvpSettings = {.OverrideSecondsOfUpdateHistory = 5}});
    SimInitPlayerInfo me{.playerId = "me"};
    for (const char* hero : {"tide_guard", "ember_knight", "night_blade", "sun_lancer", "tide_dancer", "thorn_archer",
                             "ember_mage", "raven_witch", "moss_healer", "dawn_cleric"})
        me.heroes.push_back(HeroUtility::CreateFake(std::string("hero_") + hero, 60, 0, 1, 1));
    sim.Init({.levelId = "level_1_1", .players = {me}});
    ISimContext& context = sim.GetContext();
    Viewer viewer;
    Player& player = *context.GetSimController().GetPlayers()[0];
    sim.SubscribeToViewUpdates(player.GetPlayerHandle(), viewer);
    LevelMap& map = context.GetSimController().GetLevelMap();
    for (int i = 0; i < 10; i++)
    {
        HeroUnit& hero = player.GetAllHeroInfo()[i]->GetHeroSpawnInstance();
        map.GetTile({i < 5 ? 3 : 4, 10 - i % 5})->TryPlaceHero(hero);
        hero.SetInPlay({});
    }
    std::vector<IUnit*> units;
    const auto comeAnew = [&] {
        context.GetEntitySystem().GetActiveEntities(units);
        for (IUnit* unit : units)
            if (unit->GetType() == EntityType::Creep) unit->Destroy(DestroyType::Cleanup, {});
        for (int i = 10; i < state.range(0); i++)
        {
            auto ogre = context.GetUnitFactory().BuildStandardEnemy(HostilityGroup::EnemyGroupA,
                                                                    *gameData.GetItem<SO_EnemyData>("enemy_ogre"), 60);
            ogre->SpawnOnPath(
                {.path = *map.TryGetPathById(data::PathEnum::GroundedA), .targetPlayer = player.GetPlayerHandle()});
            context.GetEntitySystem().Keep(std::move(ogre));
        }
    };
    // Warm-up: in the first fight, all lists grow to their final size.
    comeAnew();
    for (int i = 0; i < 360; i++) sim.Tick();
    comeAnew();
    for (int i = 0; i < 180; i++) sim.Tick();
    const std::size_t before = allocations;
    for (auto _ : state) sim.Tick();
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations);
    context.GetEntitySystem().GetActiveEntities(units);
    state.counters["units"] = static_cast<double>(units.size());
}
BENCHMARK(Fight)->Arg(60)->Arg(500)->Iterations(180);
