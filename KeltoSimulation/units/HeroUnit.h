#pragma once
// A player's hero on the battlefield. It is built once for each battle and takes part in it each time it is deployed.
//
//     if (tile.TryPlaceHero(*hero))                            // first, so that it enters play there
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
    bool CancelAbility();                                                 // false when it doesn't run
    void SetAbilityEnabled(bool enabled) { _isAbilityEnabled = enabled; } // by tutorials
    HeroAbilState GetAbilState();

    // What the timer over the hero shows, from 1 to 0: of the casts of its ability, else of a status effect.
    std::optional<float> GetTimerPercent();

    // What a player buys for a hero in a match; each time it is deployed it begins without.
    int GetBoostLevel() const { return _boostLevel; }
    bool GetBoostLevelIsMaxed() const;
    int GetBoostCost() const; // of the next one; throws where there is none
    void IncrementBoostLevel() { _boostLevel++; }

    Vec3 GetPosition() const override;
    Tile* GetTile() const override { return _tile; }
    void SetOnTile(Tile* tile) override;
    float GetGoalDistance() const override; // it has no goal

  private:
    void EnterPlay() override;
    void HandleRestart() override;
    void UpdateBeforeActions(float dt) override;

    Tile* _tile = nullptr;
    data::Facing _spawnedFacing = data::Facing::NONE;
    std::optional<BlockingActivity> _blocking; // if it blocks at all
    int _boostLevel = 0;
    bool _isAbilityEnabled = true;
    mutable bool _wasAskedForGoal = false;
};
} // namespace sim
