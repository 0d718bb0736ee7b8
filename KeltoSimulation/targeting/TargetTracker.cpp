#include "KeltoRules/GridRanges.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/targeting/Targeting.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/units/IUnit.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
// Seconds between searches: a little below 0.1, so that two ticks at normal speed are enough, despite rounding.
static constexpr float updateInterval = 0.0999f;

// Returns whether the range is a set of tiles, as it always is for a hero's basic attack.
static bool UsesGrid(const IEntity& host, const ActionData& action)
{
    return host.GetType() == EntityType::Hero && (action.ActionType == data::ActionTypes::BasicAttack ||
                                                  action.TargetingShape == data::TargetingShapes::Grid);
}

TargetTracker::TargetTracker(ISimContext& context, IEntity& host, const ActionData& action)
    : _context(context), _host(host), _action(action), _usesGrid(UsesGrid(host, action))
{
    if (_usesGrid)
    {
        _grid = context.GetGridRangeLibrary().TryGetRange(action.TargetingGrid, host.GetHero().HeroInstance);
        _facing = dynamic_cast<const IHasFacing*>(&host);
    }
    else if (host.GetType() == EntityType::Hero && action.TargetingShape != data::TargetingShapes::Circle)
        Logger::Error("Unsupported targeting shape for hero action, defaulting to circle", Owner::Tag10);
    UnitDestroyedEvent::RegisterListener<&TargetTracker::HandleEntityDestroyed>(context.GetEventHub(), this);
    LevelRestartedEvent::RegisterListener<&TargetTracker::HandleRestart>(context.GetEventHub(), this);
}

bool TargetTracker::MeetsTargetingRequirements()
{
    if (_isOverridden) return true;
    UpdateTargets();
    return std::ssize(_targets) >= _action.RequiredCastTargets;
}

void TargetTracker::UpdateTargets()
{
    const double now = _context.GetTimeSystem().ElapsedSimTime();
    if (now - _lastTargetUpdate < updateInterval) return;
    _lastTargetUpdate = now;
    CollectTargets();
    const EntityHandle host = _host.GetEntityHandle();
    if (_action.AddBlockedUnitsToValidTargets)
    {
        const EntityHandles& blocked = _context.GetCombatManager().GetEntitiesImBlocking(host);
        _targets.insert(_targets.end(), blocked.begin(), blocked.end());
    }
    const float maxTargets = _context.GetEntitySystem().ExtractFloatData(host, _action.MaxCastTargets);
    TargetPrioritizer::FilterAndPrioritize(_context, _host.GetTeam(), _action.TargetFilteringData,
                                           ToInteger(maxTargets), _host.GetPosition(), _targets);
}

void TargetTracker::CollectTargets()
{
    const Vec3 position = _host.GetPosition();
    const Vec2 center{position.x, position.z};
    const auto layer = KeltoPhysicsLayers::EntityTargeting;
    const auto isWanted = [this](const IUnit& unit) {
        return TargetPrioritizer::Permits(_action.TargetFilteringData, _host.GetTeam(), unit);
    };
    if (!_usesGrid)
        TargetingQuery::FindTargetsInRadius(_context, layer, center, _action.TargetingRadius, _targets, isWanted);
    else if (_grid)
        TargetingQuery::FindTargetsInGrid(_context, layer, center, *_grid,
                                          _facing ? _facing->GetSpawnedFacing() : data::Facing::NONE, _targets,
                                          isWanted);
    else
        _targets.clear();
}

IUnit* TargetTracker::GetUnitTarget() const
{
    const EntityHandles& targets = GetAcquiredTargets();
    return targets.empty() ? nullptr : _context.GetEntitySystem().GetActiveEntity<IUnit>(targets.front());
}

void TargetTracker::OverrideTargeting(EntityHandle target)
{
    _isOverridden = true;
    _override.assign(1, target);
}

void TargetTracker::CancelOverrideTargeting()
{
    _isOverridden = false;
    _override.clear();
}

void TargetTracker::HandleEntityDestroyed(EntityHandle entity, DestroyType, SkillContextHandle)
{
    std::erase(_targets, entity);
    std::erase(_override, entity);
}

// After a restart, as at the start of the battle, the first search comes 0.1 s later.
void TargetTracker::HandleRestart()
{
    _lastTargetUpdate = _context.GetTimeSystem().ElapsedSimTime();
}
} // namespace sim
