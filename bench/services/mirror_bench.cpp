// The main thread's work when 500 heroes arrive: less than 5 milliseconds. Their texts are parsed on the thread pool.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "services/collectibles/NftMirror.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/HeroService.h"
#include <benchmark/benchmark.h>

static void FiveHundredHeroesCome(benchmark::State& state)
{
    ServicesManager::Set<EventManager>(Make<EventManager>());
    auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
    std::vector<Task<bool>> loads;
    for (const data::Family* family : data::AllFamilies()) loads.push_back(gameData->LoadFamily(family, true));
    while (WhenAll(loads).IsRunning()) MainLoop::Frame();
    ServicesManager::Set<EquipmentService>(Make<EquipmentService>());
    const auto* heroes = ServicesManager::Set<HeroService>(Make<HeroService>());

    OkDetailsResponse got;
    for (int i = 0; i < 500; i++)
        got.varnos.push_back({.id = std::to_string(i),
                              .family = "hero_ember",
                              .element = "mage",
                              .role = "magedps",
                              .traits = {"one", "two", "three"},
                              .stats = {1, 2, 3},
                              .statsBonusParams = {0.1f, 0.5f, 1},
                              .level = 20,
                              .skill = 3,
                              .evolution = 4,
                              .heroScore = 900,
                              .equipment = {"a" + std::to_string(i), "b" + std::to_string(i)}});
    for (auto _ : state)
    {
        const auto mirror = Make<NftMirror>();
        mirror->Apply(got);
    }
    if (heroes->GetAllOwnedHeroes().size() != got.varnos.size()) state.SkipWithError("they haven't come");
    ServicesManager::DeleteAll();
    MainLoop::EndRun();
}
BENCHMARK(FiveHundredHeroesCome)->Unit(benchmark::kMillisecond);
