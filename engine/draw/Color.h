#pragma once
// A colour with opacity, each from 0 to 1. In texts "#rgb", "#rgba", "#rrggbb", "#rrggbbaa" or a name such as "red";
// what can't be read is transparent black.
#include <string>

struct Color
{
    float r = 1, g = 1, b = 1, a = 1;

    std::string ToText() const; // "#rrggbbaa"
    static bool FromText(const std::string& text, Color& color);

    constexpr Color WithOpacity(float opacity) const { return {r, g, b, opacity}; }
    friend constexpr bool operator==(const Color&, const Color&) = default;
    friend constexpr Color operator*(const Color& a, const Color& b)
    {
        return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
    }
};

constexpr Color Lerp(const Color& from, const Color& to, float share)
{
    return {from.r + (to.r - from.r) * share, from.g + (to.g - from.g) * share, from.b + (to.b - from.b) * share,
            from.a + (to.a - from.a) * share};
}
