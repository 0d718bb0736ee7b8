#include "KeltoSimulation/units/EntityMotion.h"
#include "KeltoRules/PathMath.h"
#include "KeltoRules/PhysicsSystem.h"
#include "KeltoSimulation/units/IUnit.h"
#include <numbers>

namespace sim
{
EntityMotion::EntityMotion(IUnit& host, EventHub& events) : _host(host)
{
    CollisionEvent::RegisterListener<&EntityMotion::HandleCollision>(events, this);
}

void EntityMotion::ApplyKnockback(Vec2 velocity, float frictionFactor)
{
    _isKnockedBack = true;
    _knockbackVelocity = velocity;
    _frictionFactor = Max(0.1f, Min(frictionFactor, 10.0f));
}

void EntityMotion::TryMovePosition(Vec2 pos)
{
    if (!_isKnockedBack) _host.TryMovePos(pos, false);
}

void EntityMotion::UpdateActivity(float dt)
{
    const Collider2D* collider = _host.GetCollider();
    if (!_isKnockedBack || !collider) return;
    _host.TryMovePos(collider->GetPos() + _knockbackVelocity * dt, false);
    const float loss = std::numbers::sqrt2_v<float> * Length(_knockbackVelocity) * _frictionFactor * dt;
    _knockbackVelocity = PathMath::MoveTowards(_knockbackVelocity, {}, loss);
    if (!(Length(_knockbackVelocity) >= 0.2f)) Reset();
}

void EntityMotion::HandleCollision(Collider2D& collider)
{
    if (collider.GetOwner() == &_host) Reset();
}
} // namespace sim
