#include "KeltoRules/Projectile.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoRules/PathMath.h"
#include "ZorvikCore/Numbers.h"

namespace sim
{
static constexpr float shortestMove = 0.01f; // a shorter move doesn't turn the projectile
static constexpr float lookAhead = 0.1f;     // seconds, to find the direction at launch

ProjectileDefinitionLibrary::ProjectileDefinitionLibrary(const IGameDataProvider& gameData)
{
    const auto* table = gameData.GetResource<SO_ProjectileData>();
    if (!table) return;
    for (const auto id : table->GetKeys())
    {
        const data::ProjectileDataT& row = *table->GetItem(id);
        ProjectileDefinition& definition = _definitions[std::string(id)];
        definition.Id = id;
        if (row.FixedLifetime > 0)
        {
            definition.Mode = ProjectileFlightMode::FixedDuration;
            definition.FixedDuration = Max(0.1f, row.FixedLifetime);
        }
        else
            definition.GroundSpeed = Max(0.1f, row.GroundSpeed);
        definition.ArcFactor = Max(0.0f, Min(1.0f, row.ArcFactor));
        definition.ProjectileVfx = row.ProjectileVfx;
        definition.ImpactVfx = row.ImpactVfx;
        definition.TrailVfx = row.TrailVfx;
    }
}

const ProjectileDefinition* ProjectileDefinitionLibrary::GetProjectileDefinition(std::string_view id) const
{
    const auto found = _definitions.find(id);
    return found == _definitions.end() ? nullptr : &found->second;
}

void Projectile::Prepare(const ProjectileDefinition& definition, Vec3 start, float delay)
{
    _definition = &definition;
    _isActive = true;
    _isLaunched = false;
    _delay = delay;
    _elapsedDelay = _elapsedFlightTime = _percentDone = 0;
    _start = _position = start;
    _heading = {1, 0, 0};
}

void Projectile::Advance(float dt)
{
    if (!_isActive) return;
    const auto end = GetEndPoint();
    if (!_isLaunched)
    {
        _elapsedDelay += dt;
        if (_elapsedDelay >= _delay) Launch(end);
        return;
    }
    if (!end) return Destroy();
    _elapsedFlightTime += dt;
    Move(GetPercentAfter(_elapsedFlightTime, *end), *end);
}

void Projectile::SetPositionAccordingToFlightPercent(float percent)
{
    if (!_isActive) return;
    const auto end = GetEndPoint();
    if (!end) return Destroy();
    if (!_isLaunched) Launch(end);
    if (_isActive) Move(percent, *end);
}

void Projectile::Destroy()
{
    _isActive = false;
    HandleEnd();
}

void Projectile::Launch(std::optional<Vec3> end)
{
    if (end)
        TurnTowards(ProjectileMath::GetPosOnParabolicFlight(GetPercentAfter(lookAhead, *end), _start, *end,
                                                            _definition->ArcFactor));
    _isLaunched = true;
    HandleLaunch();
}

void Projectile::Move(float percent, Vec3 end)
{
    _percentDone = Max(0.0f, percent);
    const Vec3 next = ProjectileMath::GetPosOnParabolicFlight(_percentDone, _start, end, _definition->ArcFactor);
    TurnTowards(next);
    _position = next;
    if (_percentDone < 1) return;
    HandleImpact();
    Destroy();
}

void Projectile::TurnTowards(Vec3 next)
{
    const Vec3 move = next - _position;
    if (const float length = Length(move); length > shortestMove) _heading = move / length;
}

float Projectile::GetPercentAfter(float seconds, Vec3 end) const
{
    if (_definition->Mode == ProjectileFlightMode::FixedDuration) return seconds / _definition->FixedDuration;
    const float distance = Distance(_start, end);
    return distance > 0 ? seconds * _definition->GroundSpeed / distance : 1;
}
} // namespace sim
