#include "KeltoRules/GridRanges.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/targeting/Targeting.h"
#include "KeltoSimulation/units/IUnit.h"
#include "ZorvikCore/Numbers.h"
#include <algorithm>

namespace sim
{
static void AddOwners(const PhysicsSystem::Colliders& colliders, EntityHandles& results)
{
    for (const Collider2D* collider : colliders)
        if (const IUnit* unit = collider->GetOwner(); unit && unit->IsInPlay())
            results.push_back(unit->GetEntityHandle());
}

void TargetingQuery::FindTargetsInRadius(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pos, float radius,
                                         EntityHandles& results, const Filter& isWanted)
{
    results.clear();
    const auto colliders = context.GetScratchLists().Take<Collider2D*>();
    context.GetPhysicsSystem().GetOverlapsCircleNonAlloc(pos, radius, layer, *colliders, isWanted);
    AddOwners(*colliders, results);
}

void TargetingQuery::FindTargetsInAABB(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pos, Vec2 size,
                                       EntityHandles& results, const Filter& isWanted)
{
    results.clear();
    const auto colliders = context.GetScratchLists().Take<Collider2D*>();
    context.GetPhysicsSystem().GetOverlapsAABBNonAlloc(pos, size, layer, *colliders, isWanted);
    AddOwners(*colliders, results);
}

// The angle is that of a unit's center. A unit at the tip is always inside; without a direction, the slice is a circle.
void TargetingQuery::FindTargetsInPie(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pos, Vec2 direction,
                                      float degrees, float radius, EntityHandles& results)
{
    FindTargetsInRadius(context, layer, pos, radius, results);
    const float length = Length(direction);
    if (length == 0) return;
    const Vec2 middle = direction / length;
    std::erase_if(results, [&](EntityHandle handle) {
        const Vec3 unit = context.GetEntitySystem().GetActiveEntity<IUnit>(handle)->GetPosition();
        const Vec2 delta = Vec2{unit.x, unit.z} - pos;
        const float distance = Length(delta);
        return distance >= 0.001f && Acos(Dot(middle, delta) / distance) * 57.29578f > degrees * 0.5f;
    });
}

// Lists the units tile by tile. A unit that overlaps several tiles counts for the first.
void TargetingQuery::FindTargetsInGrid(ISimContext& context, KeltoPhysicsLayers layer, Vec2 pivot,
                                       const GridRange& grid, data::Facing facing, EntityHandles& results,
                                       const Filter& isWanted)
{
    results.clear();
    const auto tiles = context.GetScratchLists().Take<Vec2>();
    for (const Int2 offset : grid.GetCoordinates())
    {
        const Int2 turned = GridMath::ReorientOffset(offset, facing);
        tiles->push_back(pivot + Vec2{static_cast<float>(turned.x), static_cast<float>(turned.y)});
    }
    const auto colliders = context.GetScratchLists().Take<Collider2D*>();
    context.GetPhysicsSystem().GetOverlapsAABBsNonAlloc(*tiles, {1, 1}, layer, *colliders, isWanted);
    AddOwners(*colliders, results);
}
} // namespace sim
