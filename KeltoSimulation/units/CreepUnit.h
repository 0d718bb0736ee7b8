#pragma once
// An enemy on its way to a player's kelto. It is built for one spawn.
//
//     std::unique_ptr<CreepUnit> creep = factory.BuildStandardEnemy(team, row, level);
//     creep->SpawnOnPath({.path = path, .targetPlayer = player});
//     entities.Keep(std::move(creep));                                   // until the enemy has left play
#include "KeltoSimulation/units/EntityMotion.h"
#include "KeltoSimulation/units/PathMoverActivity.h"
#include "KeltoSimulation/units/Unit.h"

namespace data
{
struct EnemyDataT;
}

namespace sim
{
struct CreepSpawn
{
    const Path& path;
    PlayerHandle targetPlayer;
    float stallTime = 0; // seconds
    bool useStallAnim = false;
    bool showIncomingTooltip = false;
    int bounty = 0;
    std::string creepBuffId1;
    std::string creepBuffId2;
    std::vector<std::string> otherStartingStatusIds; // each is applied twice: once for each of the two buffs
};

class CreepUnit final : public Unit
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::Creep; }

    CreepUnit(ISimContext& context, HostilityGroup team, const data::EnemyDataT& enemy, std::uint32_t level);

    // Makes the enemy enter play at the start of the path, with its buffs.
    void SpawnOnPath(const CreepSpawn& spawn);
    void ApplyKnockback(Vec2 velocity, float frictionFactor) { _motion.ApplyKnockback(velocity, frictionFactor); }

    const data::EnemyDataT& GetEnemyData() const { return _enemyData; }
    std::uint32_t GetSpawnLevel() const { return _spawnLevel; }
    const CreepSpawn& GetSpawn() const { return _spawn.value(); }

    bool IsStalling() const { return _pathMover.IsStalling(); }
    bool IsTryingToMove() const override;
    bool IsBlockable() const override { return !HasCombatFlag(data::StatusCombatEffects::Unblockable); }
    float GetGoalDistance() const override { return _pathMover.ComputeDistanceToLastPoint(); }

  private:
    void EnterPlay() override;
    void ApplyCreepBuff(const std::string& buffId);
    void UpdateMovement(float dt) override;
    void ResetMovement() override;

    const data::EnemyDataT& _enemyData;
    const std::uint32_t _spawnLevel;
    std::optional<CreepSpawn> _spawn;
    EntityMotion _motion;
    PathMoverActivity _pathMover;
};
} // namespace sim
