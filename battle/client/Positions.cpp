#include "battle/client/Positions.h"
#include "engine/scene/Engine.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/World.h"

namespace battle
{
struct TransformMarker::Followed
{
    Ref<engine::SceneObject> object; // null once the marker has expired
    mutable Vec3 position;           // its last known position
    mutable Quat rotation;

    Vec3 Position() const
    {
        if (const auto* at = object.Get()) position = at->Position();
        return position;
    }

    Quat Rotation() const
    {
        if (const auto* at = object.Get()) rotation = at->Rotation();
        return rotation;
    }
};

TransformMarker::TransformMarker(engine::SceneObject* object) : _object(object), _followed(std::make_shared<Followed>())
{
    _followed->object = object;
}

TransformMarker::~TransformMarker()
{
    if (_followed->object) Expire();
}

Vec3 TransformMarker::GetPosition() const
{
    return _followed->Position();
}

Quat TransformMarker::GetRotation() const
{
    return _followed->Rotation();
}

void TransformMarker::Expire()
{
    _followed->Position();
    _followed->Rotation();
    _followed->object = nullptr;
}

void TransformMarker::Refresh()
{
    if (_followed->object) return;
    if (IsFollowed()) _followed = std::make_shared<Followed>(*_followed); // earlier followers stay where they are
    _followed->object = _object;
}

bool TransformMarker::IsFollowed() const
{
    return _followed.use_count() > 1;
}

void TargetingInfo::Init(const TransformMarker& marker, Vec3 offset, Axes axes, sim::EntityHandle source,
                         sim::EntityHandle target)
{
    _followed = marker._followed;
    _isFixed = false;
    _point = offset;
    _axes = axes;
    _source = source;
    _target = target;
}

void TargetingInfo::Init(Vec3 point, sim::EntityHandle source, sim::EntityHandle target)
{
    _followed = nullptr;
    _isFixed = true;
    _point = point;
    _source = source;
    _target = target;
}

Vec3 TargetingInfo::GetPosition() const
{
    if (!_followed) return _point;
    Vec3 offset = _point;
    if (_axes == Axes::Own) offset = _followed->Rotation() * _point;
    if (_axes == Axes::View) offset = engine::Engine::Current()->Part<engine::World>().ViewRotation() * _point;
    return _followed->Position() + offset;
}

Quat TargetingInfo::GetRotation() const
{
    return _followed ? _followed->Rotation() : Quat{};
}
} // namespace battle
