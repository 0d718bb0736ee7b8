#pragma once
// Computes points along the paths of enemies and projectiles.
//
//     const std::vector<Vec3> lane = PathMath::ExtrudePath(path, 0.25f);        // a little to the right
//     const Vec3 stall = PathMath::EvalStraightPathAtDistance(lane, 2);
//
// Successive points of a path at the same position count as one. A path with a single position has no direction:
// whatever depends on one stays at that position.
#include "ZorvikCore/Vectors.h"
#include <span>
#include <vector>

namespace sim
{
// What follows after the last point of a path.
enum class PathEnd
{
    Stops,
    GoesOn,
    GoesIntoGround
};

struct PathMath
{
    // Return the normalized directions in which the path starts and ends.
    static Vec3 GetStartDirection(std::span<const Vec3> path);
    static Vec3 GetEndDirection(std::span<const Vec3> path);

    // Moves at most `maxMovement` towards the target, but snaps to it from less than 0.005 away.
    static Vec2 MoveTowards(Vec2 current, Vec2 target, float maxMovement);

    // A distance below 0 gives a point before the start.
    static Vec3 EvalStraightPathAtDistance(std::span<const Vec3> path, float distance, PathEnd end = PathEnd::Stops);

    struct ClosestPoint
    {
        Vec2 point;
        int segment = -1; // the nearest segment, the first if several are; -1 if the path has fewer than two points
    };
    static ClosestPoint GetClosestPointOnPathFromPoint(std::span<const Vec2> path, Vec2 point);

    // Returns the origin if the ray has no direction.
    static Vec3 ClosestPointOnRayFromPosition(Vec3 rayOrigin, Vec3 rayDir, Vec3 position);

    // Returns the path moved sideways: to the right of a unit that walks it, or to the left if `amount` is negative.
    // Empty if the path has fewer than two points.
    static std::vector<Vec3> ExtrudePath(std::span<const Vec3> path, float amount);
};

// A smooth curve through points, which cuts corners a little.
class CatmullRomSpline
{
  public:
    explicit CatmullRomSpline(std::span<const Vec3> points, PathEnd end = PathEnd::Stops);

    // Returns the point of the curve at a distance, which is measured along the straight lines between its points.
    // Beyond an end, returns that end.
    Vec3 Evaluate(float distance) const;

  private:
    struct Point
    {
        Vec3 position;
        float distance = 0;
    };

    std::vector<Point> _points;
};

struct ProjectileMath
{
    // `percent` and `arcFactor` are from 0 to 1. At factor 1, the arc is as high as the flight is long, but at least 2.
    static Vec3 GetPosOnParabolicFlight(float percent, Vec3 start, Vec3 end, float arcFactor);
};
} // namespace sim
