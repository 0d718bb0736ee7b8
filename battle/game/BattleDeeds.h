#pragma once
// Tells the QuestService what the player's own heroes do in a battle. It lives as long as the battle.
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

  private:
    void OnHeroDeployStateChanged(HeroGameplayView& hero);
    void OnHeroBoostChanged(HeroGameplayView& hero);
    void OnHeroKilledCreep(HeroGameplayView& hero, EnemyGameplayView& creep);
    void OnFrame(const UpdateState& update);
    void OnUnitDamaged(const frames::UnitDamagedEventDataT& damage);
    void OnUnitHealed(const frames::UnitHealedEventDataT& heal);

    std::vector<sim::EntityHandle> _aboutToCast; // heroes whose ability has begun
};
} // namespace battle
