// A frame step of 1,000 moving objects with animators takes less than 1 ms.
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Event.h"
#include "engine/motion/Animator.h"
#include "engine/scene/Engine.h"
#include <benchmark/benchmark.h>

namespace
{
using namespace engine;

// Animates objects like a battle's units: a figure that bobs, leans and swings its weapon, below an object that walks.
void ThousandAnimators(benchmark::State& state)
{
    ServicesManager::Set<EventManager>(Make<EventManager>());
    ManualClock clock;
    const auto engine = Make<Engine>();
    auto& assets = engine->Part<Assets>();
    assets.AddFolder("sample/assets");
    const auto controller = assets.LoadNow<AnimatorController>("unit-moves");
    std::vector<SceneObject*> units;
    for (int i = 0; i < 1000; i++)
    {
        SceneObject* unit = units.emplace_back(engine->ActiveScene()->AddRoot(Make<SceneObject>("Unit")));
        SceneObject* root = unit->AddChild(Make<SceneObject>("Root"));
        root->AddChild(Make<SceneObject>("Figure"))->AddChild(Make<SceneObject>("WeaponBase"));
        auto* animator = unit->Add<Animator>();
        animator->SetController(controller.result);
        animator->Play("run", static_cast<float>(i) / 1000);
    }
    float x = 0;
    for (auto _ : state)
    {
        clock.Advance(1.0 / 60);
        x += 0.01f;
        for (SceneObject* unit : units) unit->SetLocalPosition({x, 0, 0});
        engine->Frame();
        for (SceneObject* unit : units) benchmark::DoNotOptimize(unit->Child(0)->Child(0)->Child(0)->WorldMatrix());
    }
    engine->Close();
    ServicesManager::DeleteAll();
}
BENCHMARK(ThousandAnimators)->Unit(benchmark::kMicrosecond);
} // namespace
