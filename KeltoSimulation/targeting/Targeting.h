#pragma once
// Whom an action, a script step or an area reaches, and in which order.
//
//     TargetingQuery::FindTargetsInRadius(context, KeltoPhysicsLayers::EntityTargeting, center, 2, targets);
//     prioritizer.Configure(caster.GetTeam(), step.TargetingFilterData);
//     prioritizer.FilterAndPrioritize(targets, 3, center3d);
#include "KeltoRules/Events.h"
#include "KeltoRules/PhysicsSystem.h"
#include "KeltoRules/SkillData.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/entities/HostilityGroup.h"
#include <memory>
#include <optional>

namespace sim
{
class GridRange;

// Each fills the list, in place of what it held, with the units in play whose colliders reach into the area. Positions
// are (x, z) of the world.
struct TargetingQuery
{
    static void FindTargetsInRadius(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pos, float radius,
                                    EntityHandles& results);
    static void FindTargetsInPie(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pos, Vec2 direction,
                                 float degrees, float radius, EntityHandles& results);
    static void FindTargetsInGrid(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pivot, const GridRange& grid,
                                  data::Facing facing, EntityHandles& results);
    static void FindTargetsInAABB(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pos, Vec2 size,
                                  EntityHandles& results);
};

// Leaves out those whom a skill may not hit, and puts the others in order.
class TargetPrioritizer
{
  public:
    explicit TargetPrioritizer(ISimContext& context);

    void Configure(HostilityGroup host, const TargetFiltersData& filters); // in place of what it did before

    // At most so many; all if it is negative. The reference is for those who want the closest or farthest.
    void FilterAndPrioritize(EntityHandles& targets, int maxTargets, std::optional<Vec3> reference);
};

// The targets that an action has at the moment, the best first.
class TargetTracker
{
  public:
    // Of any entity that acts.
    TargetTracker(ISimContext& context, IEntity& host, const ActionData& action);

    bool MeetsTargetingRequirements();
    const EntityHandles& GetAcquiredTargets() const;
    IUnit* GetUnitTarget() const; // the first
    void OverrideTargeting(EntityHandle target);
    void CancelOverrideTargeting();
};
} // namespace sim
