#include "engine/effects/Effect.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"

namespace engine
{
REFLECT(Effect, WorldRenderer)

EffectPen::EffectPen(WorldPen& pen, const Tint& tint) : _world(&pen), _tint(tint)
{
    const Matrix fromCamera = pen.GetProjection().toCamera.Inverse();
    _right = Normalized(fromCamera.x);
    _up = Normalized(fromCamera.y);
}

EffectPen::EffectPen(const DrawContext& context, const Tint& tint)
    : _list(&context.list), _toPixels(context.canvas.WorldToPixels()), _tint(tint)
{
    _tint.color.a *= context.opacity;
}

void EffectPen::AddQuad(const Sprite* sprite, const Corner (&corners)[4])
{
    const Rect region = sprite ? sprite->OuterUv(_tint.look) : Rect{};
    const TextureId texture = sprite ? sprite->Texture(_tint.look) : 0;
    WorldVertex vertices[4];
    for (int i = 0; i < 4; i++)
        vertices[i] = {corners[i].place,
                       corners[i].color * _tint.color,
                       {region.x + region.width * corners[i].uv.x, region.y + region.height * corners[i].uv.y}};
    if (_world) return _world->AddFace(texture, _tint.blend, vertices, 4);

    Vertex flat[4];
    for (int i = 0; i < 4; i++)
    {
        const Vec3 pixel = _toPixels.Point(vertices[i].position);
        flat[i] = {{pixel.x, pixel.y}, vertices[i].color, vertices[i].uv};
    }
    _list->AddQuad(texture, _tint.blend, flat);
}

void Effect::Advance(float seconds)
{
    _steppedIn = MainLoop::FrameCount();
    Move(seconds);
}

void Effect::Resume()
{
    _isPaused = false;
    if (IsActiveAndEnabled()) Engine::Current()->Part<Motion>().Add(Motion::Turn::Effects, this);
}

bool Effect::MoveOn(float seconds)
{
    if (_isPaused) return false;
    if (_steppedIn != MainLoop::FrameCount()) Move(seconds);
    return IsMoving();
}

void Effect::Draw(WorldPen& pen, const Tint& tint) const
{
    if (!_isVisible) return;
    EffectPen way(pen, tint);
    Draw(way);
}

void Effect::Draw(const DrawContext& context) const
{
    if (!_isVisible) return;
    EffectPen way(context, GetTint());
    Draw(way);
}
} // namespace engine
