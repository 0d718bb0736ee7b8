// The picker of heroes and the barracks open with 500 of them in less than 10 milliseconds, pictures apart: only those in
// view have cells.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "bench/toolkit/Toolkit.h"
#include "engine/assets/Template.h"
#include "services/above/CollectibleEvents.h"
#include "services/heroes/HeroService.h"
#include "ui/campaigns/HeroSelectMultScreen.h"
#include "ui/heroes/BarracksScreen.h"
#include <benchmark/benchmark.h>

using namespace campaigns;

// What both of them need.
static void Add500Heroes()
{
    auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
    std::vector<Task<bool>> loads;
    for (const data::Family* family : data::AllFamilies()) loads.push_back(gameData->LoadFamily(family, true));
    while (WhenAll(loads).IsRunning()) MainLoop::Frame();
    ServicesManager::Set<HeroService>(Make<HeroService>());
    const auto& ids = gameData->GetResource<SO_HeroData>()->GetKeys();
    for (int i = 0; i < 500; i++)
        HeroUpdated::Fire(std::make_shared<const HeroInstance>(HeroInstance{
            .HeroUniqueId = HeroUniqueId(std::to_string(i)), .HeroId = std::string(ids[i % ids.size()]), .Level = 1}));
}

static void PickerWith500Heroes(benchmark::State& state)
{
    Toolkit toolkit;
    Add500Heroes();
    const auto picker = toolkit.assets->LoadNow<engine::Template>("ui-screen-hero_select_multiple");
    for (auto _ : state)
    {
        engine::SceneObject* screen = Copy(*picker->Root(), toolkit.canvas);
        const auto opening = screen->Get<HeroSelectMultScreen>()->WillBeginScreen(
            HeroSelectMultScreen::InitData{.multiSelectMode = true});
        state.PauseTiming(); // for their pictures
        while (opening.IsRunning()) toolkit.Frame();
        state.ResumeTiming();
        screen->Get<HeroSelectMultScreen>()->ShowAnew(); // as when it has them
        state.PauseTiming();
        Destroy(screen);
        toolkit.Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(PickerWith500Heroes)->Unit(benchmark::kMillisecond);

static void BarracksWith500Heroes(benchmark::State& state)
{
    Toolkit toolkit;
    Add500Heroes();
    const auto barracks = toolkit.assets->LoadNow<engine::Template>("ui-screen-barracks");
    for (auto _ : state)
    {
        engine::SceneObject* screen = Copy(*barracks->Root(), toolkit.canvas);
        benchmark::DoNotOptimize(screen->Get<heroes::BarracksScreen>()->WillBeginScreen({}));
        state.PauseTiming();
        Destroy(screen);
        toolkit.Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(BarracksWith500Heroes)->Unit(benchmark::kMillisecond);
