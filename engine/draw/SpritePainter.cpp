#include "engine/draw/SpritePainter.h"
#include "engine/draw/Font.h"
#include "engine/draw/Shapes.h"
#include "engine/draw/SpriteDescription.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine
{
namespace
{
// Where a sprite lies in a picture, in which it may be turned or mirrored. The origin of both is the upper left.
struct Placing
{
    Vec2 corner, right{1, 0}, down{0, 1}; // `right` and `down` are one unit of the sprite

    float Scale() const { return Length(right); }
    bool IsUpright() const { return right.y == 0 && right.x > 0; }
    Vec2 At(Vec2 point) const { return corner + right * point.x + down * point.y; }
    Rect Place(const Rect& box) const
    {
        const Vec2 middle = At(box.Center()), size = box.Size() * Scale();
        return {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y}; // before it is turned
    }

    Placing MovedBy(Vec2 pixels) const { return {corner + pixels, right, down}; }
    Placing Part(Vec2 from, float scale) const { return {At(from), right * scale, down * scale}; }
    Placing Mirrored(float middle) const { return {At({middle * 2, 0}), right * -1, down}; }
    Placing TurnedLeft(float degrees, Vec2 about) const
    {
        if (degrees == 0) return *this;
        const float cosine = std::cos(ToRadians(degrees)), sine = std::sin(ToRadians(degrees));
        const Vec2 newRight = right * cosine - down * sine, newDown = down * cosine + right * sine;
        return {At(about) - newRight * about.x - newDown * about.y, newRight, newDown};
    }
};

Pixel Mix(Pixel from, Pixel to, float share)
{
    Pixel mixed = 0;
    for (int shift = 0; shift < 32; shift += 8)
        mixed |= static_cast<Pixel>(std::lerp(static_cast<float>(from >> shift & 0xff),
                                              static_cast<float>(to >> shift & 0xff), share) +
                                    0.5f)
                 << shift;
    return mixed;
}

// Draws layers into a picture.
class LayerPainter
{
  public:
    LayerPainter(Glyphs& glyphs, Bitmap& picture) : _glyphs(glyphs), _picture(picture) {}

    void Paint(const std::vector<SpriteLayer>& layers, Vec2 size, const Placing& placing)
    {
        for (const SpriteLayer& layer : layers)
        {
            Paint(layer, size, placing);
            if (layer.mirrored) Paint(layer, size, placing.Mirrored(size.x / 2));
        }
    }

  private:
    // A part of the picture, in pixels from the upper left.
    struct Area
    {
        float left = 1e9f, top = 1e9f, right = -1e9f, bottom = -1e9f;

        void Add(Vec2 point, float around = 0)
        {
            left = std::min(left, point.x - around), top = std::min(top, point.y - around);
            right = std::max(right, point.x + around), bottom = std::max(bottom, point.y + around);
        }
    };

    static Rect BoxOf(const SpriteLayer& layer, Vec2 size)
    {
        if (layer.at && layer.sprite)
        {
            const Vec2 own = layer.sprite->Size(), corner = PointOf(*layer.at, {0, 0, size.x, size.y}) - own / 2;
            return {corner.x, corner.y, own.x, own.y};
        }
        const Edges& inset = layer.inset;
        return {inset.left, inset.top, size.x - inset.left - inset.right, size.y - inset.top - inset.bottom};
    }

    // Returns the box that a layer's gradient spans.
    static Rect ColoredBox(const SpriteLayer& layer, const Rect& box)
    {
        if (layer.points.empty() || layer.shape < LayerShape::Curve) return box;
        const auto [low, high] = std::ranges::minmax(layer.points, {}, &Vec2::y);
        const float around = layer.shape == LayerShape::Line ? std::max(layer.width.x, layer.width.y) / 2 : 0;
        const float top = PointOf(high, box).y - around;
        return {box.x, top, box.width, std::max(PointOf(low, box).y + around - top, 1.0f)};
    }

    static Vec2 PointOf(Vec2 share, const Rect& box)
    {
        return {box.x + box.width * share.x / 100, box.Top() - box.height * share.y / 100};
    }

    // Places an inner sprite in the layer's box. One with borders is stretched between them; any other is scaled.
    static std::pair<Placing, Vec2> InnerPlace(const SpriteDescription& inner, const Rect& box, const Placing& placing)
    {
        if (inner.border != Edges{}) return {placing.Part(box.Min(), 1), box.Size()};
        const float fitting = std::min(box.width / inner.size.x, box.height / inner.size.y);
        return {placing.Part(box.Center() - inner.size * (fitting / 2), fitting), inner.size};
    }

    static float Around(const SpriteLayer& layer)
    {
        float around = 0;
        for (const EdgeEffect* effect : {&layer.outline, &layer.shadow})
            if (!effect->color.colors.empty())
                around = std::max(around, effect->width + effect->soft +
                                              std::max(std::abs(effect->offset.x), std::abs(effect->offset.y)));
        return around;
    }

    // Extends the area by all that a layer can cover.
    static void AddTo(Area& area, const SpriteLayer& layer, Vec2 size, const Placing& upright)
    {
        const Rect box = BoxOf(layer, size);
        const Placing placing = upright.TurnedLeft(layer.turn, box.Center());
        const float line = layer.shape == LayerShape::Line ? std::max(layer.width.x, layer.width.y) / 2 : 0;
        const float around = (Around(layer) + line) * placing.Scale() + 2;
        if (layer.points.empty())
            for (const Vec2 corner :
                 {Vec2{box.x, box.y}, {box.Right(), box.y}, {box.Right(), box.Top()}, {box.x, box.Top()}})
                area.Add(placing.At(corner), around);
        const bool isSmooth = layer.shape == LayerShape::Curve || layer.shape == LayerShape::Line;
        for (const Vec2 point : isSmooth ? Smooth(layer.points, layer.shape == LayerShape::Curve) : layer.points)
            area.Add(placing.At(PointOf(point, box)), around);
        if (!layer.sprite) return;
        const auto [inner, innerSize] = InnerPlace(layer.sprite->Description(), box, placing);
        Area within;
        for (const SpriteLayer& one : layer.sprite->Description().layers)
        {
            AddTo(within, one, innerSize, inner);
            if (one.mirrored) AddTo(within, one, innerSize, inner.Mirrored(innerSize.x / 2));
        }
        if (within.left > within.right) return;
        area.Add({within.left, within.top}, around);
        area.Add({within.right, within.bottom}, around);
    }

    // Paints a layer, but only works on the area that it covers.
    void Paint(const SpriteLayer& layer, Vec2 size, const Placing& placing)
    {
        const Rect box = BoxOf(layer, size);
        if (box.width <= 0 || box.height <= 0) return;
        Area area;
        AddTo(area, layer, size, placing);
        const auto clip = [](float at, int end) {
            return static_cast<int>(std::clamp(at, 0.0f, static_cast<float>(end)));
        };
        const int left = clip(std::floor(area.left), _picture.Width());
        const int top = clip(std::floor(area.top), _picture.Height());
        const int width = clip(std::ceil(area.right), _picture.Width()) - left;
        const int height = clip(std::ceil(area.bottom), _picture.Height()) - top;
        if (width <= 0 || height <= 0) return;
        PaintPart(layer, size, placing.MovedBy({static_cast<float>(-left), static_cast<float>(-top)}), left, top, width,
                  height);
    }

    // Paints a layer into the part of the picture that begins at `left` and `top`.
    void PaintPart(const SpriteLayer& layer, Vec2 size, const Placing& upright, int left, int top, int width,
                   int height)
    {
        const Rect box = BoxOf(layer, size);
        const Placing placing = upright.TurnedLeft(layer.turn, box.Center());
        const float scale = placing.Scale();
        const bool isShape = layer.glyph.empty() && !layer.sprite;
        const Bitmap drawn = isShape ? Bitmap() : DrawContent(layer, box, placing, width, height);
        bool needsField = isShape || !layer.fill.colors.empty() || !layer.inside.empty();
        float reach = 0;
        for (const EdgeEffect* effect : {&layer.outline, &layer.shadow, &layer.border, &layer.glow})
            if (!effect->color.colors.empty())
            {
                needsField = true;
                reach = std::max(reach, (std::abs(effect->width) + effect->soft) * scale);
            }
        if (!needsField) return PutOver(_picture, drawn, left, top, layer.opacity);

        const Field field = isShape ? FieldOf(layer, box, placing, width, height, reach + 2) : Field::OfOpacity(drawn);
        const auto put = [&](const Gradient& gradient, auto&& cover) {
            if (gradient.colors.empty()) return;
            const Rect colored = ColoredBox(layer, box);
            const Vec2 from = upright.At(colored.Min()), step = upright.down * (1 / (scale * scale * colored.height));
            const auto colorAt = [&](int x, int y) {
                return ToPixel(
                    gradient.At(Dot(Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} - from, step)));
            };
            const bool isPlain = gradient.colors.size() == 1 || step.x == 0; // each row has a single colour
            for (int y = 0; y < height; y++)
            {
                Pixel color = colorAt(0, y);
                Pixel* const row = _picture.Row(top + y) + left;
                for (int x = 0; x < width; x++)
                    if (const float share = cover(x, y) * layer.opacity; share > 0)
                        row[x] = Over(isPlain ? color : colorAt(x, y), row[x], share);
            }
        };
        const auto offsetOf = [scale](const EdgeEffect& effect) {
            return std::pair(static_cast<int>(std::lround(effect.offset.x * scale)),
                             static_cast<int>(std::lround(-effect.offset.y * scale)));
        };
        const auto around = [&](const EdgeEffect& effect) {
            const auto [right, down] = offsetOf(effect);
            put(effect.color, [&, right, down](int x, int y) {
                return field.Cover(x - right, y - down, effect.width * scale, effect.soft * scale);
            });
        };
        const auto within = [&](const EdgeEffect& effect) {
            const auto [right, down] = offsetOf(effect);
            put(effect.color, [&, right, down](int x, int y) {
                const float inner =
                    field.Cover(x - right, y - down, -(effect.width + effect.soft / 2) * scale, effect.soft * scale);
                return std::max(0.0f, field.Cover(x, y) - inner);
            });
        };
        around(layer.shadow);
        around(layer.outline);
        if (!isShape && layer.fill.colors.empty()) PutOver(_picture, drawn, left, top, layer.opacity);
        put(layer.fill, [&](int x, int y) { return field.Cover(x, y); });
        if (!layer.inside.empty()) PaintInside(layer, field, size, upright, left, top, width, height);
        within(layer.glow);
        within(layer.border);
    }

    void PaintInside(const SpriteLayer& layer, const Field& field, Vec2 size, const Placing& placing, int left, int top,
                     int width, int height)
    {
        Bitmap painted(width, height);
        for (int y = 0; y < height; y++) std::copy_n(_picture.Row(top + y) + left, width, painted.Row(y));
        LayerPainter(_glyphs, painted).Paint(layer.inside, size, placing);
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
            {
                Pixel& to = _picture.Row(top + y)[left + x];
                const Pixel from = painted.Row(y)[x];
                if (to == from) continue;
                if (const float share = field.Cover(x, y) * layer.opacity; share > 0) to = Mix(to, from, share);
            }
    }

    static Field FieldOf(const SpriteLayer& layer, const Rect& box, const Placing& placing, int width, int height,
                         float reach)
    {
        const float scale = placing.Scale(), radius = layer.radius * scale;
        std::vector<Vec2> corners;
        for (const Vec2 point : layer.points) corners.push_back(placing.At(PointOf(point, box)));
        if (layer.shape == LayerShape::Star)
            for (int i = 0; i < layer.tips * 2; i++)
            {
                const float angle = static_cast<float>(i) * std::numbers::pi_v<float> / static_cast<float>(layer.tips);
                const Vec2 share = Vec2{std::sin(angle), std::cos(angle)} * (i % 2 == 0 ? 50 : 50 * layer.depth);
                corners.push_back(placing.At(PointOf(Vec2{50, 50} + share, box)));
            }
        if (layer.shape == LayerShape::Line)
            return Field::OfLine(width, height, Smooth(corners, false), layer.width * scale, reach);
        if (layer.shape == LayerShape::Box || corners.size() < 3)
            return Field::OfBox(width, height, placing.Place(box), radius,
                                ToDegrees(std::atan2(placing.right.y, placing.right.x)));
        if (layer.shape == LayerShape::Curve) corners = Smooth(corners, true);
        return Field::OfPolygon(width, height, std::move(corners), radius, reach);
    }

    // Draws the layer's glyph or sprite, at its place in a picture of this size.
    Bitmap DrawContent(const SpriteLayer& layer, const Rect& box, const Placing& placing, int width, int height) const
    {
        Bitmap whole(width, height);
        if (layer.sprite)
        {
            const SpriteDescription& inner = layer.sprite->Description();
            const auto [place, size] = InnerPlace(inner, box, placing);
            LayerPainter(_glyphs, whole).Paint(inner.layers, size, place);
            return whole;
        }
        const Rect pixels = placing.Place(box);
        const Bitmap glyph = _glyphs.Draw(layer.font.get(), layer.glyph, static_cast<int>(pixels.width),
                                          static_cast<int>(pixels.height));
        const Vec2 middle = pixels.Center();
        PutOver(whole, glyph, static_cast<int>(std::lround(middle.x - static_cast<float>(glyph.Width()) / 2)),
                static_cast<int>(std::lround(middle.y - static_cast<float>(glyph.Height()) / 2)));
        return placing.IsUpright() ? std::move(whole) : Turned(whole, middle, placing);
    }

    static Bitmap Turned(const Bitmap& from, Vec2 middle, const Placing& placing)
    {
        const Vec2 right = placing.right * (1 / placing.Scale()), down = placing.down * (1 / placing.Scale());
        Bitmap turned(from.Width(), from.Height());
        const auto at = [&from](int x, int y) {
            return x < 0 || y < 0 || x >= from.Width() || y >= from.Height() ? 0 : from.Row(y)[x];
        };
        for (int y = 0; y < from.Height(); y++)
            for (int x = 0; x < from.Width(); x++)
            {
                const Vec2 to = Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} - middle;
                const Vec2 place = Vec2{Dot(to, right), Dot(to, down)} + middle - Vec2{0.5f, 0.5f};
                const int left = static_cast<int>(std::floor(place.x)), top = static_cast<int>(std::floor(place.y));
                const float across = place.x - static_cast<float>(left), below = place.y - static_cast<float>(top);
                turned.Row(y)[x] = Mix(Mix(at(left, top), at(left + 1, top), across),
                                       Mix(at(left, top + 1), at(left + 1, top + 1), across), below);
            }
        return turned;
    }

    Glyphs& _glyphs;
    Bitmap& _picture;
};
} // namespace

Bitmap DrawSprite(const SpriteDescription& description, Glyphs& glyphs, Sprite::Look look, float scale)
{
    const Edges spill = description.spill;
    const Vec2 whole = (description.size + Vec2{spill.left + spill.right, spill.top + spill.bottom}) * scale;
    Bitmap picture(static_cast<int>(std::ceil(whole.x)), static_cast<int>(std::ceil(whole.y)));
    LayerPainter(glyphs, picture)
        .Paint(description.layers, description.size, {Vec2{spill.left, spill.top} * scale, {scale, 0}, {0, scale}});
    if (look == Sprite::Look::Colored) return picture;
    for (int y = 0; y < picture.Height(); y++)
        for (Pixel* pixel = picture.Row(y); pixel < picture.Row(y) + picture.Width(); pixel++)
        {
            const Pixel light = ((*pixel >> 16 & 0xff) * 77 + (*pixel >> 8 & 0xff) * 150 + (*pixel & 0xff) * 29) >> 8;
            *pixel = (*pixel & 0xff000000) | light * 0x010101;
        }
    return picture;
}
} // namespace engine
