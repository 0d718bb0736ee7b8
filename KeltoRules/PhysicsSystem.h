#pragma once
// Collisions on the ground: where units are, which of them an area reaches, and what stops them when they move.
//
//     Collider2D* collider = physics.RegisterCircleCollider(start, 0.25f, KeltoPhysicsLayers::EntityTargeting,
//                                                           KeltoPhysicsLayers::LevelGeometry);
//     collider->AssignOwner(this);
//     collider->TryMoveToPos(next);
//     physics.GetOverlapsCircleNonAlloc(center, 2, KeltoPhysicsLayers::EntityTargeting, found);
//
// Positions are x and z of the world. Queries return colliders in the order of their registration; they only search
// nearby tiles, and allocate nothing once the result list has grown large enough.
#include "KeltoRules/EventHub.h"
#include "ZorvikCore/Vectors.h"
#include <array>
#include <deque>
#include <functional>
#include <optional>
#include <span>

namespace sim
{
class IUnit;
class PhysicsSystem;

// A collider is on one layer, and can't move into colliders on the layers of its collision mask.
enum class KeltoPhysicsLayers : std::int32_t
{
    None = 0,
    LevelGeometry = 1, // never moves
    EntityTargeting = 2,
    EntityBlocking = 4
};

class alignas(64) Collider2D
{
  public:
    IUnit* GetOwner() const { return _owner; }
    void AssignOwner(IUnit* owner) { _owner = owner; }

    Vec2 GetPos() const { return _pos; }
    void SetPosIgnoringCollision(Vec2 desiredPos);

    // Moves the collider. At the first obstacle, it stops and fires CollisionEvent. If the search for the obstacle's
    // edge doesn't converge, it stops up to a tile short of it.
    void TryMoveToPos(Vec2 desiredPos);

  private:
    friend PhysicsSystem;

    struct Shape
    {
        bool isBox;
        Vec2 size;    // of a box
        float radius; // of a circle

        Vec2 GetReach() const { return isBox ? size / 2 : Vec2{radius, radius}; }
    };

    static bool Overlap(const Shape& a, Vec2 posA, const Shape& b, Vec2 posB);
    void LeaveTile();

    // These members, which each search reads, share one cache line.
    Collider2D* _next = nullptr; // the next collider on its tile
    IUnit* _owner = nullptr;
    Shape _shape{};
    Vec2 _pos;
    std::uint64_t _number = 0; // in the order of registration; 0 while it is not registered
    std::uint64_t _rank = 0;   // sort key in the last search of several boxes: by its first box, then by number
    KeltoPhysicsLayers _layer{};
    KeltoPhysicsLayers _collisionMask{};

    PhysicsSystem* _system = nullptr;

    // Fast path: while the collider's center stays in this area, it touches no wall, until another wall is built.
    struct
    {
        Vec2 min, max;
        std::uint64_t lastWall = 0;
    } _clearing;

    // Colliders of one layer whose centers are on the same tile form a linked list.
    Collider2D** _tile = nullptr; // the first collider of the list
    Collider2D* _previous = nullptr;
};

class PhysicsSystem
{
  public:
    using Colliders = std::vector<Collider2D*>;

    explicit PhysicsSystem(EventHub& events) : _events(events) {}
    PhysicsSystem(const PhysicsSystem&) = delete;

    Collider2D* RegisterCircleCollider(Vec2 startPos, float radius, KeltoPhysicsLayers layer,
                                       KeltoPhysicsLayers collisionMask);
    Collider2D* RegisterAABBCollider(Vec2 startPos, Vec2 size, KeltoPhysicsLayers layer,
                                     KeltoPhysicsLayers collisionMask);
    void DisposeCollider(Collider2D* collider);

    // Find all colliders that overlap the area: touching is enough for a box, but not for two circles. With a filter,
    // only those whose owners pass it: in a crowd, that is faster than filtering the results.
    using OwnerFilter = std::function<bool(const IUnit& owner)>;
    void GetOverlapsAABBNonAlloc(Vec2 pos, Vec2 size, KeltoPhysicsLayers layers, Colliders& results,
                                 const OwnerFilter& isWanted = {}) const;
    void GetOverlapsCircleNonAlloc(Vec2 pos, float radius, KeltoPhysicsLayers layers, Colliders& results,
                                   const OwnerFilter& isWanted = {}) const;

    // The same for several boxes of one size: each collider once, sorted by the first box that it overlaps.
    void GetOverlapsAABBsNonAlloc(std::span<const Vec2> positions, Vec2 size, KeltoPhysicsLayers layers,
                                  Colliders& results, const OwnerFilter& isWanted = {}) const;

  private:
    friend Collider2D;
    using Shape = Collider2D::Shape;

    Collider2D* Register(const Shape& shape, Vec2 pos, KeltoPhysicsLayers layer, KeltoPhysicsLayers collisionMask);
    bool MoveUpTo(Collider2D& collider, Vec2 pos);
    std::optional<Vec2> FindEdge(const Collider2D& collider, Vec2 blocked) const;
    bool IsFree(const Collider2D& collider, Vec2 pos) const;
    bool IsInClearing(Collider2D& collider, Vec2 pos) const;
    void GetOverlaps(const Shape& area, Vec2 pos, KeltoPhysicsLayers layers, Colliders& results,
                     const OwnerFilter& isWanted) const;

    // Returns whether `isTheOne` is true for any collider that may overlap the rectangle.
    template <class F>
    bool AnyNear(Vec2 min, Vec2 max, KeltoPhysicsLayers layers, F isTheOne) const;

    // Returns whether `isTheOne` is true for any collider that overlaps the area.
    template <class F>
    bool AnyOverlap(const Shape& area, Vec2 pos, KeltoPhysicsLayers layers, F isTheOne) const;

    EventHub& _events;
    std::deque<Collider2D> _colliders;
    Colliders _unused;
    std::uint64_t _lastNumber = 0, _lastWall = 1;
    int _unsettledSearches = 0;

    // The first collider on each tile, for each layer, so that a search for walls doesn't go through the crowd. If the
    // world is larger than this grid, distant tiles share an entry.
    static constexpr int GRID_SIZE = 32;
    static std::size_t PlaceOf(std::int64_t x, std::int64_t y);
    std::array<std::array<Collider2D*, GRID_SIZE * GRID_SIZE>, 3> _tiles{};
    float _reach = 0; // the farthest that any collider extends from its center
};
} // namespace sim
