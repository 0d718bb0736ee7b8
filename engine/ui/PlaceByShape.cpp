#include "engine/ui/PlaceByShape.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Graphic.h"

namespace engine
{
REFLECT(PlaceByShape, Component, Field(_places), Field(_shape))

static ScreenShape ShapeOf(Vec2 screen)
{
    if (screen.x > screen.y) return ScreenShape::Wide;
    if (screen.x * 3 > screen.y * 2) return ScreenShape::Tablet;
    return screen.y > screen.x * 2 ? ScreenShape::Long : ScreenShape::Phone;
}

void PlaceByShape::SetPlace(ScreenShape shape, const PlaceInParent& place)
{
    _places.on[static_cast<int>(shape)] = place;
}

void PlaceByShape::FitToScreen()
{
    ScreenShape shape = ShapeOf(Engine::Current()->Part<Screen>().Size());
    if (!_places.on[static_cast<int>(shape)]) shape = ScreenShape::Phone;
    if (shape == _shape) return;
    SetPlace(_shape, {Host()->GetAnchoring(), Host()->LocalScale()});
    _shape = shape;
    const PlaceInParent& place = *_places.on[static_cast<int>(shape)];
    Host()->SetAnchoring(place.anchoring);
    Host()->SetLocalScale(place.scale);
    LayoutChanged(Host()); // so that a group above places it again
}
} // namespace engine
