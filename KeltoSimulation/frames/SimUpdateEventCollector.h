#pragma once
// Writes what happens in a battle into the update frame of the tick, in the order in which it happens.
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"
#include "SimUpdateDataTypes/Frames.h"

namespace sim
{
class SimUpdateEventCollector : public HubListener
{
  public:
    SimUpdateEventCollector(ISimContext& context, frames::SimUpdateFrameT& frame);

    // Adds the events that only this player is told about.
    void CollectFor(const Player& player);
    void PostBuild() { _currencyProjectiles.clear(); }

  private:
    struct Source
    {
        EntityHandle entity;
        frames::ActionSlotId slot;
    };

    struct CurrencyProjectile
    {
        PlayerHandle player;
        Vec3 from;
    };

    std::optional<Source> SourceOf(SkillHandle skill) const;
    template <class Record>
    void AddAction(frames::Items<Record>& items, SkillHandle skill);

    // Units
    void OnHeroSpawned(HeroUnit& hero);
    void OnEnemySpawned(CreepUnit& creep, int remainingSpawns, bool isKillSent);
    void OnHealOpResolved(const HealData& heal, float amount);
    void OnEvasionSuccess(EntityHandle unit);
    void OnInvisChanged(IUnit& unit, bool isInvisible);
    void OnUnitDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle killer);
    void OnAttackOpResolved(const AttackData& attack, float damage);
    void OnEntityLeavingPlay(EntityHandle entity);
    void OnHeroModified(HeroUnit& hero);
    void OnUnitStunned(IUnit& unit, float duration, bool immune);

    // Actions
    void OnActionPrep(SkillHandle skill, SkillContextHandle);
    void OnActionBuffered(SkillHandle skill, SkillContextHandle);
    void OnActionTargetingComplete(SkillHandle skill, SkillContextHandle, const EntityHandles& targets);
    void OnActionWindup(SkillHandle skill, SkillContextHandle);
    void OnActionCast(SkillHandle skill, SkillContextHandle);
    void OnActionInterrupt(SkillHandle skill, SkillContextHandle);
    void OnActionCam(SkillHandle skill, bool begins, const EntityHandles& targets);
    void OnActionSlotChangedBinding(IUnit& unit, data::ActionSlots slot, IAction*, IAction* action);
    void OnManaBurn(SkillHandle skill, float amount);
    void OnManaGainSpecial(SkillHandle skill, float amount);

    // The level and its players
    void OnRuneSpawned(RuneTile& rune);
    void OnGadgetSpawned(Gadget& gadget);
    void OnLevelRestarted();
    void OnLevelStarted();
    void OnSimEnded();
    void OnCombatControllerStarted(const std::string& levelCombatId, PlayerHandle player);
    void OnCombatStepAdvanced(const data::LevelCombatControllerDataT&, int, const std::string& stepId,
                              PlayerHandle player);
    void OnPlayerDamage(Player& player, int, data::PathEnum path, CreepUnit* creep);
    void OnCurrencyProjectileBegin(Vec3 from, PlayerHandle player);
    void OnExternalSpawnQueued(PlayerHandle player, const std::string&);
    void OnRoundStart(PlayerHandle player, float duration);
    void OnDeploymentPointsSourced(PlayerHandle player, int increment, data::DeploymentPointSource source);

    ISimContext& _context;
    frames::SimUpdateFrameT& _frame;
    std::vector<CurrencyProjectile> _currencyProjectiles;
};
} // namespace sim
