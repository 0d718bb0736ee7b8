// The picker of heroes and the barracks open with 500 of them in less than 10 milliseconds, not counting pictures: only
// those in view have cells.
#include "bench/ui/ManyHeroes.h"
#include "ui/campaigns/HeroSelectMultScreen.h"
#include "ui/heroes/BarracksScreen.h"
#include <benchmark/benchmark.h>

using namespace campaigns;

static void PickerWith500Heroes(benchmark::State& state)
{
    ManyHeroes toolkit;
    const auto picker = toolkit.assets->LoadNow<engine::Template>("ui-screen-hero_select_multiple");
    for (auto _ : state)
    {
        engine::SceneObject* screen = Copy(*picker->Root(), toolkit.canvas);
        const auto opening = screen->Get<HeroSelectMultScreen>()->WillBeginScreen(
            HeroSelectMultScreen::InitData{.multiSelectMode = true});
        state.PauseTiming(); // pictures don't count
        while (opening.IsRunning()) toolkit.Frame();
        state.ResumeTiming();
        screen->Get<HeroSelectMultScreen>()->ShowAnew(); // as happens when the pictures have arrived
        state.PauseTiming();
        Destroy(screen);
        toolkit.Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(PickerWith500Heroes)->Unit(benchmark::kMillisecond);

static void BarracksWith500Heroes(benchmark::State& state)
{
    ManyHeroes toolkit;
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
