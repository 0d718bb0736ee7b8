#pragma once
// Reports to the QuestService what the player's own heroes do in a battle. It lives as long as the battle.
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Object.h"

namespace battle
{
class EnemyGameplayView;
class HeroGameplayView;

class BattleDeeds : public Object
{
  public:
    BattleDeeds();

  private:
    void OnHeroDeployStateChanged(HeroGameplayView& hero);
    void OnHeroBoostChanged(HeroGameplayView& hero);
    void OnHeroKilledCreep(HeroGameplayView& hero, EnemyGameplayView& creep);
    void OnActionCast(const frames::ActionCastEventDataT& cast);
    void OnUnitDamaged(const frames::UnitDamagedEventDataT& damage);
    void OnUnitHealed(const frames::UnitHealedEventDataT& heal);
};
} // namespace battle
