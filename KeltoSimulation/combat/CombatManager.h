#pragma once
// Resolves attacks, heals, blocks, sales and enemies that get through: at once, with all that follows from them.
//
//     combat.ProcessOperation(AttackData{.sourceHandle = archer, .targetHandle = goblin, .damage = 30});
//
// If the source or target of an attack or heal is no longer in play, nothing happens. Listeners may attack in turn; an
// endless exchange is cut off.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/HandleTable.h"
#include "KeltoSimulation/combat/BlockingSystem.h"
#include "KeltoSimulation/combat/EvasionSystem.h"
#include <optional>

namespace sim
{
// Changes to one attack or heal. Each counts as one more source of the attacker's or healer's stat.
struct DamageMods
{
    std::optional<float> CritDamageMult;
    std::optional<float> ArmorPierce;
};

struct AttackData
{
    EntityHandle sourceHandle;
    EntityHandle targetHandle;
    SkillContextBase* sourceContext = nullptr; // the attacking skill, whose script may change the damage
    float damage = 0;
    bool isCrit = false;
    bool considerAsAbility = false;
    DamageMods damageMods;
    data::ContextTagTypes contextTags = data::ContextTagTypes::None;

    // These tell the client how to show the hit.
    Vec3 impactDirection;
    bool hideGenericHitVfx = false;
    bool hideDamageText = false;
};

struct HealData
{
    EntityHandle sourceHandle;
    EntityHandle targetHandle;
    SkillContextBase* sourceContext = nullptr;
    float healAmount = 0;
    bool isCrit = false;
    DamageMods healMods;
    data::ContextTagTypes contextTags = data::ContextTagTypes::None;
};

struct BlockData
{
    EntityHandle hero;
    EntityHandle target;
    bool block = true; // false: releases the enemy
};

// The damage to a player when an enemy reaches the end of its path.
struct PlayerDamageData
{
    EntityHandle creep;
    int damage = 0;
    data::PathEnum pathId{};
    PlayerHandle player;
};

struct SellData
{
    EntityHandle hero;
};

// An amount of damage or healing on its way from a unit to its target.
struct CombatValue
{
    float amount = 0;
    bool isCrit = false;
    data::ContextTagTypes contextTags = data::ContextTagTypes::None;
};

// Changes the combat numbers of the entity for which it is registered, as most passive skills do. The functions for
// damage and healing receive the unit that is hit or healed, and the skill that does it.
class ICombatValueProcessor
{
  public:
    virtual float ProcessOutgoingDamage(EntityHandle, SkillContextBase*, const CombatValue& value)
    {
        return value.amount;
    }
    virtual float ProcessIncomingDamage(EntityHandle, SkillContextBase*, const CombatValue& value)
    {
        return value.amount;
    }
    virtual float ProcessOutgoingHeal(EntityHandle, SkillContextBase*, const CombatValue& value)
    {
        return value.amount;
    }
    virtual float ProcessIncomingHeal(EntityHandle, SkillContextBase*, const CombatValue& value)
    {
        return value.amount;
    }
    virtual int ProcessSellValue(int value) { return value; }
    virtual float ProcessCritChance(float chance) { return chance; }

  protected:
    ~ICombatValueProcessor() = default;
};

class CombatManager
{
  public:
    // Scope guard for anything that scripts may respond to, with all their responses. It limits how deeply these
    // nest: otherwise, two scripts that respond to each other would go on forever.
    class Exchange
    {
      public:
        Exchange(CombatManager& combat, std::string_view cause); // `cause`: a script or an effect
        ~Exchange();
        Exchange(const Exchange&) = delete;
        bool GoesOn() const { return !_combat._isEndless; }

      private:
        CombatManager& _combat;
    };

    explicit CombatManager(ISimContext& context) : _context(context) {}

    void ProcessOperation(const AttackData& attack);
    void ProcessOperation(const HealData& heal);
    void ProcessOperation(const BlockData& block);
    void ProcessOperation(const PlayerDamageData& damage);
    void ProcessOperation(const SellData& sale);
    void WipeEnemies(const EntityHandles& creeps); // called at the end of a round

    int ComputeSellValue(HeroUnit& hero);
    float ProcessCritChanceValue(EntityHandle owner, float chance);

    // Processors are called in the order in which they were added.
    void AddProcessor(EntityHandle owner, ICombatValueProcessor& processor);
    void RemoveProcessor(EntityHandle owner, ICombatValueProcessor& processor);

    // Returns whether the unit evades this step of an action.
    bool TryEvade(EntityHandle target, SkillContextHandle from, data::LogicStepTypes step);

    bool CheckIsBlocked(EntityHandle unit) const { return _blocking.CheckIsBlocked(unit); }
    bool CheckIsBlocking(EntityHandle unit) const { return !GetEntitiesImBlocking(unit).empty(); }
    const EntityHandles& GetEntitiesImBlocking(EntityHandle hero) const { return _blocking.GetBlockedBy(hero); }

  private:
    template <class Function>
    void ForEachProcessor(EntityHandle owner, Function function);

    ISimContext& _context;
    BlockingSystem _blocking{_context};
    EvasionSystem _evasion{_context};
    HandleTable<EntityHandle, std::vector<ICombatValueProcessor*>> _processors;
    int _exchangeDepth = 0;
    bool _isEndless = false; // the limit was reached; true until the outermost exchange is over
};
} // namespace sim
