#include "engine/ui/Collage.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace engine
{
REFLECT(CollagePicture, void, Field(sprite), Field(size), Field(color), Field(places))
REFLECT(Collage, Graphic, Field(_pictures))

void Collage::Draw(const DrawContext& context) const
{
    for (const CollagePicture& picture : _pictures)
        if (picture.sprite) Draw(context, picture);
}

void Collage::Draw(const DrawContext& context, const CollagePicture& picture) const
{
    static Mesh mesh; // static, so that all collages reuse its memory
    mesh.Clear();
    const Sprite& sprite = *picture.sprite;
    const Vec2 size = picture.size, scale{size.x / sprite.Size().x, size.y / sprite.Size().y};
    const Edges padding = sprite.Padding();
    const Rect drawn =
        Shrink({-size.x / 2, -size.y / 2, size.x, size.y},
               {padding.left * scale.x, padding.top * scale.y, padding.right * scale.x, padding.bottom * scale.y});
    const Canvas& canvas = context.canvas.Outermost();
    const Vec2 screen = canvas.Host()->LocalRect().Size() * canvas.ScaleFactor();
    const Color color = picture.color * _color * Color{1, 1, 1, context.opacity};
    for (const Vec2 place : picture.places)
    {
        const Vec2 middle = Host()->LocalRect().Min() + place;
        const Vec2 from = context.ToPixels(middle + drawn.Min());
        const Vec2 to = context.ToPixels(middle + Vec2{drawn.Right(), drawn.Top()});
        if (to.x < 0 || to.y < 0 || from.x > screen.x || from.y > screen.y) continue;
        mesh.AddQuad({from.x, from.y, to.x - from.x, to.y - from.y}, sprite.OuterUv(), color);
    }
    if (!mesh.vertices.empty()) context.list.Add(sprite.Texture(), Blend::Normal, mesh.vertices, mesh.indices);
}
} // namespace engine
