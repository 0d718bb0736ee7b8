#include "KeltoSimulation/units/BlockingActivity.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/targeting/Targeting.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/units/IUnit.h"

namespace sim
{
static constexpr float reach = 0.5f;
static constexpr float interval = 0.1f; // seconds

void BlockingActivity::Restart()
{
    _battleStart = _context.GetTimeSystem().ElapsedSimTime();
    _lastLook = 0;
}

void BlockingActivity::UpdateActivity()
{
    const int now = ToInteger((_context.GetTimeSystem().ElapsedSimTime() - _battleStart) / interval);
    if (std::exchange(_lastLook, now) == now) return;

    CombatManager& combat = _context.GetCombatManager();
    const EntityHandle hero = _host.GetEntityHandle();
    const auto toUnblock = _context.GetScratchLists().Take<EntityHandle>();
    *toUnblock = combat.GetEntitiesImBlocking(hero);
    const auto close = _context.GetScratchLists().Take<EntityHandle>();
    const Vec3 pos = _host.GetPosition();
    TargetingQuery::FindTargetsInRadius(_context, KeltoPhysicsLayers::EntityBlocking, {pos.x, pos.z}, reach, *close);
    for (const EntityHandle handle : *close)
    {
        const IUnit* unit = _context.GetEntitySystem().GetActiveEntity<IUnit>(handle);
        if (!unit || !CanBlock(*unit)) continue;
        if (std::erase(*toUnblock, handle) == 0) combat.ProcessOperation(BlockData{hero, handle});
    }
    for (const EntityHandle handle : *toUnblock) combat.ProcessOperation(BlockData{hero, handle, false});
}

bool BlockingActivity::CanBlock(const IUnit& unit) const
{
    const bool isOnGround = (unit.GetAirGroundType() & data::AirGroundTypes::Grounded) != data::AirGroundTypes::None;
    return isOnGround && unit.IsBlockable() && IsAggressiveTowards(_host.GetTeam(), unit.GetTeam());
}
} // namespace sim
