#pragma once
// Fits a basic attack into the interval that a unit's attack speed allows: an attack that takes too long is played
// faster, but never in less than 0.1 s.
//
//     const AttackTiming timing(4, 0.6f, 0.3f);      // 4 a second: played 2.4 times as fast, then 0.125 s of cooldown
#include "ZorvikCore/Numbers.h"

namespace sim
{
struct AttackTiming
{
    // The durations are in seconds at normal speed. The windup is part of the execution, and includes its preparation.
    AttackTiming(float attackSpeed, float execution, float windup)
    {
        const float period = attackSpeed >= 0.1f ? 1 / attackSpeed : 10;
        const float compression = execution <= period ? 1 : Max(period, 0.1f) / execution;
        playSpeed = 1 / compression;
        cooldown = period - compression * windup;
    }

    float playSpeed;
    float cooldown; // from the end of the windup to the next attack; may be negative
};
} // namespace sim
