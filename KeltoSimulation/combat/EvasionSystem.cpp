#include "KeltoSimulation/combat/EvasionSystem.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/SimRandom.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/units/IUnit.h"
#include <algorithm>

namespace sim
{
static constexpr float moment = 0.02f; // seconds during which an evasion applies

bool EvasionSystem::TryEvade(EntityHandle target, SkillContextHandle action, data::LogicStepTypes step)
{
    using enum data::LogicStepTypes;
    const bool isRolled = step == Damage || step == ApplyStatusEffect || step == ApplyKnockback;
    IUnit* unit = _context.GetEntitySystem().GetActiveEntity<IUnit>(target);
    if (!unit || (!isRolled && step != PlayVfx)) return false;

    const double now = _context.GetTimeSystem().ElapsedSimTime();
    std::erase_if(_evasions, [now](const Evasion& evasion) { return now - evasion.time >= moment; });
    for (const Evasion& evasion : _evasions)
        if (evasion.unit == target && evasion.action == action) return true;

    if (!isRolled || unit->GetStatValue(StatTypes::PercentEvasion) <= _context.GetRandomizer().Range(0.0f, 1.0f))
        return false;
    _evasions.push_back({target, action, now});
    EvasionSuccessEvent::Fire(_context.GetEventHub(), target);
    return true;
}
} // namespace sim
