#include "engine/ui/Canvas.h"
#include "engine/device/Device.h"
#include "engine/scene/Engine.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasRenderer.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointers.h"
#include <algorithm>

namespace engine
{
using CanvasMode = Canvas::Mode;
REFLECT_ENUM(CanvasMode, Camera, Overlay)
REFLECT(Canvas, Component, Field(_renderMode), Field(_order), Field(_referenceSize), Field(_tabletSize),
        Field(_pixelPerfect), Field(_takesPointer))
REFLECT(GroupFader, Component, Field(_opacity), Field(_takesInput), Field(_blocksInput))
REFLECT(RectMask, Component)
REFLECT(Graphic, Component, Field(_color), Field(_receivesPointer))

Canvas& Canvas::Outermost() const
{
    const Canvas* outermost = this;
    for (const SceneObject* above = Host()->Parent(); above; above = above->Parent())
        if (const auto* canvas = above->Get<Canvas>()) outermost = canvas;
    return const_cast<Canvas&>(*outermost);
}

void Canvas::OnEnabled()
{
    Engine::Current()->Part<CanvasRenderer>().Add(*this);
    Engine::Current()->Part<Pointers>();
}

void Canvas::FitTo(Vec2 screenPixels)
{
    if (screenPixels.x <= 0 || screenPixels.y <= 0) return;
    _screen = screenPixels;
    const auto& device = Engine::Current()->Part<Device>().facts;
    const float width = screenPixels.x - device.insetLeft - device.insetRight; // without curved edges
    const auto scaleFor = [&](Vec2 size) { return std::min(width / size.x, screenPixels.y / size.y); };
    _scaleFactor = scaleFor(_referenceSize);
    if (screenPixels.x < screenPixels.y && _tabletSize.x > 0)
        _scaleFactor = std::max(_scaleFactor, scaleFor(_tabletSize));
    // Layouts for wide screens need 16:10. Landscape tablets are narrower, so there everything gets smaller.
    if (screenPixels.x > screenPixels.y && _tabletSize.x > 0)
        _scaleFactor = std::min(_scaleFactor, scaleFor({_referenceSize.y * 1.6f, _referenceSize.y}));
    const Vec2 size = screenPixels / _scaleFactor;
    if (Host()->LocalRect() != Rect{-size.x / 2, -size.y / 2, size.x, size.y})
        Host()->SetAnchoring({.sizeDelta = size});
}

Matrix Canvas::WorldToPixels() const
{
    const Canvas& whole = Outermost();
    const float scale = whole._scaleFactor;
    const Matrix fromMiddle{{scale, 0, 0}, {0, scale, 0}, {0, 0, scale}, {whole._screen.x / 2, whole._screen.y / 2, 0}};
    return fromMiddle * whole.Host()->WorldMatrix().Inverse();
}

Vec2 Canvas::ToScreen(Vec3 world) const
{
    const Vec3 pixels = WorldToPixels().Point(world);
    return {pixels.x, pixels.y};
}

Vec3 Canvas::FromScreen(Vec2 pixels) const
{
    const Canvas& whole = Outermost();
    const Vec2 local = (pixels - whole._screen / 2) / whole._scaleFactor;
    return whole.Host()->WorldMatrix().Point({local.x, local.y, 0});
}

bool Graphic::Accepts(Vec2) const
{
    return true;
}
} // namespace engine
