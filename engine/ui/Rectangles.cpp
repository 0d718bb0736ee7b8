#include "engine/ui/Rectangles.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace engine
{
std::array<Vec3, 4> WorldCorners(const SceneObject& object)
{
    const Rect rect = object.LocalRect();
    const Matrix& place = object.WorldMatrix();
    return {place.Point({rect.x, rect.y, 0}), place.Point({rect.x, rect.Top(), 0}),
            place.Point({rect.Right(), rect.Top(), 0}), place.Point({rect.Right(), rect.y, 0})};
}

std::optional<Vec2> ScreenToLocal(const SceneObject& object, Vec2 screenPoint)
{
    const auto* canvas = object.GetInParents<Canvas>();
    if (!canvas || object.WorldMatrix().IsFlat()) return {};
    const Vec3 local = object.WorldMatrix().Inverse().Point(canvas->FromScreen(screenPoint));
    return Vec2{local.x, local.y};
}

std::optional<Vec2> LocalToScreen(const SceneObject& object, Vec2 localPoint)
{
    const auto* canvas = object.GetInParents<Canvas>();
    if (!canvas) return {};
    return canvas->ToScreen(object.WorldMatrix().Point({localPoint.x, localPoint.y, 0}));
}

float WayInside(float low, float high, float lowest, float highest)
{
    return high > highest ? highest - high : low < lowest ? lowest - low : 0;
}

void KeepInParent(SceneObject& object, float margin)
{
    const Rect room = object.Parent()->LocalRect(), own = object.LocalRect();
    Vec3 place = object.LocalPosition();
    place.x += WayInside(place.x + own.x, place.x + own.Right(), room.x + margin, room.Right() - margin);
    object.SetLocalPosition(place);
}

bool ContainsScreenPoint(const SceneObject& object, Vec2 screenPoint)
{
    const auto local = ScreenToLocal(object, screenPoint);
    return local && object.LocalRect().Contains(*local);
}
} // namespace engine
