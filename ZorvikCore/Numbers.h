#pragma once
// Float operations that C++ leaves partly open, with the same result on every machine, since battles are replayed.
//
//     int damage = ToInteger(3.9f);             // 3: truncates towards zero
//     ToInteger<std::uint8_t>(-5.0)             // 0: clamped to the range of the type
//     Max(0.0f, factor)                         // 0 if the factor is NaN
//     if (ApproxEqual(health, previous)) return;
//     const float angle = Acos(Dot(from, to));  // in radians
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

// Converts a fraction to a whole number; NaN becomes 0.
template <std::integral To = std::int32_t, std::floating_point From>
constexpr To ToInteger(From value)
{
    using Limits = std::numeric_limits<To>;
    constexpr From tooHigh = static_cast<From>(1ull << (Limits::digits - 1)) * 2; // a power of two is exact
    if (value != value) return 0;
    if (value >= tooHigh) return Limits::max();
    if (value <= (Limits::is_signed ? -tooHigh : From(0))) return Limits::min();
    return static_cast<To>(value);
}

// Min and Max return the first operand unless the second is truly beyond it. So NaN is ignored as the second operand,
// Min(1, NaN) = 1, and stays as the first, Min(NaN, 1) = NaN.
template <std::floating_point T>
constexpr T Min(T first, T second)
{
    return second < first ? second : first;
}

template <std::floating_point T>
constexpr T Max(T first, T second)
{
    return second > first ? second : first;
}

// Returns whether the difference is too small to matter.
constexpr bool ApproxEqual(float a, float b)
{
    return a - b < 0x1p-23f && b - a < 0x1p-23f;
}

// The C library rounds its own function for floats differently from version to version, and on other processors.
inline float Acos(float cosine)
{
    return static_cast<float>(std::acos(static_cast<double>(cosine)));
}
