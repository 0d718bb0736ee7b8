#include "platform/ui/Canvas.h"
#include "platform/scene/SceneObject.h"
#include "platform/ui/Graphic.h"
#include <algorithm>

namespace engine
{
using CanvasMode = Canvas::Mode;
REFLECT_ENUM(CanvasMode, Camera, Overlay)
REFLECT(Canvas, Component, Field(_renderMode), Field(_order), Field(_referenceSize), Field(_takesPointer))
REFLECT(GroupFader, Component, Field(_opacity), Field(_takesInput), Field(_blocksInput))
REFLECT(RectMask, Component)
REFLECT(Graphic, Component, Field(_color), Field(_receivesPointer))

void Canvas::FitTo(Vec2 screenPixels)
{
    if (screenPixels.x <= 0 || screenPixels.y <= 0) return;
    _screen = screenPixels;
    _scaleFactor = std::min(screenPixels.x / _referenceSize.x, screenPixels.y / _referenceSize.y);
    Host()->SetAnchoring({.sizeDelta = screenPixels / _scaleFactor});
}

Vec2 Canvas::ToScreen(Vec3 world) const
{
    const Vec3 local = Host()->WorldMatrix().Inverse().Point(world);
    return Vec2{local.x, local.y} * _scaleFactor + _screen / 2;
}

Vec3 Canvas::FromScreen(Vec2 pixels) const
{
    const Vec2 local = (pixels - _screen / 2) / _scaleFactor;
    return Host()->WorldMatrix().Point({local.x, local.y, 0});
}

bool Graphic::Accepts(Vec2) const
{
    return true;
}
} // namespace engine
