#pragma once
// Four distances, one for each side of a rectangle: margins, padding, borders. In texts "left, top, right, bottom", or
// one number for all.
#include "engine/scene/Place.h"
#include <string>

namespace engine
{
struct Edges
{
    float left = 0, top = 0, right = 0, bottom = 0;

    std::string ToText() const;
    static bool FromText(const std::string& text, Edges& edges);

    friend constexpr bool operator==(const Edges&, const Edges&) = default;
    friend constexpr Edges operator+(const Edges& a, const Edges& b)
    {
        return {a.left + b.left, a.top + b.top, a.right + b.right, a.bottom + b.bottom};
    }
    friend constexpr Edges operator*(const Edges& edges, float factor)
    {
        return {edges.left * factor, edges.top * factor, edges.right * factor, edges.bottom * factor};
    }
};

constexpr Rect Shrink(const Rect& rect, const Edges& by)
{
    return {rect.x + by.left, rect.y + by.bottom, rect.width - by.left - by.right, rect.height - by.top - by.bottom};
}
} // namespace engine
