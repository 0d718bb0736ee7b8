#pragma once
// Points along the ways that enemies walk and projectiles fly.
//
//     const std::vector<Vec3> lane = PathMath::ExtrudePath(path, 0.25f);        // a little to the right
//     const Vec3 stall = PathMath::EvalStraightPathAtDistance(lane, 2);
//
// Points of a path that lie in one place count as one. A path that has only one place gives no direction: what would
// lie in it stays where it is.
#include "ZorvikCore/Vectors.h"
#include <span>
#include <vector>

namespace sim
{
// What lies behind the last point of a path.
enum class PathEnd
{
    Stops,
    GoesOn,
    GoesIntoGround
};

struct PathMath
{
    // Of length 1, from the first point and to the last one.
    static Vec3 GetStartDirection(std::span<const Vec3> path);
    static Vec3 GetEndDirection(std::span<const Vec3> path);

    // Moves at most `maxMovement` towards the target, and onto it from less than 0.005 away.
    static Vec2 MoveTowards(Vec2 current, Vec2 target, float maxMovement);

    // A distance below 0 gives a point before the start.
    static Vec3 EvalStraightPathAtDistance(std::span<const Vec3> path, float distance, PathEnd end = PathEnd::Stops);

    struct ClosestPoint
    {
        Vec2 point;
        int segment = -1; // the first of the nearest segments; -1 if the path has less than two points
    };
    static ClosestPoint GetClosestPointOnPathFromPoint(std::span<const Vec2> path, Vec2 point);

    // For a ray without a direction, its origin.
    static Vec3 ClosestPointOnRayFromPosition(Vec3 rayOrigin, Vec3 rayDir, Vec3 position);

    // The path moved sideways: to the right of a unit that walks it, or to the left if `amount` is below 0. Empty for
    // less than two points.
    static std::vector<Vec3> ExtrudePath(std::span<const Vec3> path, float amount);
};

// A smooth curve through points, which cuts corners a little.
class CatmullRomSpline
{
  public:
    explicit CatmullRomSpline(std::span<const Vec3> points, PathEnd end = PathEnd::Stops);

    // The point at a distance along the straight lines between the curve's points. Beyond an end, that end.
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
    // The percentage is from 0 to 1, and so is the factor: at 1 the arc is as high as the flight is long.
    static Vec3 GetPosOnParabolicFlight(float percent, Vec3 start, Vec3 end, float arcFactor);
};
} // namespace sim
