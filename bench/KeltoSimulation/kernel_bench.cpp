// Measures a tick without any fighting: units with their own time streams look each other up, and one in ten launches
// something that flies for a second. Below 5 microseconds with 60 units, below 50 with 500, and nothing is allocated.
#include "bench/support/Allocations.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include <benchmark/benchmark.h>

using namespace sim;

namespace
{
struct Shot : TestUnit, ITimeStreamSubscriber
{
    Shot() : TestUnit(EntityType::Projectile) {}
    void ProcessTime(float dt) override { time += dt; }
    float time = 0;
};

struct Fighter : TestUnit, ITimeStreamSubscriber
{
    Fighter(TestBattle& of, EntityType type) : TestUnit(type), battle(of), entities(of.context.GetEntitySystem()) {}

    void ProcessTime(float dt) override
    {
        time += dt;
        for (const EntityHandle other : others)
            if (const IUnit* unit = entities.GetActiveEntity<IUnit>(other)) seen += unit->GetPosition().x;
        if (!shot) return;
        if (shot->IsInPlay() && shot->time < 1) return;
        SimTimeSystem& streams = battle.context.GetTimeSystem();
        entities.RemoveFromPlay(shot->GetEntityHandle());
        streams.Unsubscribe(*shot);
        streams.DestroyTimeStream(stream);
        stream = streams.GenerateTimeStream();
        shot->time = 0;
        streams.Subscribe(*shot, stream);
        entities.SetEntityInPlay(*shot);
    }

    TestBattle& battle;
    EntitySystem& entities;
    std::array<EntityHandle, 10> others;
    std::unique_ptr<Shot> shot;
    TimeStreamHandle stream;
    float time = 0;
    float seen = 0;
};
} // namespace

static void Tick(benchmark::State& state)
{
    TestBattle battle;
    std::vector<std::unique_ptr<Fighter>> units;
    for (int i = 0; i < state.range(0); i++)
    {
        Fighter& unit =
            *units.emplace_back(std::make_unique<Fighter>(battle, i % 4 ? EntityType::Creep : EntityType::Hero));
        battle.Enter(unit, {i * 0.1f, 0});
        SimTimeSystem& time = battle.context.GetTimeSystem();
        time.Subscribe(unit, time.GenerateTimeStream());
        if (i % 10 == 0) unit.shot = std::make_unique<Shot>();
        for (std::size_t k = 0; k < unit.others.size(); k++)
            unit.others[k] = EntityHandle(1 + (i * 7 + k) % state.range(0));
    }
    battle.Tick(2000);
    const std::size_t before = allocations;
    for (auto _ : state) battle.Tick();
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations);
}
BENCHMARK(Tick)->Arg(60)->Arg(500);
