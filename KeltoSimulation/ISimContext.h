#pragma once
// The context of one battle: each part receives it when it is built, and finds the other parts through it.
//
//     if (IUnit* target = _context.GetEntitySystem().GetActiveEntity<IUnit>(handle)) target->Heal(20);
//
// In its constructor, a part may only use the parts that are built before it (SimContext.h).
#include "KeltoSimulation/Forward.h"
#include <cstdint>
#include <optional>

namespace sim
{
class EventHub;
enum class AutoState : std::int32_t;

class ISimContext
{
  public:
    const EnvSettings& GetEnvSettings();
    const IGameDataProvider& GetGameDataProvider();
    const AbGameDataProvider& GetAbGameDataFetcher();
    EventHub& GetEventHub();
    ScratchLists& GetScratchLists();

    // The source of all randomness in the battle, except for the bounties of lanes.
    SimRandom& GetRandomizer();
    void SeedRandomizer(std::optional<int> seed); // without a seed, it is seeded by the clock

    SimTimeSystem& GetTimeSystem();
    EntitySystem& GetEntitySystem();
    SkillContextSystem& GetSkillContextSystem();
    const HeroVarSystem& GetVarSystem();
    SimulationProjectileSystem& GetProjSystem();
    SimViewDataCollector& GetSimViewCollectionSystem();
    CombatManager& GetCombatManager();
    PhysicsSystem& GetPhysicsSystem();
    const SkillDefinitionLibrary& GetSkillDefs();
    SimController& GetSimController();
    AffectorSystem& GetAffectorSystem();
    UnitFactory& GetUnitFactory();
    AutoplaySystem& GetAutoplaySystem();
    AutoState GetAutoState();
    const GridRangeLibrary& GetGridRangeLibrary();
    const StatScalingLibrary& GetStatScaling();
    StatusEffectLibrary& GetStatusEffectLibrary();
    SimInputProcessor& GetSimInputProcessor();

  private:
    friend SimContext; // no virtual functions, for speed: units look up other parts many times per tick
    ISimContext() = default;
    SimContext& Self();
};
} // namespace sim
