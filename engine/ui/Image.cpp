#include "engine/ui/Image.h"
#include "ZorvikCore/Numbers.h"
#include "engine/draw/Material.h"
#include "engine/draw/Textures.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include <cmath>
#include <numbers>

namespace engine
{
REFLECT_ENUM(ImageKind, Simple, Sliced, Tiled, Filled)
REFLECT_ENUM(FillDirection, Right, Left, Up, Down, Clockwise, CounterClockwise)
REFLECT(Image, Graphic, Field(_sprite), Field(_overrideSprite), Field(_material), Field(_kind), Field(_preserveAspect),
        Field(_covers), Field(_fillCenter), Field(_pixelsPerUnit), Field(_fillDirection),
        Prop(FillAmount, "fillAmount"))

constexpr ValueId maskWipe("_MaskWipeControl"); // how much of the picture is visible, from the left

void Mesh::Clear()
{
    vertices.clear();
    indices.clear();
}

void Mesh::AddQuad(const Rect& place, const Rect& uv, const Color& color)
{
    const auto first = static_cast<std::uint32_t>(vertices.size());
    vertices.resize(first + 4); // written in place: this runs for all images in each frame
    Vertex* corner = &vertices[first];
    corner[0] = {place.Min(), color, uv.Min()};
    corner[1] = {{place.x, place.Top()}, color, {uv.x, uv.Top()}};
    corner[2] = {{place.Right(), place.Top()}, color, {uv.Right(), uv.Top()}};
    corner[3] = {{place.Right(), place.y}, color, {uv.Right(), uv.y}};
    for (const std::uint32_t index : {0u, 1u, 2u, 2u, 3u, 0u}) indices.push_back(first + index);
}

Sprite::Look Image::Look() const
{
    return _material && _material->IsGrey() ? Sprite::Look::Grey : Sprite::Look::Colored;
}

Rect Image::DrawnRect(const Sprite& sprite) const
{
    Rect rect = Host()->LocalRect();
    const Vec2 size = sprite.Size();
    if ((_preserveAspect || _covers) && rect.width > 0 && rect.height > 0)
    {
        // Scales about the pivot, which is the origin.
        const Vec2 shares{rect.width / size.x, rect.height / size.y};
        const float scale = _covers ? std::max(shares.x, shares.y) : std::min(shares.x, shares.y);
        const Vec2 pivot{-rect.x / rect.width, -rect.y / rect.height}, fitted = size * scale;
        rect = {-pivot.x * fitted.x, -pivot.y * fitted.y, fitted.x, fitted.y};
    }
    const Edges padding = sprite.Padding();
    const Vec2 scale{rect.width / size.x, rect.height / size.y};
    return Shrink(rect,
                  {padding.left * scale.x, padding.top * scale.y, padding.right * scale.x, padding.bottom * scale.y});
}

// Returns the rectangle outside of which nothing is drawn.
Rect Image::OuterRect(const Sprite* sprite) const
{
    if (!sprite || _kind == ImageKind::Tiled) return Host()->LocalRect();
    return _kind == ImageKind::Sliced && sprite->Border() != Edges{} ? SlicedRect(*sprite) : DrawnRect(*sprite);
}

Rect Image::SlicedRect(const Sprite& sprite) const
{
    return Shrink(Host()->LocalRect(), sprite.Padding() * (1 / std::max(_pixelsPerUnit, 0.01f)));
}

// Returns the borders in units, shrunk to fit into the rectangle.
Edges Image::DrawnBorder(const Sprite& sprite) const
{
    const Rect rect = Host()->LocalRect();
    const Edges border = sprite.Border() * (1 / std::max(_pixelsPerUnit, 0.01f));
    const float across = border.left + border.right, up = border.top + border.bottom;
    const float x = across > rect.width && across > 0 ? std::max(0.0f, rect.width / across) : 1;
    const float y = up > rect.height && up > 0 ? std::max(0.0f, rect.height / up) : 1;
    return {border.left * x, border.top * y, border.right * x, border.bottom * y};
}

void Image::FillMesh(Mesh& mesh) const
{
    const Sprite* sprite = ShownSprite();
    const Rect rect = sprite ? DrawnRect(*sprite) : Host()->LocalRect();
    const Rect uv = sprite ? sprite->OuterUv(Look(), mesh.scale) : Rect{};
    if (_kind == ImageKind::Filled)
        FillPartly(mesh, rect, uv);
    else if (_kind == ImageKind::Tiled && sprite)
        FillTiled(mesh, *sprite);
    else if (_kind == ImageKind::Sliced && sprite && sprite->Border() != Edges{})
        FillSliced(mesh, *sprite);
    else
        mesh.AddQuad(rect, uv, _color);
}

void Image::FillSliced(Mesh& mesh, const Sprite& sprite) const
{
    const Rect rect = Host()->LocalRect(), outer = sprite.OuterUv(Look()), inner = sprite.InnerUv(Look());
    const Rect drawn = SlicedRect(sprite), middle = Shrink(rect, DrawnBorder(sprite));
    const float x[] = {drawn.x, middle.x, middle.Right(), drawn.Right()};
    const float y[] = {drawn.y, middle.y, middle.Top(), drawn.Top()};
    const float u[] = {outer.x, inner.x, inner.Right(), outer.Right()};
    const float v[] = {outer.y, inner.y, inner.Top(), outer.Top()};
    constexpr float half = 0.5f / Textures::Sheet::Size; // the stretched middle must not mix with the borders beside it
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 3; column++)
        {
            const float width = x[column + 1] - x[column], height = y[row + 1] - y[row];
            if (width <= 0 || height <= 0 || (!_fillCenter && row == 1 && column == 1)) continue;
            const float across = column == 1 ? half : 0, up = row == 1 ? half : 0;
            mesh.AddQuad(
                {x[column], y[row], width, height},
                {u[column] + across, v[row] + up, u[column + 1] - u[column] - 2 * across, v[row + 1] - v[row] - 2 * up},
                _color);
        }
}

