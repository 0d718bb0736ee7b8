// Moving 200 units among walls and finding the units near each of them takes well under 100 microseconds.
#include "KeltoRules/PhysicsSystem.h"
#include <benchmark/benchmark.h>

using namespace sim;
using enum KeltoPhysicsLayers;

static void ATickOf200Units(benchmark::State& state)
{
    EventHub events;
    PhysicsSystem physics(events);
    for (int x = 0; x < 24; x++)
        for (int y = 0; y < 12; y += 3) physics.RegisterAABBCollider({x + 0.5f, y + 0.5f}, {1, 1}, LevelGeometry, None);
    std::vector<Collider2D*> units;
    for (int i = 0; i < 200; i++)
    {
        const Vec2 start{static_cast<float>(i % 50) * 0.4f + 1, static_cast<float>(i / 50) * 3 + 2};
        units.push_back(physics.RegisterCircleCollider(start, 0.25f, EntityTargeting, LevelGeometry));
        physics.RegisterCircleCollider(start, 0.5f, EntityBlocking, None);
    }

    PhysicsSystem::Colliders found;
    float step = 0.1f;
    for (auto _ : state)
    {
        for (Collider2D* unit : units)
        {
            unit->TryMoveToPos(unit->GetPos() + Vec2{step, 0});
            physics.GetOverlapsCircleNonAlloc(unit->GetPos(), 1, EntityTargeting, found);
            benchmark::DoNotOptimize(found.data());
        }
        step = -step;
    }
}
BENCHMARK(ATickOf200Units);
