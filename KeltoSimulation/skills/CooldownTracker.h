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

    void SetCooldown(float cooldown) { _cooldown = cooldown; }
    void SetSource(std::function<float()> source) { _source = std::move(source); } // gives the cooldown from now on
    float GetCooldown() const { return Max(0.1f, _source ? _source() : _cooldown); }

    void Restart() { _time = 0; }
    void SetReady() { _time = LONG_AGO; }
    float GetProgress() const { return Min(1.0f, _time / GetCooldown()); } // 1: ready
    bool IsLongOver() const { return _time == LONG_AGO; }                  // ready, even if the cooldown changes
    bool IsReady() const { return IsLongOver() || GetProgress() == 1; }
    void Update(float dt) { _time += dt; }

  private:
    // Longer than any cooldown, so that the source needn't be asked: most enemies of a crowd have never attacked.
    static constexpr float LONG_AGO = std::numeric_limits<float>::max();

    std::function<float()> _source;
    float _cooldown; // seconds
    float _time = LONG_AGO;
};
} // namespace sim
