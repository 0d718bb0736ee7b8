#include "KeltoSimulation/units/PathMoverActivity.h"
#include "KeltoGameDataTypes/SimDefs.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoRules/LevelRules.h"
#include "KeltoRules/PathMath.h"
#include "KeltoRules/PhysicsSystem.h"
#include "KeltoSimulation/DataSets.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/map/MapData.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/UnitFactory.h"

namespace sim
{
PathMoverActivity::PathMoverActivity(ISimContext& context, CreepUnit& unit, EntityMotion& motion)
    : _context(context), _unit(unit), _motion(motion)
{
}

void PathMoverActivity::StartOnPath()
{
    const Path& path = _unit.GetSpawn().path;
    const bool isGrounded = _unit.GetAirGroundType() == data::AirGroundTypes::Grounded;
    const auto points = PathMath::ExtrudePath(path.Points, isGrounded ? _context.GetUnitFactory().NextPathOffset() : 0);
    const float stallDistance = Needed<SO_SimDefs>(_context.GetGameDataProvider()).STALL_DISTANCE;
    const Vec3 stall = PathMath::EvalStraightPathAtDistance(points, stallDistance);
    _path.clear();
    for (const Vec3 point : points) _path.push_back({point.x, point.z});
    _state = State::PreStall;
    _stallPos = {stall.x, stall.z};
    _stallElapsedTime = 0;
    _pathIndex = -1;
    _isOffPath = false;
    const Vec3 heading = PathMath::GetStartDirection(points);
    _pathHeading = Normalized(Vec2{heading.x, heading.z});
    _pathDistance = path.ComputeXZLength();
    _unit.TryMovePos(_path.at(0), true);
    _unit.TurnImmediate(_pathHeading);
}

void PathMoverActivity::UpdateActivity(float dt)
{
    const Collider2D* collider = _unit.GetCollider();
    if (!collider || _path.empty()) return;
    const Vec2 pos = collider->GetPos();
    if (!IsWaiting(pos, dt) && IsTryingToMove()) Walk(pos, _unit.GetCurrentMovementSpeed() * dt);
}

bool PathMoverActivity::IsWaiting(Vec2 pos, float dt)
{
    const float duration = _unit.GetSpawn().stallTime;
    if (_state == State::PreStall && Distance(pos, _stallPos) < 0.1f)
    {
        _state = duration > 0 ? State::Stalling : State::PostStall;
        return duration > 0;
    }
    if (_state != State::Stalling) return false;
    _stallElapsedTime += dt;
    if (_stallElapsedTime > duration) _state = State::PostStall;
    return true; // even if the time is over: the enemy walks on in the next tick
}

bool PathMoverActivity::IsTryingToMove() const
{
    return !IsStalling() && !_unit.IsStunned() && _unit.GetActionControl().CanMove() &&
           !_context.GetCombatManager().CheckIsBlocked(_unit.GetEntityHandle());
}

void PathMoverActivity::Walk(Vec2 pos, float step)
{
    const int last = static_cast<int>(_path.size()) - 1;
    const auto own = static_cast<std::size_t>(std::clamp(_pathIndex, 0, last - 1));
    auto closest = PathMath::GetClosestPointOnPathFromPoint(std::span(_path).subspan(own, 2), pos);
    const auto isAside = [&] { return Distance(closest.point, pos) > 0.01f; };
    if (isAside()) closest = PathMath::GetClosestPointOnPathFromPoint(_path, pos); // another segment may be nearer
    _isOffPath = isAside();
    if (_isOffPath) _pathIndex = closest.segment;
    _pathIndex = std::max(0, _pathIndex);
    if (_pathIndex >= last) return;

    const Vec2 next = _path[static_cast<std::size_t>(_pathIndex) + 1];
    const Vec2 target = _isOffPath ? closest.point : next;
    const float distance = Distance(pos, target);
    if (distance > 0) _pathHeading = (target - pos) / distance;
    if (step < distance)
        _motion.TryMovePosition(PathMath::MoveTowards(pos, target, step));
    else if (std::exchange(_isOffPath, false))
        _motion.TryMovePosition(PathMath::MoveTowards(target, next, step - distance));
    else if (++_pathIndex < last)
        _motion.TryMovePosition(target); // the rest of the step is lost at a corner
    else
        return Leak();
    if (!_isOffPath) _distanceTravelled += step;
}

void PathMoverActivity::Leak()
{
    _context.GetCombatManager().ProcessOperation(
        PlayerDamageData{.creep = _unit.GetEntityHandle(),
                         .damage = GetPlayerBaseDamage(_unit.GetEnemyData().EnemyTier),
                         .pathId = _unit.GetSpawn().path.Id,
                         .player = _unit.GetSpawn().targetPlayer});
}

std::optional<Vec2> PathMoverActivity::GetPreferredDirection() const
{
    return _pathIndex < 0 ? std::nullopt : std::optional(_pathHeading);
}
} // namespace sim
