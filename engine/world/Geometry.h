#pragma once
// Rays, planes and boxes in the world.
#include "engine/scene/Place.h"
#include <cmath>
#include <optional>

namespace engine
{
struct Ray
{
    Vec3 origin;
    Vec3 direction{0, 0, 1}; // of length 1

    constexpr Vec3 At(float distance) const { return origin + direction * distance; }
};

struct Plane
{
    Vec3 normal{0, 1, 0};
    float distance = 0; // of the world's origin from the plane; positive on the side of the normal

    static constexpr Plane Through(Vec3 point, Vec3 normal) { return {normal, -Dot(normal, point)}; }

    // Returns the distance of a point, negative behind the plane.
    constexpr float DistanceTo(Vec3 point) const { return Dot(normal, point) + distance; }

    // Returns the distance along the ray to the plane, or nullopt if the ray never meets it.
    std::optional<float> Hit(const Ray& ray) const
    {
        const float towards = Dot(normal, ray.direction);
        if (std::abs(towards) < 1e-6f) return std::nullopt;
        const float along = -DistanceTo(ray.origin) / towards;
        return along >= 0 ? std::optional(along) : std::nullopt;
    }
};

// An axis-aligned box in the world.
struct Bounds
{
    Vec3 center;
    Vec3 extents; // half of its size

    // Returns the bounds of a box that is given in another space.
    static Bounds Around(const Matrix& space, Vec3 center, Vec3 size)
    {
        const Vec3 x = space.x * (size.x / 2), y = space.y * (size.y / 2), z = space.z * (size.z / 2);
        const auto sum = [](float a, float b, float c) { return std::abs(a) + std::abs(b) + std::abs(c); };
        return {space.Point(center), {sum(x.x, y.x, z.x), sum(x.y, y.y, z.y), sum(x.z, y.z, z.z)}};
    }
};
} // namespace engine
