#pragma once
// One battle, as its parts see it: each is given this when it is built, and finds the others here.
//
//     if (IUnit* target = _context.GetEntitySystem().GetActiveEntity<IUnit>(handle)) target->Heal(20);
//
// In its constructor a part may use those that are built before it (SimContext.h).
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
    virtual ~ISimContext() = default;

    virtual const EnvSettings& GetEnvSettings() = 0;
    virtual const IGameDataProvider& GetGameDataProvider() = 0;
    virtual const AbGameDataProvider& GetAbGameDataFetcher() = 0;
    virtual EventHub& GetEventHub() = 0;
    virtual ScratchLists& GetScratchLists() = 0;

    // Everything that is left to chance in the battle, but for the bounties of lanes.
    virtual SimRandom& GetRandomizer() = 0;
    virtual void SeedRandomizer(std::optional<int> seed) = 0; // anew; without a seed, by the clock

    virtual SimTimeSystem& GetTimeSystem() = 0;
    virtual EntitySystem& GetEntitySystem() = 0;
    virtual SkillContextSystem& GetSkillContextSystem() = 0;
    virtual const HeroVarSystem& GetVarSystem() = 0;
    virtual SimulationProjectileSystem& GetProjSystem() = 0;
    virtual SimViewDataCollector& GetSimViewCollectionSystem() = 0;
    virtual CombatManager& GetCombatManager() = 0;
    virtual PhysicsSystem& GetPhysicsSystem() = 0;
    virtual const SkillDefinitionLibrary& GetSkillDefs() = 0;
    virtual SimController& GetSimController() = 0;
    virtual AffectorSystem& GetAffectorSystem() = 0;
    virtual UnitFactory& GetUnitFactory() = 0;
    virtual AutoplaySystem& GetAutoplaySystem() = 0;
    virtual AutoState GetAutoState() = 0;
    virtual const GridRangeLibrary& GetGridRangeLibrary() = 0;
    virtual const StatScalingLibrary& GetStatScaling() = 0;
    virtual StatusEffectLibrary& GetStatusEffectLibrary() = 0;
    virtual SimInputProcessor& GetSimInputProcessor() = 0;
};
} // namespace sim
