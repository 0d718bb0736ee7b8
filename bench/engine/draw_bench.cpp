// The draw list of 500 pictures and 100 texts is made in under 2 ms, in few batches, and a frame in which nothing
// changes allocates nothing.
#include "ZorvikCore/Event.h"
#include "ZorvikCore/MainLoop.h"
#include "bench/support/Allocations.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include <benchmark/benchmark.h>

namespace
{
using namespace engine;

// A full screen of the sample's sprites. Run it from the project's folder.
struct FullScreen
{
    Owned<Engine> engine;
    Screen* screen;
    std::vector<Label*> labels;

    FullScreen()
    {
        ServicesManager::Set<EventManager>(Make<EventManager>());
        engine = Make<Engine>();
        screen = &engine->Part<Screen>();
        auto& assets = engine->Part<Assets>();
        assets.AddFolder("sample/assets");
        const std::vector<std::string> addresses = assets.Addresses<Sprite>();
        SceneObject* canvas = engine->ActiveScene()->AddRoot(Make<SceneObject>("Canvas"));
        canvas->Add<Canvas>();
        for (int i = 0; i < 500; i++)
        {
            SceneObject* object = canvas->AddChild(Make<SceneObject>("Picture"));
            object->SetAnchoring(
                {.anchoredPosition = {static_cast<float>(i % 25) * 40 - 500, static_cast<float>(i) - 250},
                 .sizeDelta = {80, 80}});
            auto* image = object->Add<Image>();
            image->SetSprite(assets.LoadNow<Sprite>(addresses[static_cast<std::size_t>(i) % addresses.size()]).result);
            image->SetKind(i % 2 ? ImageKind::Sliced : ImageKind::Simple);
            if (i % 5) continue;
            SceneObject* text = object->AddChild(Make<SceneObject>("Text"));
            text->SetAnchoring({.sizeDelta = {300, 60}});
            labels.push_back(text->Add<Label>());
            labels.back()->SetText("A text of <color=red>thirty-two</color> letters");
            labels.back()->SetMaterial(assets.LoadNow<FontMaterial>("text-outline").result);
        }
        engine->Frame();
        screen->MakeList();
    }

    ~FullScreen()
    {
        engine->Close();
        engine.reset();
        ServicesManager::DeleteAll();
    }
};

void FrameWithoutChanges(benchmark::State& state)
{
    const FullScreen full;
    full.engine->Frame();
    full.screen->MakeList();
    const std::size_t before = allocations;
    for (auto _ : state)
    {
        full.engine->Frame();
        full.screen->MakeList();
    }
    state.counters["allocations"] = static_cast<double>(allocations - before);
    state.counters["batches"] = static_cast<double>(full.screen->MakeList().Batches().size());
}
BENCHMARK(FrameWithoutChanges)->Unit(benchmark::kMicrosecond);

// Lays out 100 changed texts. A text that the player types changes with each letter.
void HundredNewTexts(benchmark::State& state)
{
    const FullScreen full;
    int number = 0;
    for (auto _ : state)
    {
        number++;
        for (Label* label : full.labels)
            label->SetText("A <b>text</b> of " + std::to_string(number) + " letters and more");
        full.screen->MakeList();
    }
}
BENCHMARK(HundredNewTexts)->Unit(benchmark::kMicrosecond);

// Draws all sprites at once, on one thread. The game draws each one when it is first seen.
void EverySprite(benchmark::State& state)
{
    const FullScreen full;
    auto& assets = full.engine->Part<Assets>();
    for (auto _ : state)
        for (const std::string& address : assets.Addresses<Sprite>())
            benchmark::DoNotOptimize(assets.LoadNow<Sprite>(address)->Draw());
}
BENCHMARK(EverySprite)->Unit(benchmark::kMillisecond);

// Paints the screen in software. With a graphics card, SDL does this.
void PaintedPicture(benchmark::State& state)
{
    const FullScreen full;
    for (auto _ : state) benchmark::DoNotOptimize(full.screen->TakePicture());
}
BENCHMARK(PaintedPicture)->Unit(benchmark::kMicrosecond);

// Measures a frame that is identical to the last one, and so isn't painted.
void ScreenAtRest(benchmark::State& state)
{
    const FullScreen full;
    Changes changes;
    for (auto _ : state) changes.Look(full.screen->MakeList(), full.screen->Size(), {});
}
BENCHMARK(ScreenAtRest)->Unit(benchmark::kMicrosecond);
} // namespace
