#include "engine/world/Picking.h"
#include <algorithm>
#include <tuple>

namespace engine
{
REFLECT(Collider, Component)
REFLECT(BoxCollider, Collider, Field(_center), Field(_size))
REFLECT(CapsuleCollider, Collider, Field(_center), Field(_radius), Field(_height))
REFLECT(PolygonArea, Component, Field(_points))

void Collider::OnCreated()
{
    _number = Engine::Current()->Part<Picking>().NextNumber();
}

void Collider::OnEnabled()
{
    Engine::Current()->Part<Picking>().Add(*this);
}

// --- boxes

Bounds BoxCollider::WorldBounds() const
{
    return Bounds::Around(Host()->WorldMatrix(), _center, _size);
}

float BoxCollider::DistanceTo(Vec3 world) const
{
    const Vec3 scale = Host()->WorldScale();
    const Vec3 from = Host()->Rotation().Inverse() * (world - Host()->WorldMatrix().Point(_center));
    const Vec3 beyond{std::abs(from.x) - _size.x * scale.x / 2, std::abs(from.y) - _size.y * scale.y / 2,
                      std::abs(from.z) - _size.z * scale.z / 2};
    const Vec3 outside{std::max(beyond.x, 0.0f), std::max(beyond.y, 0.0f), std::max(beyond.z, 0.0f)};
    return Length(outside) + std::min(std::max({beyond.x, beyond.y, beyond.z}), 0.0f);
}

// --- capsules

Bounds CapsuleCollider::WorldBounds() const
{
    const Vec3 scale = Host()->WorldScale();
    const float across = _radius * std::max(scale.x, scale.z);
    return {Host()->WorldMatrix().Point(_center), {across, std::max(_height * scale.y / 2, across), across}};
}

float CapsuleCollider::DistanceTo(Vec3 world) const
{
    const Bounds bounds = WorldBounds();
    const Vec3 from = world - bounds.center;
    const float straight = bounds.extents.y - bounds.extents.x; // half of the part between the round ends
    return Length(Vec3{from.x, from.y - std::clamp(from.y, -straight, straight), from.z}) - bounds.extents.x;
}

// --- queries

// Returns how far the ball moves until it touches the collider, by sphere tracing: no step exceeds the free distance.
static std::optional<float> Reach(const Collider& collider, const Ray& ray, float radius, float length)
{
    const Bounds bounds = collider.WorldBounds();
    const float size = Length(bounds.extents) + radius, along = Dot(bounds.center - ray.origin, ray.direction);
    if (Distance(ray.At(along), bounds.center) > size) return std::nullopt;
    const float end = std::min(length, along + size);
    float at = std::max(0.0f, along - size);
    for (int i = 0; i < 100 && at <= end; i++)
    {
        const float free = collider.DistanceTo(ray.At(at)) - radius;
        if (free < 0.0005f) return at;
        at += free;
    }
    return std::nullopt;
}

std::span<const Hit> Picking::Sweep(const Ray& ray, float radius, float length, int layers)
{
    _hits.clear();
    for (const auto& one : _colliders.Now())
        if (Collider* collider = one.Get(); layers & Layers::Bit(collider->Host()->Layer()))
            if (const auto distance = Reach(*collider, ray, radius, length)) _hits.push_back({*distance, collider});
    std::sort(_hits.begin(), _hits.end(), [](const Hit& a, const Hit& b) {
        return std::tuple(a.distance, a.collider->Number()) < std::tuple(b.distance, b.collider->Number());
    });
    return {_hits.data(), std::min(_hits.size(), MostHits)};
}

Hit Picking::Cast(const Ray& ray, float length, int layers)
{
    const auto hits = Sweep(ray, 0, length, layers);
    return hits.empty() ? Hit{} : hits.front();
}

// --- polygons

bool PolygonArea::Contains(Vec3 world) const
{
    const Vec3 point = Host()->WorldMatrix().Inverse().Point(world);
    bool isInside = false;
    for (std::size_t i = 0; i < _points.size(); i++)
    {
        const Vec2 a = _points[i], b = _points[(i + 1) % _points.size()];
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y))
            isInside = !isInside;
    }
    return isInside;
}

Vec3 PolygonArea::Closest(Vec3 world) const
{
    if (_points.empty() || Contains(world)) return world;
    const Matrix& matrix = Host()->WorldMatrix();
    const Vec3 local = matrix.Inverse().Point(world);
    const Vec2 point{local.x, local.y};
    Vec2 closest = _points.front();
    for (std::size_t i = 0; i < _points.size(); i++)
    {
        const Vec2 from = _points[i], side = _points[(i + 1) % _points.size()] - from;
        const float length = Dot(side, side);
        const float share = length > 0 ? std::clamp(Dot(point - from, side) / length, 0.0f, 1.0f) : 0.0f;
        if (const Vec2 on = from + side * share; Distance(on, point) < Distance(closest, point)) closest = on;
    }
    return matrix.Point({closest.x, closest.y, 0});
}
} // namespace engine
