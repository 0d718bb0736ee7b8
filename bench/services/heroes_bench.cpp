// Checks each of 500 heroes for possible improvements, as the home screen's badge does, in less than 5 milliseconds.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/WalletService.h"
#include <benchmark/benchmark.h>

static void StepsOf500Heroes(benchmark::State& state)
{
    ServicesManager::Set<EventManager>(Make<EventManager>());
    auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
    std::vector<Task<bool>> loads;
    for (const data::Family* family : data::AllFamilies()) loads.push_back(gameData->LoadFamily(family, true));
    while (WhenAll(loads).IsRunning()) MainLoop::Frame();

    ServicesManager::Set<WalletService>(Make<WalletService>());
    auto* heroes = ServicesManager::Set<HeroService>(Make<HeroService>());
    const auto& ids = gameData->GetResource<SO_HeroData>()->GetKeys();
    for (int i = 0; i < 500; i++)
        HeroUpdated::Fire(std::make_shared<const HeroInstance>(HeroInstance{
            .HeroUniqueId = HeroUniqueId(std::to_string(i)), .HeroId = std::string(ids[i % ids.size()]), .Level = 1}));
    for (auto _ : state)
    {
        HeroUpdated::Fire(heroes->GetAllOwnedHeroes().front()); // so that the heroes are counted again
        for (const HeroRecord& hero : heroes->GetAllOwnedHeroes())
            benchmark::DoNotOptimize(Hero::HasProgressionAvailable(*hero));
    }
    ServicesManager::DeleteAll();
    MainLoop::EndRun();
}
BENCHMARK(StepsOf500Heroes)->Unit(benchmark::kMillisecond);
