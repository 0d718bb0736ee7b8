#pragma once
// Points that effects, projectiles and texts follow, and that may disappear while being followed.
//
//     TargetingInfo target;
//     target.Init(view->GetTransformMarker(EntityMarkers::HitLocation), {0, 1, 0});
//     effect->SetPosition(target.GetPosition());              // in each frame
//
// When a marker disappears, its followers stay at its last position.
#include "KeltoRules/Handles.h"
#include "KeltoRules/Positions.h"
#include "ZorvikCore/Object.h"
#include <memory>

namespace engine
{
class SceneObject;
}

namespace battle
{
class TransformMarker;

constexpr Vec3 outOfSight{-1000, 0, 0}; // where hidden views are kept

// Follows an object of the scene: the root of a view, or one of its bones.
class TransformMarker : public sim::IHasTransformInfo
{
  public:
    explicit TransformMarker(engine::SceneObject* object);
    TransformMarker(const TransformMarker&) = delete;
    ~TransformMarker() override;

    Vec3 GetPosition() const override;
    Quat GetRotation() const override;

    // Call this when the view returns to its pool. The marker and its current followers stay where they are; when the
    // view is used again, only new followers move with it.
    void Expire();
    void Refresh(); // call this when the view is used again

    bool IsFollowed() const;

  private:
    friend class TargetingInfo;
    struct Followed;
    Ref<engine::SceneObject> _object;
    std::shared_ptr<Followed> _followed;
};

// A position to follow: a marker with an offset, or a fixed point. Copies follow the same marker.
class TargetingInfo : public sim::IHasTransformInfo
{
  public:
    enum class Axes
    {
        World,
        Own, // the offset turns with the marker
        View // the offset turns with the camera, as figures do
    };

    void Init(const TransformMarker& marker, Vec3 offset = {}, Axes axes = Axes::World, sim::EntityHandle source = {},
              sim::EntityHandle target = {});
    void Init(Vec3 point, sim::EntityHandle source = {}, sim::EntityHandle target = {});
    void Reset() { *this = {}; }

    bool IsValid() const { return _isFixed || _followed; }
    Vec3 GetPosition() const override; // the origin if this isn't valid
    Quat GetRotation() const override;

    sim::EntityHandle GetEntitySource() const { return _source; }
    sim::EntityHandle GetEntityTarget() const { return _target; }

  private:
    std::shared_ptr<const TransformMarker::Followed> _followed;
    bool _isFixed = false;
    Vec3 _point; // the fixed point, or the offset from the marker
    Axes _axes = Axes::World;
    sim::EntityHandle _source, _target;
};
} // namespace battle
