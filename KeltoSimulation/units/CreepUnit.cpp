#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoRules/StatScalingLibrary.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/map/MapData.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
static UnitTraits TraitsOf(ISimContext& context, const data::EnemyDataT& enemy, std::uint32_t level)
{
    return {.dataId = enemy.Id,
            .element = enemy.Element,
            .airGroundType = enemy.AirGroundType,
            .collisionRadius = enemy.CollisionRadius,
            .blockingRadius = enemy.BlockingRadius,
            .startingStats = context.GetStatScaling().GetProfileStats(enemy.EnemyLevelsId, level)};
}

CreepUnit::CreepUnit(ISimContext& context, HostilityGroup team, const data::EnemyDataT& enemy, std::uint32_t level)
    : Unit(context, EntityType::Creep, {}, team, TraitsOf(context, enemy, level)), _enemyData(enemy),
      _spawnLevel(level), _motion(*this, context.GetEventHub()), _pathMover(context, *this, _motion)
{
    _turning.AddInput(_pathMover);
}

void CreepUnit::SpawnOnPath(const CreepSpawn& spawn)
{
    _spawn.emplace(spawn);
    const Vec3 start = spawn.path.Points.at(0);
    SetInPlay({start.x, start.z});
    ApplyStatus(_enemyData.InnateStatusEffectId, GetEntityHandle());
    _pathMover.StartOnPath();
}

void CreepUnit::EnterPlay()
{
    ApplyCreepBuff(GetSpawn().creepBuffId1);
    ApplyCreepBuff(GetSpawn().creepBuffId2);
    SetHealth(MaxHealth()); // to the new maximum, before anything can hit the enemy
    IActionController& control = GetActionControl();
    if (control.GetCurrentlyAssignedAction(data::ActionSlots::Deploy)) control.ForceAction(data::ActionSlots::Deploy);
}

void CreepUnit::ApplyCreepBuff(const std::string& buffId)
{
    if (!buffId.empty())
    {
        const auto* buff = _context.GetGameDataProvider().GetItem<SO_CreepBuffData>(buffId);
        if (!buff) return Logger::Warning("Creep Buff does not exist", Owner::Tag10, {{"BuffId", buffId}});
        ApplyStatus(buff->StatusEffectId, GetEntityHandle());
    }
    for (const std::string& id : GetSpawn().otherStartingStatusIds) ApplyStatus(id, GetEntityHandle());
}

void CreepUnit::UpdateMovement(float dt)
{
    _pathMover.UpdateActivity(dt);
    _motion.UpdateActivity(dt);
}

void CreepUnit::ResetMovement()
{
    _pathMover.Reset();
    _motion.Reset();
}

bool CreepUnit::IsTryingToMove() const
{
    return _pathMover.IsTryingToMove() && GetCurrentMovementSpeed() > 0;
}
} // namespace sim
