#pragma once
// What floats do where C++ leaves it open, the same on every machine: battles are replayed.
//
//     int damage = ToInteger(3.9f);             // 3: cuts off towards zero
//     ToInteger<std::uint8_t>(-5.0)             // 0: stops at the ends of the type
//     Max(0.0f, factor)                         // 0 if the factor is not a number
//     if (ApproxEqual(health, previous)) return;
#include <concepts>
#include <cstdint>
#include <limits>

// What is not a number becomes 0.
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

// Min and Max answer the first operand unless the second is truly beyond it. So where the second is not a number the
// first is the result, Min(1, NaN) = 1; and where the first is not a number it stays so, Min(NaN, 1) = NaN.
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

// Whether the difference is too small to count.
constexpr bool ApproxEqual(float a, float b)
{
    return a - b < 0x1p-23f && b - a < 0x1p-23f;
}
