#pragma once
// How objects are placed.
#include "ZorvikCore/Vectors.h"

namespace engine
{
// A rectangle; y grows upwards.
struct Rect
{
    float x = 0, y = 0, width = 0, height = 0;

    constexpr float Right() const { return x + width; }
    constexpr float Top() const { return y + height; }
    constexpr Vec2 Min() const { return {x, y}; }
    constexpr Vec2 Size() const { return {width, height}; }
    constexpr Vec2 Center() const { return {x + width / 2, y + height / 2}; }
    constexpr bool Contains(Vec2 p) const { return p.x >= x && p.x < Right() && p.y >= y && p.y < Top(); }
    friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

// An affine transform: where the axes and the origin of one space lie in another.
struct Matrix
{
    Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

    static Matrix From(Vec3 position, const Quat& rotation, Vec3 scale)
    {
        return {rotation * Vec3{scale.x, 0, 0}, rotation * Vec3{0, scale.y, 0}, rotation * Vec3{0, 0, scale.z},
                position};
    }

    constexpr Vec3 Direction(Vec3 d) const { return x * d.x + y * d.y + z * d.z; }
    constexpr Vec3 Point(Vec3 p) const { return Direction(p) + origin; }

    friend constexpr Matrix operator*(const Matrix& a, const Matrix& b)
    {
        return {a.Direction(b.x), a.Direction(b.y), a.Direction(b.z), a.Point(b.origin)};
    }

    constexpr bool IsFlat() const { return Dot(x, Cross(y, z)) == 0; } // flattened by a scale of 0

    // Returns the inverse. That of a flat space maps everything to the origin.
    constexpr Matrix Inverse() const
    {
        const Vec3 yz = Cross(y, z), zx = Cross(z, x), xy = Cross(x, y);
        const float volume = Dot(x, yz);
        if (volume == 0) return {{}, {}, {}, {}};
        const Matrix turned{
            Vec3{yz.x, zx.x, xy.x} / volume, Vec3{yz.y, zx.y, xy.y} / volume, Vec3{yz.z, zx.z, xy.z} / volume, {}};
        return {turned.x, turned.y, turned.z, -turned.Direction(origin)};
    }
};

// A temporary offset from an object's place, along its own axes: forward stays forward when the object is turned.
struct Displacement
{
    Vec3 position;
    Quat rotation;
    Vec3 scale{1, 1, 1};
};

// How the rectangle of an interface object is attached to its parent's. The anchors are shares of the parent's size.
// The pivot, a share of the object's own size, is the point that is moved, turned and scaled.
struct Anchoring
{
    Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f};
    Vec2 pivot{0.5f, 0.5f};
    Vec2 anchoredPosition; // of the pivot, from its place between the anchors
    Vec2 sizeDelta;        // how much larger the rectangle is than the distance between the anchors
};
} // namespace engine
