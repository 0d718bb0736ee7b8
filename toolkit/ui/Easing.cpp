#include "toolkit/ui/Easing.h"
#include "ZorvikCore/Reflect.h"
#include <algorithm>
#include <cmath>

namespace Easing
{
REFLECT_ENUM(Types, None, Custom, Linear, EaseInBack, EaseOutBack, EaseInOutBack, EaseInCubic, EaseOutCubic,
             EaseInOutCubic, EaseInElastic, EaseOutElastic, EaseInOutElastic)

namespace
{
constexpr float overshoot = 1.70158f, wideOvershoot = 2.5949095f;
constexpr float wave = 2.0943952f, longWave = 1.3962634f; // 2π/3 and 2π/4.5

bool IsAbout(float a, float b)
{
    return std::abs(a - b) < std::max(0.000001f * std::max(std::abs(a), std::abs(b)), 8 * 1.4e-45f);
}
} // namespace

float EaseInBack(float p)
{
    return (overshoot + 1) * p * p * p - overshoot * p * p;
}

float EaseOutBack(float p)
{
    const float q = p - 1;
    return 1 + (overshoot + 1) * q * q * q + overshoot * q * q;
}

float EaseInOutBack(float p)
{
    if (p < 0.5f) return 4 * p * p * ((wideOvershoot + 1) * 2 * p - wideOvershoot) / 2;
    const float q = 2 * p - 2;
    return (q * q * ((wideOvershoot + 1) * q + wideOvershoot) + 2) / 2;
}

float EaseInCubic(float p)
{
    return p * p * p;
}

float EaseOutCubic(float p)
{
    return 1 - EaseInCubic(1 - p);
}

float EaseInOutCubic(float p)
{
    return p < 0.5f ? 4 * p * p * p : 1 - EaseInCubic(2 - 2 * p) / 2;
}

float EaseInElastic(float p)
{
    if (IsAbout(p, 0)) return 0;
    if (IsAbout(p, 1)) return 1;
    return -std::exp2(10 * p - 10) * std::sin((10 * p - 10.75f) * wave);
}

float EaseOutElastic(float p)
{
    if (IsAbout(p, 0)) return 0;
    if (IsAbout(p, 1)) return 1;
    return std::exp2(-10 * p) * std::sin((10 * p - 0.75f) * wave) + 1;
}

float EaseInOutElastic(float p)
{
    if (IsAbout(p, 0)) return 0;
    if (IsAbout(p, 1)) return 1;
    const float swing = std::sin((20 * p - 11.125f) * longWave);
    return p < 0.5f ? -std::exp2(20 * p - 10) * swing / 2 : std::exp2(10 - 20 * p) * swing / 2 + 1;
}

static float Curve(Types type, float p)
{
    switch (type)
    {
    case Types::Linear: return p;
    case Types::EaseInBack: return EaseInBack(p);
    case Types::EaseOutBack: return EaseOutBack(p);
    case Types::EaseInOutBack: return EaseInOutBack(p);
    case Types::EaseInCubic: return EaseInCubic(p);
    case Types::EaseOutCubic: return EaseOutCubic(p);
    case Types::EaseInOutCubic: return EaseInOutCubic(p);
    case Types::EaseInElastic: return EaseInElastic(p);
    case Types::EaseOutElastic: return EaseOutElastic(p);
    case Types::EaseInOutElastic: return EaseInOutElastic(p);
    default: return 0;
    }
}

float Ease(Types type, float startVal, float endVal, float percent)
{
    return startVal + (endVal - startVal) * Curve(type, std::clamp(percent, 0.0f, 1.0f));
}

Vec2 Ease(Types type, Vec2 startVal, Vec2 endVal, float percent)
{
    return {Ease(type, startVal.x, endVal.x, percent), Ease(type, startVal.y, endVal.y, percent)};
}

Vec3 Ease(Types type, Vec3 startVal, Vec3 endVal, float percent)
{
    return {Ease(type, startVal.x, endVal.x, percent), Ease(type, startVal.y, endVal.y, percent),
            Ease(type, startVal.z, endVal.z, percent)};
}
} // namespace Easing
