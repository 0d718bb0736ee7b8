#pragma once
// A player's hero on the battlefield. The unit is built once for each battle, and enters play each time the hero is
// deployed.
//
//     if (tile.TryPlaceHero(*hero))                            // first, so that the hero enters play there
//     {
//         hero->SetDefaultFacing(data::Facing::NORTH);
//         hero->SetInPlay({tile.GetPosition().x, tile.GetPosition().z});
//     }
#include "KeltoSimulation/units/BlockingActivity.h"
#include "KeltoSimulation/units/Unit.h"

namespace sim
{
class HeroUnit final : public Unit, public IHasFacing
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::Hero; }

    HeroUnit(ISimContext& context, HostilityGroup team, const HeroIdentity& hero);

    void SetDefaultFacing(data::Facing facing);
    data::Facing GetSpawnedFacing() const override { return _spawnedFacing; }

    bool AbilityReadyWithTargets();
    bool TryUseAbility();
    bool CancelAbility();                                                 // returns false if the ability isn't running
    void SetAbilityEnabled(bool enabled) { _isAbilityEnabled = enabled; } // called by tutorials
    HeroAbilState GetAbilState();

    // Returns what the timer over the hero shows, from 1 to 0: the casts of its ability, otherwise a status effect.
    std::optional<float> GetTimerPercent();

    // In a match, players buy boosts for a hero. Each deployment begins without any.
    int GetBoostLevel() const { return _boostLevel; }
    bool GetBoostLevelIsMaxed() const;
    int GetBoostCost() const; // the price of the next level; throws if there is none
    void IncrementBoostLevel() { _boostLevel++; }

    Vec3 GetPosition() const override;
    Tile* GetTile() const override { return _tile; }
    void SetOnTile(Tile* tile) override;
    float GetGoalDistance() const override; // a hero has no goal

  private:
    void EnterPlay() override;
    void HandleRestart() override;
    void UpdateBeforeActions() override;

    Tile* _tile = nullptr;
    data::Facing _spawnedFacing = data::Facing::NONE;
    std::optional<BlockingActivity> _blocking; // empty if the hero blocks no enemies
    int _boostLevel = 0;
    bool _isAbilityEnabled = true;
    mutable bool _wasAskedForGoal = false;
};
} // namespace sim
