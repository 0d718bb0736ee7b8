#pragma once
// Tells the QuestService what the player's own heroes do in a battle, and counts the abilities and the defeated enemies
// of both players. It lives as long as the battle.
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Object.h"
#include <vector>

namespace battle
{
class EnemyGameplayView;
class HeroGameplayView;
struct UpdateState;

class BattleDeeds : public Object
{
  public:
    BattleDeeds();

    // How often he has used abilities. The battle's log counts their casts, of which some have several.
    int CountAbilitiesOf(sim::PlayerHandle player) const;

    // How many enemies his heroes have defeated. The battle's log leaves out those that burned to death.
    int CountEnemiesOf(sim::PlayerHandle player) const;

  private:
    void OnHeroDeployStateChanged(HeroGameplayView& hero);
    void OnHeroBoostChanged(HeroGameplayView& hero);
    void OnHeroKilledCreep(HeroGameplayView& hero, EnemyGameplayView& creep);
    void OnFrame(const UpdateState& update);
    void OnUnitDamaged(const frames::UnitDamagedEventDataT& damage);
    void OnUnitHealed(const frames::UnitHealedEventDataT& heal);

    std::vector<sim::EntityHandle> _aboutToCast;   // heroes whose ability has begun
    std::vector<sim::PlayerHandle> _abilitiesUsed; // by whom
    std::vector<sim::PlayerHandle> _enemiesDefeated;
};
} // namespace battle
