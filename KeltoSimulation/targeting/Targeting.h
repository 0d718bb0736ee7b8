#pragma once
// Finds the units that an action, a script step or an area reaches, and sorts them.
//
//     TargetingQuery::FindTargetsInRadius(context, KeltoPhysicsLayers::EntityTargeting, center, 2, targets);
//     TargetPrioritizer::FilterAndPrioritize(context, team, step.TargetingFilterData, 3, center, targets);
#include "KeltoRules/Events.h"
#include "KeltoRules/PhysicsSystem.h"
#include "KeltoRules/SkillData.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/entities/IEntity.h"
#include <optional>

namespace sim
{
class GridRange;

// Each function replaces the list with the units in play whose colliders overlap the area, and that pass the filter if
// there is one. Positions are (x, z) of the world.
struct TargetingQuery
{
    using Filter = PhysicsSystem::OwnerFilter;

    static void FindTargetsInRadius(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pos, float radius,
                                    EntityHandles& results, const Filter& isWanted = {});
    static void FindTargetsInPie(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pos, Vec2 direction,
                                 float degrees, float radius, EntityHandles& results);
    static void FindTargetsInGrid(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pivot, const GridRange& grid,
                                  data::Facing facing, EntityHandles& results, const Filter& isWanted = {});
    static void FindTargetsInAABB(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pos, Vec2 size,
                                  EntityHandles& results, const Filter& isWanted = {});
};

// Leaves out units that a skill of this side may not hit, and sorts the others.
class TargetPrioritizer
{
  public:
    // Returns whether a skill of this side may hit the unit.
    static bool Permits(const TargetFiltersData& filters, HostilityGroup host, const IUnit& unit);

    // Keeps at most `maxTargets`, or all if it is negative. The reference is for skills that want the closest or
    // farthest unit.
    static void FilterAndPrioritize(ISimContext& context, HostilityGroup host, const TargetFiltersData& filters,
                                    int maxTargets, std::optional<Vec3> reference, EntityHandles& targets);
};

// The current targets of an action, the best first. The tracker searches on demand, at most ten times a second;
// destroyed targets leave the list at once.
class TargetTracker : public HubListener
{
  public:
    // `host` may be any entity that acts. Host and action must outlive the tracker.
    TargetTracker(ISimContext& context, IEntity& host, const ActionData& action);

    bool MeetsTargetingRequirements();
    const EntityHandles& GetAcquiredTargets() const { return _isOverridden ? _override : _targets; }
    IUnit* GetUnitTarget() const; // the first target; null if it has left play

    // Until CancelOverrideTargeting, `target` is the only target, and meets the requirements.
    void OverrideTargeting(EntityHandle target);
    void CancelOverrideTargeting();

  private:
    void UpdateTargets();
    void CollectTargets();
    void HandleEntityDestroyed(EntityHandle entity, DestroyType, SkillContextHandle);
    void HandleRestart();

    ISimContext& _context;
    IEntity& _host;
    const ActionData& _action;
    const bool _usesGrid;
    const GridRange* _grid = nullptr;
    const IHasFacing* _facing = nullptr;
    EntityHandles _targets;
    double _lastTargetUpdate = 0;
    bool _isOverridden = false;
    EntityHandles _override;
};
} // namespace sim
