#pragma once
// Mirrors the map for one player of a match, so that both see their own lane on the same side: for the player with the
// higher handle, columns are counted from the other end. With a width of 0, nothing is mirrored.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Vectors.h"

namespace battle
{
struct CoordinateMirror
{
    int width = 0; // of the map; odd, so that the middle column stays

    explicit operator bool() const { return width > 0; }

    int ReflectTileXCoord(int x) const { return width > 0 ? width - 1 - x : x; }

    data::Facing ReflectFacing(data::Facing facing) const
    {
        if (width <= 0) return facing;
        if (facing == data::Facing::EAST) return data::Facing::WEST;
        return facing == data::Facing::WEST ? data::Facing::EAST : facing;
    }

    Vec3 Reflect(Vec3 v) const { return width > 0 ? Vec3{-v.x, v.y, v.z} : v; }
    Quat Reflect(const Quat& q) const { return width > 0 ? Quat{q.x, -q.y, -q.z, q.w} : q; }
};
} // namespace battle
