#pragma once
// The view of an enemy, reused for another one when the enemy is gone. To follow an enemy, keep its handle.
#include "battle/visuals/UnitGameplayView.h"

namespace data
{
struct EnemyDataT;
}

namespace battle
{
struct EnemyState : UnitState
{
    const data::EnemyDataT* EnemyData = nullptr;
    std::string EnemyId;
    std::string CreepBuffId1, CreepBuffId2; // empty: none
    data::PathEnum PathId{};
    int SpawnLevel = 0;
    bool UseStallAnim = false;
};

class EnemyGameplayView : public UnitGameplayView
{
  public:
    const EnemyState& State() const override { return _state; }
    bool ShouldShowHealthBar() const override;
    bool CanBeSelected() const override { return true; }
    bool CanBePicked() const override { return !_state.IsDead; } // the body stays for another second

    // For the GameplayEntityViewFactory.
    void BindEnemyView(const frames::EnemySpawnInitDataT& spawned, const data::EnemyDataT& enemy,
                       const UnitViewBindingData& binding);

  private:
    UnitState& ChangedState() override { return _state; }
    void OnUnitDeathInternal(const frames::UnitDestroyedEventDataT& death) override;

    EnemyState _state;
};
} // namespace battle
