#pragma once
// Counts what each hero did in a battle, lasting effects such as a burn included, and which enemies got through.
#include "KeltoRules/HeroSnapshot.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include <map>

namespace sim
{
struct HeroDeeds
{
    double damage = 0, healing = 0;
    int abilities = 0;
    SkillContextHandle lastAbility;
};

class HeroTally : public HubListener
{
  public:
    explicit HeroTally(ISimContext& context) : _context(context)
    {
        EventHub& hub = context.GetEventHub();
        AttackOperationResolvedEvent::RegisterListener<&HeroTally::HandleAttack>(hub, this);
        HealOperationResolvedEvent::RegisterListener<&HeroTally::HandleHeal>(hub, this);
        ActionCastEvent::RegisterListener<&HeroTally::HandleCast>(hub, this);
        UnitWillBeDestroyedEvent::RegisterListener<&HeroTally::HandleDestroyed>(hub, this);
    }

    std::map<std::string, HeroDeeds> deeds; // by the hero's id
    std::map<std::string, int> leaks;       // by the enemy's id

  private:
    template <class Change>
    void Count(EntityHandle who, Change change)
    {
        if (const HeroIdentity* hero = _context.GetEntitySystem().TryGetEntityInfo(who); hero && *hero)
            change(deeds[hero->HeroInstance->Id]);
    }

    void HandleAttack(const AttackData& attack, float damage)
    {
        Count(attack.sourceHandle, [&](HeroDeeds& hero) { hero.damage += damage; });
    }

    void HandleHeal(const HealData& heal, float healed)
    {
        Count(heal.sourceHandle, [&](HeroDeeds& hero) { hero.healing += healed; });
    }

    // A skill that casts several times has the same context each time, and counts once.
    void HandleCast(SkillHandle skill, SkillContextHandle context)
    {
        const EntityHandle owner = _context.GetSkillContextSystem().GetSkillOwner(skill);
        HeroUnit* unit = _context.GetEntitySystem().GetActiveEntity<HeroUnit>(owner);
        const IAction* ability = unit ? unit->GetCoreAbility() : nullptr;
        if (!ability || ability->GetSkillHandle() != skill) return;
        Count(owner, [&](HeroDeeds& hero) {
            if (std::exchange(hero.lastAbility, context) != context) hero.abilities++;
        });
    }

    void HandleDestroyed(EntityHandle handle, DestroyType type, SkillContextHandle)
    {
        const IUnit* unit = _context.GetEntitySystem().GetActiveEntity<IUnit>(handle);
        if (unit && type == DestroyType::Leaked) leaks[unit->GetDataId()]++;
    }

    ISimContext& _context;
};
} // namespace sim
