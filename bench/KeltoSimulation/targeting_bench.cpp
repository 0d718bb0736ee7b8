// Measures finding targets in a crowd, ten times a second for each unit; one unit in four is a hero whose range is a
// set of tiles. Below 5 microseconds a tick with 60 units, below 250 with 500, and nothing is allocated.
#include "KeltoSimulation/targeting/Targeting.h"
#include "bench/support/Allocations.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include <benchmark/benchmark.h>

using namespace sim;

static ActionData Attack(data::ActionTypes type, data::PriorityType priority)
{
    ActionData attack;
    attack.ActionType = type;
    attack.RequiredCastTargets = 1;
    attack.MaxCastTargets.RawValue = 1;
    attack.TargetingRadius = 1.5f;
    attack.TargetingGrid.SelectedRangeId = "range_front_3";
    attack.TargetFilteringData = {.UnitTypeTargeting = data::UnitTypeTargetOptions::Both,
                                  .HeroRoleTargeting = data::HeroRoleFilters::Everything,
                                  .UnitElementFiltering = data::UnitElementFilters::Everything,
                                  .AirGroundTargeting = data::AirGroundTargetOptions::GroundAndAir,
                                  .HighLowTargeting = data::HighLowTargetOptions::LowAndHigh,
                                  .TargetingPriority = priority};
    return attack;
}

static void LookForTargets(benchmark::State& state)
{
    TestBattle battle;
    const HeroSnapshot lancer{.Id = "hero_sun_lancer"};
    const ActionData shot = Attack(data::ActionTypes::BasicAttack, data::PriorityType::First);
    const ActionData bite = Attack(data::ActionTypes::Other, data::PriorityType::ClosestToPosition);
    std::vector<std::unique_ptr<TestUnit>> units;
    std::vector<std::unique_ptr<TargetTracker>> trackers;
    for (int i = 0; i < state.range(0); i++)
    {
        const bool isHero = i % 4 == 0;
        units.push_back(isHero ? std::make_unique<TestUnit>(EntityType::Hero, HostilityGroup::PlayerGroupA,
                                                            HeroIdentity{.HeroInstance = &lancer})
                               : std::make_unique<TestUnit>(EntityType::Creep, HostilityGroup::EnemyGroupA));
        units.back()->goalDistance = static_cast<float>(i * 31 % 17);
        battle.Enter(*units.back(), {i * 37 % 120 * 0.1f, i * 53 % 80 * 0.1f});
        trackers.push_back(std::make_unique<TargetTracker>(battle.context, *units.back(), isHero ? shot : bite));
    }
    int ready = 0;
    const auto tick = [&] {
        battle.Tick();
        for (const auto& tracker : trackers) ready += tracker->MeetsTargetingRequirements();
    };
    for (int i = 0; i < 100; i++) tick();
    const std::size_t before = allocations;
    for (auto _ : state) tick();
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations);
    if (!ready) state.SkipWithError("Nobody found a target");
}
BENCHMARK(LookForTargets)->Arg(60)->Arg(500);
