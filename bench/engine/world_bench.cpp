// A battlefield with 60 units that move: its draw list is made in under 1 ms, the step of the cameras included.
#include "ZorvikCore/Event.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/assets/Template.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include <benchmark/benchmark.h>

namespace
{
using namespace engine;

struct Battlefield
{
    Owned<Engine> engine;
    Screen* screen;
    std::vector<SceneObject*> units;

    Battlefield()
    {
        ServicesManager::Set<EventManager>(Make<EventManager>());
        engine = Make<Engine>();
        screen = &engine->Part<Screen>();
        auto& assets = engine->Part<Assets>();
        assets.AddFolder("sample/assets");
        Copy(*assets.LoadNow<Template>("example-battle")->Root());
        const char* names[] = {"goblin", "hero_tide_guard", "hero_ember_knight", "bat"};
        for (std::size_t i = 0; i < 60; i++) units.push_back(Copy(*assets.LoadNow<Template>(names[i % 4])->Root()));
        MoveUnits(0);
        engine->Frame();
        screen->MakeList();
    }

    ~Battlefield()
    {
        engine->Close();
        engine.reset();
        ServicesManager::DeleteAll();
    }

    void MoveUnits(int step) const
    {
        for (std::size_t i = 0; i < units.size(); i++)
        {
            const auto place = static_cast<float>(i), along = static_cast<float>(step % 100) / 100;
            units[i]->SetPosition({std::fmod(place, 10.0f) - 5 + along, 0, place / 6 - 5});
            units[i]->FindChild("Root")->SetLocalRotation(Quat::FromEulerDegrees({0, place * 10 + along * 90, 0}));
        }
    }
};

void BattlefieldDrawList(benchmark::State& state)
{
    const Battlefield battlefield;
    int step = 0;
    for (auto _ : state)
    {
        battlefield.MoveUnits(++step);
        battlefield.engine->Frame();
        battlefield.screen->MakeList();
    }
    state.counters["batches"] = static_cast<double>(battlefield.screen->MakeList().Batches().size());
    state.counters["triangles"] = static_cast<double>(battlefield.screen->MakeList().Indices().size() / 3);
}
BENCHMARK(BattlefieldDrawList)->Unit(benchmark::kMicrosecond);

// Paints the battlefield in software. With a graphics card, SDL does this.
void PaintedBattlefield(benchmark::State& state)
{
    const Battlefield battlefield;
    for (auto _ : state) benchmark::DoNotOptimize(battlefield.screen->TakePicture());
}
BENCHMARK(PaintedBattlefield)->Unit(benchmark::kMicrosecond);
} // namespace
