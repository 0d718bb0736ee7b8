// Measures the first picture of each of ten heroes on a stage, where figures are large, and the next one. The
// difference is what stepping to the next hero would cost if the neighbours weren't drawn ahead.
#include "bench/ui/ManyHeroes.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "ui/home/HomeStage.h"
#include <benchmark/benchmark.h>

static void HeroOnStage(benchmark::State& state)
{
    ManyHeroes toolkit;
    auto& screen = toolkit.engine->Part<engine::Screen>();
    screen.SetSize({1080, 1920});
    auto* stage = Copy(*toolkit.assets->LoadNow<engine::Template>("backdrop-coast")->Root())->Get<home::HomeStage>();
    screen.TakePicture();
    const auto* heroes = The<GameDataService>().GetResource<SO_HeroData>();
    for (auto _ : state)
        for (const auto id : heroes->GetKeys())
        {
            state.PauseTiming();
            const Task<> shown = stage->ShowHero(heroes->GetItem(id)->AssetName.Str(), "heroes");
            while (shown.IsRunning()) toolkit.Frame();
            if (state.range(0)) screen.TakePicture();
            state.ResumeTiming();
            screen.TakePicture();
        }
}
BENCHMARK(HeroOnStage)->ArgName("seen")->Arg(0)->Arg(1)->Iterations(1)->Unit(benchmark::kMillisecond);