void Image::FillTiled(Mesh& mesh, const Sprite& sprite) const
{
    const Rect rect = Host()->LocalRect(), uv = sprite.OuterUv(Look());
    const Vec2 tile = sprite.Size() / std::max(_pixelsPerUnit, 0.01f);
    if (rect.width / tile.x * (rect.height / tile.y) > 10000) return; // far too small to be seen
    for (float y = rect.y; y < rect.Top(); y += tile.y)
        for (float x = rect.x; x < rect.Right(); x += tile.x)
        {
            const Vec2 size{std::min(tile.x, rect.Right() - x), std::min(tile.y, rect.Top() - y)};
            mesh.AddQuad({x, y, size.x, size.y}, {uv.x, uv.y, uv.width * size.x / tile.x, uv.height * size.y / tile.y},
                         _color);
        }
}

void Image::FillPartly(Mesh& mesh, const Rect& rect, const Rect& uv) const
{
    const auto part = [](const Rect& whole, Vec2 from, Vec2 to) {
        return Rect{whole.x + whole.width * from.x, whole.y + whole.height * from.y, whole.width * (to.x - from.x),
                    whole.height * (to.y - from.y)};
    };
    const float amount = _fillAmount;
    if (amount <= 0) return;
    if (_fillDirection < FillDirection::Clockwise || amount >= 1)
    {
        Vec2 from, to{1, 1};
        if (_fillDirection == FillDirection::Right) to.x = amount;
        if (_fillDirection == FillDirection::Left) from.x = 1 - amount;
        if (_fillDirection == FillDirection::Up) to.y = amount;
        if (_fillDirection == FillDirection::Down) from.y = 1 - amount;
        return mesh.AddQuad(part(rect, from, to), part(uv, from, to), _color);
    }

    // A fan of triangles around the middle: where the clock hand starts, the corners it has passed, where it is now.
    const auto add = [&](Vec2 share) {
        mesh.vertices.push_back({part(rect, share, share).Min(), _color, part(uv, share, share).Min()});
    };
    const float side = _fillDirection == FillDirection::Clockwise ? 1.0f : -1.0f;
    add({0.5f, 0.5f});
    add({0.5f, 1});
    const Vec2 corners[] = {{1, 1}, {1, 0}, {0, 0}, {0, 1}};
    for (int i = 0; i < 4 && amount > 0.125f + 0.25f * static_cast<float>(i); i++)
        add({0.5f + (corners[i].x - 0.5f) * side, corners[i].y});
    const float angle = amount * 2 * std::numbers::pi_v<float>;
    const Vec2 hand{std::sin(angle) * side, std::cos(angle)};
    add(Vec2{0.5f, 0.5f} + hand * (0.5f / std::max(std::abs(hand.x), std::abs(hand.y))));
    for (std::uint32_t i = 2; i < mesh.vertices.size(); i++)
        for (const std::uint32_t index : {0u, i - 1, i}) mesh.indices.push_back(index);
}

