#pragma once
// The cooldown of a skill, at least 0.1 s. A new tracker is ready.
//
//     cooldown.Restart();
//     cooldown.Update(dt);
//     if (cooldown.IsReady()) ...
#include "ZorvikCore/Numbers.h"
#include <functional>
#include <limits>

namespace sim
{
class CooldownTracker
{
  public:
    explicit CooldownTracker(float cooldown) : _cooldown(cooldown) {}

    void SetCooldown(float cooldown) { _cooldown = cooldown; }
    void SetSource(std::function<float()> source) { _source = std::move(source); } // computes the cooldown from now on
    float GetCooldown() const { return Max(0.1f, _source ? _source() : _cooldown); }

    void Restart() { _time = 0; }
    void SetReady() { _time = LONG_AGO; }
    float GetProgress() const { return Min(1.0f, _time / GetCooldown()); } // 1: ready
    bool IsLongOver() const { return _time == LONG_AGO; }                  // ready, even if the cooldown changes
    bool IsReady() const { return IsLongOver() || GetProgress() == 1; }
    void Update(float dt) { _time += dt; }

  private:
    // Longer than any cooldown. Fast path: most enemies in a crowd have never attacked, so their source isn't called.
    static constexpr float LONG_AGO = std::numeric_limits<float>::max();

    std::function<float()> _source;
    float _cooldown; // seconds
    float _time = LONG_AGO;
};
} // namespace sim
