#include "KeltoRules/PhysicsSystem.h"
#include "KeltoRules/Events.h"
#include "KeltoRules/PathMath.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Numbers.h"
#include "ZorvikCore/Sort.h"
#include <algorithm>
#include <bit>

namespace sim
{
static int TileOf(float position)
{
    return ToInteger(std::floor(position));
}

// Returns how far a point lies outside a span.
static float Outside(float point, float center, float size)
{
    return Max(0.0f, std::abs(point - center) - size / 2);
}

bool Collider2D::Overlap(const Shape& a, Vec2 posA, const Shape& b, Vec2 posB)
{
    if (a.isBox && b.isBox)
        return Outside(posB.x, posA.x, a.size.x + b.size.x) == 0 && Outside(posB.y, posA.y, a.size.y + b.size.y) == 0;
    if (b.isBox) return Overlap(b, posB, a, posA);
    if (a.isBox)
    {
        const Vec2 outside{Outside(posB.x, posA.x, a.size.x), Outside(posB.y, posA.y, a.size.y)};
        return LengthSquared(outside) <= b.radius * b.radius;
    }
    const float reach = a.radius + b.radius;
    return LengthSquared(posB - posA) < reach * reach;
}

void Collider2D::SetPosIgnoringCollision(Vec2 desiredPos)
{
    if (!_number) return;
    auto& tiles = _system->_tiles.at(static_cast<std::size_t>(std::countr_zero(static_cast<unsigned>(_layer))));
    Collider2D*& tile = tiles[PhysicsSystem::PlaceOf(TileOf(desiredPos.x), TileOf(desiredPos.y))];
    _pos = desiredPos;
    if (_layer == KeltoPhysicsLayers::LevelGeometry) _system->_lastWall++;
    if (_tile == &tile) return;
    LeaveTile();
    _tile = &tile;
    _next = tile;
    if (_next) _next->_previous = this;
    tile = this;
}

void Collider2D::LeaveTile()
{
    if (!_tile) return;
    if (_next) _next->_previous = _previous;
    (_previous ? _previous->_next : *_tile) = _next;
    _tile = nullptr;
    _next = _previous = nullptr;
}

// Moves in steps of one tile, so that no collider jumps over an obstacle.
void Collider2D::TryMoveToPos(Vec2 desiredPos)
{
    const float distance = Distance(_pos, desiredPos);
    if (!_number || _layer == KeltoPhysicsLayers::LevelGeometry || !std::isfinite(distance)) return;
    Vec2 next = _pos;
    for (int steps = ToInteger(distance); steps >= 0; steps--)
    {
        next = steps ? PathMath::MoveTowards(next, desiredPos, 1) : desiredPos;
        if (!_system->MoveUpTo(*this, next)) return;
    }
}

std::size_t PhysicsSystem::PlaceOf(std::int64_t x, std::int64_t y)
{
    return static_cast<std::size_t>(y) % GRID_SIZE * GRID_SIZE + static_cast<std::size_t>(x) % GRID_SIZE;
}

Collider2D* PhysicsSystem::RegisterCircleCollider(Vec2 startPos, float radius, KeltoPhysicsLayers layer,
                                                  KeltoPhysicsLayers collisionMask)
{
    return Register({.radius = radius}, startPos, layer, collisionMask);
}

Collider2D* PhysicsSystem::RegisterAABBCollider(Vec2 startPos, Vec2 size, KeltoPhysicsLayers layer,
                                                KeltoPhysicsLayers collisionMask)
{
    return Register({.isBox = true, .size = size}, startPos, layer, collisionMask);
}

Collider2D* PhysicsSystem::Register(const Shape& shape, Vec2 pos, KeltoPhysicsLayers layer,
                                    KeltoPhysicsLayers collisionMask)
{
    if (_unused.empty()) _unused.push_back(&_colliders.emplace_back());
    Collider2D* collider = _unused.back();
    _unused.pop_back();
    collider->_system = this;
    collider->_shape = shape;
    collider->_layer = layer;
    collider->_collisionMask = collisionMask;
    collider->_number = ++_lastNumber;
    collider->_clearing = {};
    collider->SetPosIgnoringCollision(pos);
    _reach = std::max({_reach, shape.radius, shape.size.x / 2, shape.size.y / 2});
    return collider;
}

void PhysicsSystem::DisposeCollider(Collider2D* collider)
{
    if (!collider || !collider->_number) return;
    collider->LeaveTile();
    collider->_number = 0;
    collider->_owner = nullptr;
    _unused.push_back(collider);
}

template <class F>
bool PhysicsSystem::AnyNear(Vec2 min, Vec2 max, KeltoPhysicsLayers layers, F isTheOne) const
{
    const float margin = _reach + 0.01f; // more than any rounding error
    const std::int64_t left = TileOf(min.x - margin), bottom = TileOf(min.y - margin);
    const std::int64_t right = std::min<std::int64_t>(TileOf(max.x + margin), left + GRID_SIZE - 1);
    const std::int64_t top = std::min<std::int64_t>(TileOf(max.y + margin), bottom + GRID_SIZE - 1);
    for (std::size_t layer = 0; layer < _tiles.size(); layer++)
    {
        if ((static_cast<unsigned>(layers) >> layer & 1) == 0) continue;
        for (std::int64_t y = bottom; y <= top; y++)
            for (std::int64_t x = left; x <= right; x++)
                for (Collider2D* other = _tiles[layer][PlaceOf(x, y)]; other; other = other->_next)
                    if (isTheOne(other)) return true;
    }
    return false;
}

template <class F>
bool PhysicsSystem::AnyOverlap(const Shape& area, Vec2 pos, KeltoPhysicsLayers layers, F isTheOne) const
{
    const Vec2 reach = area.GetReach();
    return AnyNear(pos - reach, pos + reach, layers, [&](Collider2D* other) {
        return Collider2D::Overlap(area, pos, other->_shape, other->_pos) && isTheOne(other);
    });
}

void PhysicsSystem::GetOverlapsAABBNonAlloc(Vec2 pos, Vec2 size, KeltoPhysicsLayers layers, Colliders& results,
                                            const OwnerFilter& isWanted) const
{
    GetOverlaps({.isBox = true, .size = {std::abs(size.x), std::abs(size.y)}}, pos, layers, results, isWanted);
}

void PhysicsSystem::GetOverlapsCircleNonAlloc(Vec2 pos, float radius, KeltoPhysicsLayers layers, Colliders& results,
                                              const OwnerFilter& isWanted) const
{
    GetOverlaps({.radius = std::abs(radius)}, pos, layers, results, isWanted);
}

static bool IsOneOf(const PhysicsSystem::OwnerFilter& isWanted, const Collider2D& collider)
{
    return !isWanted || (collider.GetOwner() && isWanted(*collider.GetOwner()));
}

void PhysicsSystem::GetOverlaps(const Shape& area, Vec2 pos, KeltoPhysicsLayers layers, Colliders& results,
                                const OwnerFilter& isWanted) const
{
    results.clear();
    AnyOverlap(area, pos, layers, [&](Collider2D* found) {
        if (IsOneOf(isWanted, *found)) results.push_back(found);
        return false;
    });
    Sort(results, [](const Collider2D* a, const Collider2D* b) { return a->_number < b->_number; });
}

// Fast path: looks at each collider once, not once for each box.
void PhysicsSystem::GetOverlapsAABBsNonAlloc(std::span<const Vec2> positions, Vec2 size, KeltoPhysicsLayers layers,
                                             Colliders& results, const OwnerFilter& isWanted) const
{
    results.clear();
    if (positions.empty()) return;
    const Shape area{.isBox = true, .size = {std::abs(size.x), std::abs(size.y)}};
    Vec2 min = positions.front(), max = min;
    for (const Vec2 pos : positions)
    {
        min = {std::min(min.x, pos.x), std::min(min.y, pos.y)};
        max = {std::max(max.x, pos.x), std::max(max.y, pos.y)};
    }
    AnyNear(min - area.size / 2, max + area.size / 2, layers, [&](Collider2D* found) {
        const auto first = std::ranges::find_if(
            positions, [&](Vec2 pos) { return Collider2D::Overlap(area, pos, found->_shape, found->_pos); });
        if (first == positions.end() || !IsOneOf(isWanted, *found)) return false;
        found->_rank = static_cast<std::uint64_t>(first - positions.begin()) << 48 | found->_number;
        results.push_back(found);
        return false;
    });
    Sort(results, [](const Collider2D* a, const Collider2D* b) { return a->_rank < b->_rank; });
}

bool PhysicsSystem::IsFree(const Collider2D& collider, Vec2 pos) const
{
    return collider._collisionMask == KeltoPhysicsLayers::None ||
           !AnyOverlap(collider._shape, pos, collider._collisionMask,
                       [&](const Collider2D* other) { return other != &collider; });
}

// Fast path: on open ground or along a lane, a unit needn't search for walls at each step.
bool PhysicsSystem::IsInClearing(Collider2D& collider, Vec2 pos) const
{
    if (collider._collisionMask != KeltoPhysicsLayers::LevelGeometry) return false;
    auto& [min, max, lastWall] = collider._clearing;
    if (lastWall == _lastWall && pos.x > min.x && pos.x < max.x && pos.y > min.y && pos.y < max.y) return true;

    // The clearing is a tile to each side, but ends at walls: each wall only has to limit it on one side.
    const Vec2 reach = collider._shape.GetReach() + Vec2{0.01f, 0.01f}; // more than any rounding error
    min = pos - Vec2{1, 1};
    max = pos + Vec2{1, 1};
    const auto isInTheWay = [&](const Collider2D* wall) {
        const Vec2 distance = reach + wall->_shape.GetReach();
        const Vec2 low = wall->_pos - distance, high = wall->_pos + distance;
        if (pos.x < low.x)
            max.x = std::min(max.x, low.x);
        else if (pos.x > high.x)
            min.x = std::max(min.x, high.x);
        else if (pos.y < low.y)
            max.y = std::min(max.y, low.y);
        else if (pos.y > high.y)
            min.y = std::max(min.y, high.y);
        else
            return true;
        return false;
    };
    const bool isClear = !AnyNear(min - reach, max + reach, KeltoPhysicsLayers::LevelGeometry, isInTheWay);
    lastWall = isClear ? _lastWall : 0;
    return isClear;
}

// Returns the last free position on the way to a blocked one; nullopt if the search doesn't converge.
std::optional<Vec2> PhysicsSystem::FindEdge(const Collider2D& collider, Vec2 blocked) const
{
    Vec2 free = collider._pos;
    bool wasFree = false;
    for (int probe = 0; probe < 20; probe++)
    {
        const Vec2 middle = (free + blocked) / 2;
        const bool isFree = IsFree(collider, middle);
        if (isFree && !wasFree && Distance(free, blocked) < 0.05f) return middle;
        (isFree ? free : blocked) = middle;
        wasFree = isFree;
    }
    return {};
}

// Moves the collider towards `pos`. Returns false if an obstacle stops it.
bool PhysicsSystem::MoveUpTo(Collider2D& collider, Vec2 pos)
{
    if (IsInClearing(collider, pos) || IsFree(collider, pos))
    {
        collider.SetPosIgnoringCollision(pos);
        return true;
    }
    const auto edge = FindEdge(collider, pos);
    if (!edge && _unsettledSearches < 10)
    {
        _unsettledSearches++;
        Logger::Verbose("Physics could not resolve collision", Owner::Tag10);
    }
    CollisionEvent::Fire(_events, collider);
    if (edge) collider.SetPosIgnoringCollision(*edge);
    return false;
}
} // namespace sim
