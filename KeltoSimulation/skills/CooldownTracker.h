#pragma once
// How long it takes until a skill may be used again: 0.1 s at least. A new one is ready.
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

    void SetSource(std::function<float()> source) { _source = std::move(source); } // asked each time, from now on
    float GetCooldown() const { return Max(0.1f, _source ? _source() : _cooldown); }

    void Restart() { _time = 0; }
    void SetReady() { _time = std::numeric_limits<float>::max(); }
    float GetProgress() const { return Min(1.0f, _time / GetCooldown()); } // 1: ready
    bool IsReady() const { return GetProgress() == 1; }
    void Update(float dt) { _time += dt; }

  private:
    std::function<float()> _source;
    float _cooldown; // seconds
    float _time = std::numeric_limits<float>::max();
};
} // namespace sim
