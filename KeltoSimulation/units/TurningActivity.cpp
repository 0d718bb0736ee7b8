#include "KeltoSimulation/units/TurningActivity.h"
#include "ZorvikCore/Numbers.h"

namespace sim
{
static constexpr float turnRate = 7.7f; // of the remaining angle, per second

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
    const Vec2 heading = Normalized(GetWantedHeading().value_or(Vec2{}));
    if (!(Length(heading) > 0.1f)) return;
    const Quat from = Quat::LookRotation({_forward.x, 0, _forward.y});
    const Quat to = Quat::LookRotation({heading.x, 0, heading.y});
    const Vec3 forward = Slerp(from, to, Min(1.0f, turnRate * dt)) * Vec3{0, 0, 1};
    _forward = {forward.x, forward.z};
}
} // namespace sim
