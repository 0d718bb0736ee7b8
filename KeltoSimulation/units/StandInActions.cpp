#include "KeltoSimulation/units/StandInActions.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/targeting/Targeting.h"
#include "KeltoSimulation/units/AttackTiming.h"
#include "KeltoSimulation/units/IUnit.h"

namespace sim
{
static constexpr float reach = 1.2f;

void StandInActions::UpdateActivity(float dt)
{
    _cooldown -= dt;
    if (_cooldown > 0 || !_unit.IsActionable()) return;
    const EntityHandle target = FindTarget();
    if (!target.IsValid()) return;
    const StatContainer& stats = _unit.GetStats();
    _cooldown = AttackTiming(stats.GetCompositeValue(CompositeStatTypes::TotalAttackSpeed), 0, 0).cooldown;
    _context.GetCombatManager().ProcessOperation(
        AttackData{.sourceHandle = _unit.GetEntityHandle(),
                   .targetHandle = target,
                   .damage = stats.GetCompositeValue(CompositeStatTypes::TotalAttackDamage)});
}

EntityHandle StandInActions::FindTarget() const
{
    const auto close = _context.GetScratchLists().Take<EntityHandle>();
    const Vec3 pos = _unit.GetPosition();
    TargetingQuery::FindTargetsInRadius(_context, KeltoPhysicsLayers::EntityTargeting, {pos.x, pos.z}, reach, *close);
    for (const EntityHandle handle : *close)
    {
        const IUnit* unit = _context.GetEntitySystem().GetActiveEntity<IUnit>(handle);
        if (unit && !unit->IsInvisible() && IsAggressiveTowards(_unit.GetTeam(), unit->GetTeam())) return handle;
    }
    return {};
}
} // namespace sim
