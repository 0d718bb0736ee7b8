#pragma once
// A player's hero on the battlefield. It is built once for each battle and takes part in it each time it is deployed.
#include "KeltoSimulation/units/Unit.h"

namespace sim
{
class HeroUnit : public Unit, public IHasFacing
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::Hero; }

    void SetDefaultFacing(data::Facing facing);
    data::Facing GetSpawnedFacing() const override;

    bool AbilityReadyWithTargets();
    bool TryUseAbility();
    void CancelAbility();
    void SetAbilityEnabled(bool enabled); // by tutorials
    HeroAbilState GetAbilState();

    // What a player buys for a hero in a match; each time it is deployed it begins without.
    int GetBoostLevel() const;
    bool GetBoostLevelIsMaxed() const;
    int GetBoostCost() const; // of the next one
    void IncrementBoostLevel();
};
} // namespace sim
