#include "engine/ui/Collage.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace engine
{
REFLECT(CollagePicture, void, Field(sprite), Field(place), Field(size), Field(color))
REFLECT(Collage, Graphic, Field(_pictures))

void Collage::Draw(const DrawContext& context) const
{
    static Mesh mesh; // its memory serves all collages
    const Vec2 corner = Host()->LocalRect().Min();
    const Canvas& canvas = context.canvas.Outermost();
    const Vec2 screen = canvas.Host()->LocalRect().Size() * canvas.ScaleFactor();
    const Color tint = _color * Color{1, 1, 1, context.opacity};
    for (const auto& [sprite, place, size, color] : _pictures)
    {
        if (!sprite) continue;
        const Vec2 scale{size.x / sprite->Size().x, size.y / sprite->Size().y};
        const Edges padding = sprite->Padding();
        const Rect rect =
            Shrink({corner.x + place.x - size.x / 2, corner.y + place.y - size.y / 2, size.x, size.y},
                   {padding.left * scale.x, padding.top * scale.y, padding.right * scale.x, padding.bottom * scale.y});
        const Vec2 from = context.ToPixels(rect.Min()), to = context.ToPixels({rect.Right(), rect.Top()});
        if (to.x < 0 || to.y < 0 || from.x > screen.x || from.y > screen.y) continue;
        mesh.Clear();
        mesh.AddQuad({from.x, from.y, to.x - from.x, to.y - from.y}, sprite->OuterUv(), color * tint);
        context.list.Add(sprite->Texture(), Blend::Normal, mesh.vertices, mesh.indices);
    }
}
} // namespace engine
