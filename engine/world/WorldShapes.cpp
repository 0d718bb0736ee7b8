#include "engine/world/WorldShapes.h"
#include <algorithm>

namespace engine
{
REFLECT(WorldPicture, WorldRenderer, Field(_sprite), Field(_back), Field(_height), Field(_pivot))
REFLECT(WorldBox, WorldRenderer, Field(_size), Field(_outline))

constexpr Color ink{0.09f, 0.078f, 0.2f, 1}; // the colour of every outline

Color Lit(const Color& color, Vec3 normal)
{
    constexpr Vec3 toSun{-0.4f, 0.8f, -0.45f};
    const float light = std::clamp(0.45f + 0.6f * Dot(normal, toSun), 0.0f, 1.0f);
    return Lerp(color * Color{0.5f, 0.5f, 0.68f, 1}, color, light);
}

// --- pictures

Rect WorldPicture::LocalRect() const
{
    const Sprite* sprite = Seen();
    const float width = sprite ? _height * sprite->Size().x / sprite->Size().y : _height;
    return {-_pivot.x * width, -_pivot.y * _height, width, _height};
}

Bounds WorldPicture::WorldBounds() const
{
    const Rect rect = LocalRect();
    return Bounds::Around(Host()->WorldMatrix(), {rect.Center().x, rect.Center().y, 0}, {rect.width, rect.height, 0});
}

Rect WorldPicture::DrawnRect(const Sprite* sprite) const
{
    const Rect rect = LocalRect();
    return sprite ? Shrink(rect, sprite->Padding() * (_height / sprite->Size().y)) : rect;
}

void WorldPicture::Draw(WorldPen& pen, const Tint& tint) const
{
    const Sprite* sprite = Seen();
    const Rect rect = DrawnRect(sprite);
    const Matrix& matrix = Host()->WorldMatrix();
    const auto corner = [&matrix](float x, float y) { return matrix.x * x + matrix.y * y + matrix.origin; };
    pen.AddPicture(sprite, tint,
                   {corner(rect.x, rect.y), corner(rect.x, rect.Top()), corner(rect.Right(), rect.Top()),
                    corner(rect.Right(), rect.y)});
}

void WorldPicture::Draw(const DrawContext& context) const
{
    const Sprite* sprite = Seen();
    const Rect rect = DrawnRect(sprite);
    Tint tint = GetTint();
    tint.color.a *= context.opacity;
    const float scale = sprite ? Length(context.toPixels.y) * _height / sprite->Size().y : 1;
    const Rect uv = sprite ? sprite->OuterUv(tint.look, scale) : Rect{};
    const Vertex corners[4] = {{context.ToPixels(rect.Min()), tint.color, uv.Min()},
                               {context.ToPixels({rect.x, rect.Top()}), tint.color, {uv.x, uv.Top()}},
                               {context.ToPixels({rect.Right(), rect.Top()}), tint.color, {uv.Right(), uv.Top()}},
                               {context.ToPixels({rect.Right(), rect.y}), tint.color, {uv.Right(), uv.y}}};
    context.list.AddQuad(sprite ? sprite->Texture(tint.look, scale) : 0, tint.blend, corners);
}

// --- boxes

Bounds WorldBox::WorldBounds() const
{
    return Bounds::Around(Host()->WorldMatrix(), {0, _size.y / 2, 0}, _size);
}

void WorldBox::Draw(WorldPen& pen, const Tint& tint) const
{
    // The outline is a larger box, drawn behind the real one.
    if (_outline > 0) DrawFaces(pen, tint, _outline);
    DrawFaces(pen, tint, 0);
}

void WorldBox::DrawFaces(WorldPen& pen, const Tint& tint, float grown) const
{
    const Matrix& matrix = Host()->WorldMatrix();
    const Vec3 middle = matrix.Point({0, _size.y / 2, 0});
    const Vec3 axes[3] = {matrix.x * (_size.x / 2 + grown), matrix.y * (_size.y / 2 + grown),
                          matrix.z * (_size.z / 2 + grown)};
    const Vec3 eye = pen.GetProjection().toCamera.Inverse().origin;
    for (int axis = 0; axis < 3; axis++)
    {
        // At most one of two opposite faces is visible.
        const Vec3 one = axes[(axis + 1) % 3], other = axes[(axis + 2) % 3];
        Vec3 out = axes[axis];
        if (Dot(eye - middle, out) < 0) out = -out;
        if (Dot(eye - middle - out, out) <= 0) continue;
        const Color color = grown > 0 ? ink.WithOpacity(tint.color.a) : Lit(tint.color, Normalized(out));
        const Vec3 center = middle + out;
        const WorldVertex corners[4] = {{center - one - other, color, {}},
                                        {center - one + other, color, {}},
                                        {center + one + other, color, {}},
                                        {center + one - other, color, {}}};
        pen.AddFace(0, tint.blend, corners, 4);
    }
}
} // namespace engine
