#include "KeltoRules/PathMath.h"
#include "ZorvikCore/Numbers.h"
#include <algorithm>

namespace sim
{
// WayTo returns the vector from the previous point, WayOn that to the next. Points at the same position count as one.
static Vec3 WayTo(std::span<const Vec3> path, std::size_t point)
{
    for (std::size_t i = point; i > 0; i--)
        if (path[i - 1] != path[point]) return path[point] - path[i - 1];
    return {};
}

static Vec3 WayOn(std::span<const Vec3> path, std::size_t point)
{
    for (std::size_t i = point + 1; i < path.size(); i++)
        if (path[i] != path[point]) return path[i] - path[point];
    return {};
}

static Vec3 DirectionBehind(std::span<const Vec3> path, PathEnd end)
{
    if (end == PathEnd::GoesIntoGround) return {0, -1, 0};
    return end == PathEnd::Stops ? Vec3{} : PathMath::GetEndDirection(path);
}

Vec3 PathMath::GetStartDirection(std::span<const Vec3> path)
{
    return path.empty() ? Vec3{} : Normalized(WayOn(path, 0));
}

Vec3 PathMath::GetEndDirection(std::span<const Vec3> path)
{
    return path.empty() ? Vec3{} : Normalized(WayTo(path, path.size() - 1));
}

Vec2 PathMath::MoveTowards(Vec2 current, Vec2 target, float maxMovement)
{
    const float distance = Distance(current, target);
    if (distance < 0.005f || maxMovement >= distance) return target;
    return current + (target - current) / distance * maxMovement;
}

Vec3 PathMath::EvalStraightPathAtDistance(std::span<const Vec3> path, float distance, PathEnd end)
{
    if (path.empty()) return {};
    for (std::size_t i = 1; i < path.size(); i++)
    {
        const float length = Distance(path[i - 1], path[i]);
        if (distance <= length) return length > 0 ? Lerp(path[i - 1], path[i], distance / length) : path[i];
        distance -= length;
    }
    return path.back() + DirectionBehind(path, end) * distance;
}

PathMath::ClosestPoint PathMath::GetClosestPointOnPathFromPoint(std::span<const Vec2> path, Vec2 point)
{
    ClosestPoint closest;
    float least = 0;
    for (std::size_t i = 1; i < path.size(); i++)
    {
        const Vec2 segment = path[i] - path[i - 1];
        const float length = LengthSquared(segment);
        const float share = length > 0 ? Dot(point - path[i - 1], segment) / length : 0;
        const Vec2 nearest = share <= 0 ? path[i - 1] : share >= 1 ? path[i] : path[i - 1] + segment * share;
        const float distance = LengthSquared(point - nearest);
        if (i > 1 && distance >= least) continue;
        least = distance;
        closest = {nearest, static_cast<int>(i) - 1};
    }
    return closest;
}

Vec3 PathMath::ClosestPointOnRayFromPosition(Vec3 rayOrigin, Vec3 rayDir, Vec3 position)
{
    const float length = LengthSquared(rayDir);
    const float share = length > 0 ? Dot(position - rayOrigin, rayDir) / length : 0;
    return share > 0 ? rayOrigin + rayDir * share : rayOrigin;
}

std::vector<Vec3> PathMath::ExtrudePath(std::span<const Vec3> path, float amount)
{
    if (path.size() < 2) return {};
    std::vector<Vec3> moved(path.begin(), path.end());
    for (std::size_t i = 0; i < path.size(); i++)
    {
        Vec3 before = WayTo(path, i), after = WayOn(path, i);
        if (before == Vec3{}) before = after;
        if (after == Vec3{}) after = before;
        const float turn = Cross(before, after).y; // above 0 to the right; steps up and down are no turns
        if (std::abs(turn) < 0.001f)
            moved[i] += Normalized(Vec3{before.z, 0, -before.x}) * amount;
        else // exact at right angles, which is how paths turn
            moved[i] -=
                Normalized(Normalized(before) - Normalized(after)) * (std::copysign(std::sqrt(2.0f), turn) * amount);
    }
    return moved;
}

CatmullRomSpline::CatmullRomSpline(std::span<const Vec3> points, PathEnd end)
{
    for (const Vec3& point : points) _points.push_back({point});
    if (end != PathEnd::Stops && !points.empty()) _points.push_back({points.back() + DirectionBehind(points, end) * 5});

    for (std::size_t i = 1; i + 1 < _points.size(); i++)
    {
        const Vec3 before = Normalized(_points[i].position - _points[i - 1].position);
        const Vec3 after = Normalized(_points[i + 1].position - _points[i].position);
        _points[i].position -= before * ((1 - std::abs(before.x * after.x + before.z * after.z)) * 0.7f);
    }
    for (std::size_t i = 1; i < _points.size(); i++)
        _points[i].distance = _points[i - 1].distance + Distance(_points[i - 1].position, _points[i].position);
}

Vec3 CatmullRomSpline::Evaluate(float distance) const
{
    if (_points.empty()) return {};
    distance = Max(0.0f, Min(_points.back().distance, distance));
    const auto next = std::ranges::lower_bound(_points, distance, {}, &Point::distance);
    if (next == _points.begin()) return next->position;

    const auto last = std::prev(next);
    const float u = (distance - last->distance) / (next->distance - last->distance);
    const Vec3 before = last == _points.begin() ? last->position : std::prev(last)->position;
    const Vec3 after = std::next(next) == _points.end() ? next->position : std::next(next)->position;
    return (before * (((2 - u) * u - 1) * u) + last->position * ((3 * u - 5) * u * u + 2) +
            next->position * (((4 - 3 * u) * u + 1) * u) + after * ((u - 1) * u * u)) /
           2;
}

Vec3 ProjectileMath::GetPosOnParabolicFlight(float percent, Vec3 start, Vec3 end, float arcFactor)
{
    percent = Max(0.0f, Min(1.0f, percent));
    const float height = Max(0.0f, Min(1.0f, arcFactor)) * Max(Distance(start, end), 2.0f);
    Vec3 position = Lerp(start, end, percent);
    position.y += 4 * height * percent * (1 - percent);
    return position;
}
} // namespace sim
