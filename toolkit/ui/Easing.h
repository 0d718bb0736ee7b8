#pragma once
// Easing from a start to an end value: Easing::Ease(Easing::Types::EaseOutBack, 0.0f, 100.0f, share). The share is
// clamped; back and elastic curves overshoot.
#include "ZorvikCore/Vectors.h"

namespace Easing
{
enum class Types
{
    None, // stays at the start, like Custom
    Custom,
    Linear,
    EaseInBack,
    EaseOutBack,
    EaseInOutBack,
    EaseInCubic,
    EaseOutCubic,
    EaseInOutCubic,
    EaseInElastic,
    EaseOutElastic,
    EaseInOutElastic
};

float Ease(Types type, float startVal, float endVal, float percent);
Vec2 Ease(Types type, Vec2 startVal, Vec2 endVal, float percent);
Vec3 Ease(Types type, Vec3 startVal, Vec3 endVal, float percent);

// The curves themselves, without clamping.
float EaseInBack(float percent);
float EaseOutBack(float percent);
float EaseInOutBack(float percent);
float EaseInCubic(float percent);
float EaseOutCubic(float percent);
float EaseInOutCubic(float percent);
float EaseInElastic(float percent);
float EaseOutElastic(float percent);
float EaseInOutElastic(float percent);
} // namespace Easing
