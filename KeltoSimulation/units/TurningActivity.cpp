#include "KeltoSimulation/units/TurningActivity.h"
#include "ZorvikCore/Numbers.h"
#include <utility>

namespace sim
{
static constexpr float turnRate = 7.7f; // turning speed, as a multiple of the remaining angle per second

void TurningActivity::TurnImmediate(Vec2 heading)
{
    if (LengthSquared(heading) > 0) _forward = heading;
}

std::optional<Vec2> TurningActivity::GetWantedHeading() const
{
    std::optional<Vec2> wanted;
    int priority = 0;
    for (const ITurningInput* input : _inputs)
    {
        const auto direction = input->GetPreferredDirection();
        if (!direction || (wanted && input->GetPriority() <= priority)) continue;
        wanted = direction;
        priority = input->GetPriority();
    }
    return wanted ? wanted : _defaultFacing;
}

void TurningActivity::UpdateActivity(float dt)
{
    const Vec2 wanted = GetWantedHeading().value_or(Vec2{});
    if (wanted == _settled.heading && _forward == _settled.forward && dt == _settled.dt) return;
    const Vec2 heading = Normalized(wanted);
    if (!(Length(heading) > 0.1f)) return;
    const Quat from = Quat::LookRotation({_forward.x, 0, _forward.y});
    const Quat to = Quat::LookRotation({heading.x, 0, heading.y});
    const Vec3 forward = Slerp(from, to, Min(1.0f, turnRate * dt)) * Vec3{0, 0, 1};
    const Vec2 before = std::exchange(_forward, {forward.x, forward.z});
    if (_forward == before) _settled = {wanted, before, dt};
}
} // namespace sim