// Rounds to whole pixels. std::round would be a library call, thousands of times per frame.
static float ToWhole(float pixel)
{
    return static_cast<float>(ToInteger(pixel + (pixel < 0 ? -0.5f : 0.5f)));
}

void Image::Draw(const DrawContext& context) const
{
    const Sprite* sprite = ShownSprite();
    if (context.IsHidden(OuterRect(sprite))) return;
    static Mesh mesh; // static, so that all images reuse its memory
    mesh.Clear();
    const bool isWhole = sprite && (_kind == ImageKind::Simple || _kind == ImageKind::Filled);
    mesh.scale = isWhole ? DrawnRect(*sprite).height /
                               (sprite->Size().y - sprite->Padding().top - sprite->Padding().bottom) *
                               Length(context.toPixels.y)
                         : 1;
    FillMesh(mesh);
    const Color tint = (_material ? _material->GetColor() : Color{}) * Color{1, 1, 1, context.opacity};
    const bool isSharp = context.canvas.PixelPerfect();
    for (Vertex& vertex : mesh.vertices)
    {
        vertex.position = context.ToPixels(vertex.position);
        if (isSharp) vertex.position = {ToWhole(vertex.position.x), ToWhole(vertex.position.y)};
        vertex.color = vertex.color * tint;
    }
    const Vec4* wipe = _material ? _material->GetValues().Find(maskWipe) : nullptr;
    if (wipe)
    {
        const Rect rect = Host()->LocalRect();
        const Vec2 from = context.ToPixels(rect.Min()),
                   to = context.ToPixels({rect.x + rect.width * wipe->x, rect.Top()});
        context.list.PushClip({from.x, from.y, to.x - from.x, to.y - from.y});
    }
    context.list.Add(sprite ? sprite->Texture(Look(), mesh.scale) : 0,
                     _material ? _material->GetBlend() : Blend::Normal, mesh.vertices, mesh.indices);
    if (wipe) context.list.PopClip();
}

Vec2 Image::PreferredSize() const
{
    const Sprite* sprite = ShownSprite();
    if (!sprite) return Graphic::PreferredSize();
    const float scale = 1 / std::max(_pixelsPerUnit, 0.01f);
    const Edges border = sprite->Border();
    if (_kind == ImageKind::Sliced || _kind == ImageKind::Tiled)
        return Vec2{border.left + border.right, border.top + border.bottom} * scale;
    return sprite->Size() * scale;
}

float Image::OpacityAt(Vec2 localPoint) const
{
    const Sprite* sprite = ShownSprite();
    if (!sprite) return 1;
    const Rect rect = Host()->LocalRect();
    if (rect.width <= 0 || rect.height <= 0) return 0;
    const Vec2 size = sprite->Size(), point = localPoint - rect.Min();
    if (_kind == ImageKind::Simple || _kind == ImageKind::Filled)
        return sprite->OpacityAt({point.x / rect.width * size.x, point.y / rect.height * size.y});

    // Borders keep their size; what is between them is stretched or repeated.
    const Edges border = sprite->Border();
    const auto along = [this](float at, float length, float whole, float start, float end) {
        if (at <= start) return at;
        if (length - at <= end) return at - length + whole;
        const float inner = whole - start - end, room = length - start - end;
        return start + (_kind == ImageKind::Sliced ? (at - start) / room * inner : std::fmod(at - start, inner));
    };
    return sprite->OpacityAt({along(point.x, rect.width, size.x, border.left, border.right),
                              along(point.y, rect.height, size.y, border.bottom, border.top)});
}
} // namespace engine
