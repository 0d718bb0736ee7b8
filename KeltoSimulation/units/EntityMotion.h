#pragma once
// Moves an enemy during a knockback, until it is slow or hits a wall. Meanwhile, the enemy can't walk.
#include "KeltoRules/Events.h"

namespace sim
{
class EntityMotion : public HubListener
{
  public:
    EntityMotion(IUnit& host, EventHub& events);

    // `velocity` is in tiles per second; with friction 1 the enemy loses about 7 % of its speed in 50 ms.
    void ApplyKnockback(Vec2 velocity, float frictionFactor);
    void TryMovePosition(Vec2 pos); // for walking: does nothing during a knockback
    void UpdateActivity(float dt);
    void Reset()
    {
        _isKnockedBack = false;
        _knockbackVelocity = {};
    }

  private:
    void HandleCollision(Collider2D& collider);

    IUnit& _host;
    bool _isKnockedBack = false;
    Vec2 _knockbackVelocity;
    float _frictionFactor = 1;
};
} // namespace sim
