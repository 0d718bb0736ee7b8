#pragma once
// Finds out what a finger or a ray touches in the world.
//
//     const Ray ray = camera->RayThrough(touch);
//     for (const Hit& hit : engine->Part<Picking>().Sweep(ray, 0.2f, 99, targetableLayers))
//         if (auto* hero = hit.collider->Host()->Get<HeroView>()) ...
//
// Colliders are where they are at the time of the call.
#include "engine/scene/Engine.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SwitchedOn.h"
#include "engine/world/Geometry.h"
#include <limits>
#include <span>

namespace engine
{
class Collider : public Component
{
    REFLECTED(Collider)
  public:
    virtual Bounds WorldBounds() const = 0;

    // Returns a point's distance from the collider's surface, negative inside.
    virtual float DistanceTo(Vec3 world) const = 0;

    void OnCreated() override;
    void OnEnabled() override;
    std::uint32_t Number() const { return _number; }

  private:
    std::uint32_t _number = 0;
};

class BoxCollider : public Collider
{
    REFLECTED(BoxCollider)
  public:
    void SetCenter(Vec3 center) { _center = center; }
    void SetSize(Vec3 size) { _size = size; }
    Bounds WorldBounds() const override;
    float DistanceTo(Vec3 world) const override;

  private:
    Vec3 _center;
    Vec3 _size{1, 1, 1};
};

// An upright capsule.
class CapsuleCollider : public Collider
{
    REFLECTED(CapsuleCollider)
  public:
    void SetRadius(float radius) { _radius = radius; }
    Bounds WorldBounds() const override;
    float DistanceTo(Vec3 world) const override;

  private:
    Vec3 _center{0, 1, 0};
    float _radius = 0.4f;
    float _height = 2; // both ends included
};

struct Hit
{
    float distance = 0; // along the ray
    Ref<Collider> collider;
};

class Picking : public EnginePart
{
  public:
    static constexpr std::size_t MostHits = 100;
    static constexpr float Unlimited = std::numeric_limits<float>::max();

    // Returns the colliders that a ball touches as it moves along the ray (a sphere cast): each once, nearest first; at
    // equal distances, the older one comes first. The result is valid until the next call.
    std::span<const Hit> Sweep(const Ray& ray, float radius, float length, int layers);

    // Returns the nearest collider that the ray itself hits.
    Hit Cast(const Ray& ray, float length = Unlimited, int layers = Layers::All);

    void Add(Collider& collider) { _colliders.Add(collider); }
    std::uint32_t NextNumber() { return ++_lastNumber; }
    void OnStep(Step) override {}

  private:
    SwitchedOn<Collider> _colliders;
    std::vector<Hit> _hits;
    std::uint32_t _lastNumber = 0;
};

// A polygonal area in the interface.
class PolygonArea : public Component
{
    REFLECTED(PolygonArea)
  public:
    bool Contains(Vec3 world) const;
    Vec3 Closest(Vec3 world) const; // the point itself if it lies inside

  private:
    std::vector<Vec2> _points; // in the order around the area, in its object's own space
};
} // namespace engine
