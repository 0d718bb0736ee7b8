#pragma once
// One battle, as its parts see it: each part is given this context when it is built, and finds the others by it.
//
//     if (IUnit* target = _context.GetEntitySystem().GetActiveEntity<IUnit>(handle)) target->Heal(20);
//
// In its constructor a part may use the parts that are built before it (SimContext.h).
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

    // Everything that is left to chance in the battle, but for the bounties of lanes.
    SimRandom& GetRandomizer();
    void SeedRandomizer(std::optional<int> seed); // anew; without a seed, by the clock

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
    friend SimContext; // ISimContext has no virtual functions, since units ask for other parts many times a tick
    ISimContext() = default;
    SimContext& Self();
};
} // namespace sim
