#pragma once
// An enemy on its way to a player's kelto. It is built for one spawn.
//
//     std::unique_ptr<CreepUnit> creep = factory.BuildStandardEnemy(team, row, level);
//     creep->SpawnOnPath({.path = path, .targetPlayer = player});
//     entities.Keep(std::move(creep));                                   // until it has left play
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
    std::vector<std::string> otherStartingStatusIds;
};

class CreepUnit : public Unit
{
  public:
    static constexpr bool Is(EntityType type) { return type == EntityType::Creep; }

    // Enters play at the start of the path, with its buffs.
    void SpawnOnPath(const CreepSpawn& spawn);
    void AddGlobalDifficultyStatus(std::string_view statusId, int stacks);
    void ApplyKnockback(Vec2 velocity, float frictionFactor); // tiles per second

    const data::EnemyDataT& GetEnemyData() const;
    std::uint32_t GetSpawnLevel() const;
    const CreepSpawn& GetSpawn() const;
    bool IsStalling() const;
};
} // namespace sim
