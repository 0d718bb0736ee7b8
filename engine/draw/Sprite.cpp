#include "engine/draw/Sprite.h"
#include "engine/draw/Font.h"
#include "engine/draw/Shapes.h"
#include "engine/draw/SpriteDescription.h"
#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <numbers>

namespace engine
{
REFLECT_ENUM(LayerShape, Box, Star, Polygon)
REFLECT(EdgeEffect, void, Field(width), Field(soft), Field(offset), Field(color))
REFLECT(SpriteLayer, void, Field(shape), Field(points), Field(tips), Field(depth), Field(radius), Field(glyph),
        Field(font), Field(sprite), Field(inset), Field(turn), Field(opacity), Field(fill), Field(outline),
        Field(shadow), Field(border), Field(glow))
REFLECT(SpriteDescription, void, Field(size), Field(border), Field(spill), Field(layers))

Color Gradient::At(float share) const
{
    if (colors.empty()) return {};
    const float place = std::clamp(share, 0.0f, 1.0f) * static_cast<float>(colors.size() - 1);
    const auto first = std::min(static_cast<std::size_t>(place), colors.size() - 1);
    const auto second = std::min(first + 1, colors.size() - 1);
    return Lerp(colors[first], colors[second], place - static_cast<float>(first));
}

std::string Gradient::ToText() const
{
    std::string text;
    for (const Color& color : colors) text += (text.empty() ? "" : " ") + color.ToText();
    return text;
}

bool Gradient::FromText(const std::string& text, Gradient& gradient)
{
    gradient.colors.clear();
    for (std::size_t start = 0; start < text.size();)
    {
        const std::size_t end = std::min(text.find(' ', start), text.size());
        if (!Color::FromText(text.substr(start, end - start), gradient.colors.emplace_back())) return false;
        start = end + 1;
    }
    return true;
}

namespace
{
// Draws layers into a part of a picture. All in pixels from the upper left.
class LayerPainter
{
  public:
    LayerPainter(const SpriteDescription& description, Glyphs& glyphs, Bitmap& picture, const Rect& place, float scale)
        : _description(description), _glyphs(glyphs), _picture(picture), _place(place), _scale(scale)
    {
    }

    void Paint()
    {
        for (const SpriteLayer& layer : _description.layers) Paint(layer);
    }

  private:
    // From the upper left.
    struct Area
    {
        float left = 1e9f, top = 1e9f, right = -1e9f, bottom = -1e9f;

        void Add(const Rect& rect)
        {
            left = std::min(left, rect.x), top = std::min(top, rect.y);
            right = std::max(right, rect.Right()), bottom = std::max(bottom, rect.Top());
        }
    };

    static Rect BoxOf(const SpriteLayer& layer, const Rect& place, float scale)
    {
        const Edges inset = layer.inset * scale;
        return {place.x + inset.left, place.y + inset.top, place.width - inset.left - inset.right,
                place.height - inset.top - inset.bottom};
    }

    // Where an inner sprite lies in the layer's box. One that can be stretched keeps its borders; a picture is scaled.
    static std::pair<Rect, float> PlaceOf(const SpriteDescription& inner, const Rect& box, float scale)
    {
        if (inner.border != Edges{}) return {box, scale};
        const float fitting = std::min(box.width / inner.size.x, box.height / inner.size.y);
        const Vec2 size = inner.size * fitting, corner = box.Center() - size / 2;
        return {{corner.x, corner.y, size.x, size.y}, fitting};
    }

    // How far a layer can be seen at most.
    static Rect AreaOf(const SpriteLayer& layer, const Rect& box, float scale)
    {
        Area area;
        area.Add(box);
        for (const Vec2 point : layer.points)
            area.Add({box.x + box.width * point.x / 100, box.Top() - box.height * point.y / 100, 0, 0});
        if (layer.sprite)
        {
            const SpriteDescription& description = layer.sprite->Description();
            const auto [place, innerScale] = PlaceOf(description, box, scale);
            for (const SpriteLayer& inner : description.layers)
                area.Add(AreaOf(inner, BoxOf(inner, place, innerScale), innerScale));
        }
        const Vec2 middle = box.Center();
        Vec2 half{std::max(area.right - middle.x, middle.x - area.left),
                  std::max(area.bottom - middle.y, middle.y - area.top)};
        if (layer.turn != 0) half = Vec2{1, 1} * Length(half);
        float around = 0;
        for (const EdgeEffect* effect : {&layer.outline, &layer.shadow})
            if (!effect->color.colors.empty())
                around = std::max(around, effect->width + effect->soft +
                                              std::max(std::abs(effect->offset.x), std::abs(effect->offset.y)));
        half = half + Vec2{1, 1} * (std::max(around, 0.0f) * scale + 2);
        return {middle.x - half.x, middle.y - half.y, half.x * 2, half.y * 2};
    }

    // Each layer costs as much as it covers.
    void Paint(const SpriteLayer& layer)
    {
        const Rect box = BoxOf(layer, _place, _scale);
        if (box.width <= 0 || box.height <= 0) return;
        const Rect area = AreaOf(layer, box, _scale);
        const auto clip = [](float at, int size) {
            return static_cast<int>(std::clamp(at, 0.0f, static_cast<float>(size)));
        };
        const int left = clip(std::floor(area.x), _picture.Width()), top = clip(std::floor(area.y), _picture.Height());
        const int width = clip(std::ceil(area.Right()), _picture.Width()) - left;
        const int height = clip(std::ceil(area.Top()), _picture.Height()) - top;
        if (width <= 0 || height <= 0) return;
        Paint(layer, {box.x - static_cast<float>(left), box.y - static_cast<float>(top), box.width, box.height}, left,
              top, width, height);
    }

    // The box lies within the part of the picture that begins there.
    void Paint(const SpriteLayer& layer, const Rect& box, int left, int top, int width, int height)
    {
        const bool isShape = layer.glyph.empty() && !layer.sprite;
        const Bitmap drawn = isShape ? Bitmap() : DrawContent(layer, box, width, height);
        const bool needsField = isShape || !layer.fill.colors.empty() || !layer.outline.color.colors.empty() ||
                                !layer.shadow.color.colors.empty() || !layer.border.color.colors.empty() ||
                                !layer.glow.color.colors.empty();
        if (!needsField) return PutOver(_picture, drawn, left, top, layer.opacity);

        const Field field = isShape ? FieldOf(layer, box, width, height) : Field::OfOpacity(drawn);
        const auto put = [&](const Gradient& gradient, auto&& cover) {
            if (gradient.colors.empty()) return;
            for (int y = 0; y < height; y++)
            {
                const Pixel color = ToPixel(gradient.At((static_cast<float>(y) + 0.5f - box.y) / box.height));
                Pixel* const row = _picture.Row(top + y) + left;
                for (int x = 0; x < width; x++)
                    if (const float share = cover(x, y) * layer.opacity; share > 0) row[x] = Over(color, row[x], share);
            }
        };
        const auto around = [&](const EdgeEffect& effect) {
            const auto [right, down] = Offset(effect);
            put(effect.color, [&, right, down](int x, int y) {
                return field.Cover(x - right, y - down, effect.width * _scale, effect.soft * _scale);
            });
        };
        const auto within = [&](const EdgeEffect& effect) {
            const auto [right, down] = Offset(effect);
            put(effect.color, [&, right, down](int x, int y) {
                const float inner =
                    field.Cover(x - right, y - down, -(effect.width + effect.soft / 2) * _scale, effect.soft * _scale);
                return std::max(0.0f, field.Cover(x, y) - inner);
            });
        };
        around(layer.shadow);
        around(layer.outline);
        if (!isShape && layer.fill.colors.empty()) PutOver(_picture, drawn, left, top, layer.opacity);
        put(layer.fill, [&](int x, int y) { return field.Cover(x, y); });
        within(layer.glow);
        within(layer.border);
    }

    std::pair<int, int> Offset(const EdgeEffect& effect) const
    {
        return {static_cast<int>(std::lround(effect.offset.x * _scale)),
                static_cast<int>(std::lround(-effect.offset.y * _scale))};
    }

    Field FieldOf(const SpriteLayer& layer, const Rect& box, int width, int height) const
    {
        const float radius = layer.radius * _scale;
        if (layer.shape == LayerShape::Box) return Field::OfBox(width, height, box, radius, -layer.turn);

        std::vector<Vec2> corners;
        const Vec2 middle = box.Center(), half = box.Size() / 2;
        const float turn = ToRadians(layer.turn), cosine = std::cos(turn), sine = std::sin(turn);
        const auto add = [&](Vec2 share) { // from the middle to the edges, upwards
            const Vec2 turned{share.x * cosine - share.y * sine, share.x * sine + share.y * cosine};
            corners.push_back({middle.x + turned.x * half.x, middle.y - turned.y * half.y});
        };
        for (const Vec2 point : layer.points) add(point / 50 - Vec2{1, 1});
        if (layer.shape == LayerShape::Star)
            for (int i = 0; i < layer.tips * 2; i++)
            {
                const float angle = static_cast<float>(i) * std::numbers::pi_v<float> / static_cast<float>(layer.tips);
                add(Vec2{std::sin(angle), std::cos(angle)} * (i % 2 == 0 ? 1 : layer.depth));
            }
        if (corners.size() < 3) return Field::OfBox(width, height, box, radius);
        return Field::OfPolygon(width, height, std::move(corners), radius);
    }

    // The glyph or sprite, in its place on a picture of that size.
    Bitmap DrawContent(const SpriteLayer& layer, const Rect& box, int width, int height) const
    {
        Bitmap whole(width, height);
        if (layer.sprite)
        {
            const SpriteDescription& inner = layer.sprite->Description();
            const auto [place, scale] = PlaceOf(inner, box, _scale);
            LayerPainter(inner, _glyphs, whole, place, scale).Paint();
        }
        else if (!layer.glyph.empty())
        {
            const Bitmap glyph =
                _glyphs.Draw(layer.font.get(), layer.glyph, static_cast<int>(box.width), static_cast<int>(box.height));
            PutOver(whole, glyph, static_cast<int>(std::lround(box.Center().x - static_cast<float>(glyph.Width()) / 2)),
                    static_cast<int>(std::lround(box.Center().y - static_cast<float>(glyph.Height()) / 2)));
        }
        return layer.turn == 0 ? std::move(whole) : Turned(whole, box.Center(), layer.turn);
    }

    static Bitmap Turned(const Bitmap& from, Vec2 middle, float degrees)
    {
        const float cosine = std::cos(ToRadians(degrees)), sine = std::sin(ToRadians(degrees));
        Bitmap turned(from.Width(), from.Height());
        const auto at = [&from](int x, int y) {
            return x < 0 || y < 0 || x >= from.Width() || y >= from.Height() ? 0 : from.Row(y)[x];
        };
        for (int y = 0; y < from.Height(); y++)
            for (int x = 0; x < from.Width(); x++)
            {
                const Vec2 to = Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} - middle;
                const Vec2 place = Vec2{to.x * cosine - to.y * sine, to.x * sine + to.y * cosine} + middle;
                const int left = static_cast<int>(std::floor(place.x - 0.5f));
                const int top = static_cast<int>(std::floor(place.y - 0.5f));
                const float right = place.x - 0.5f - static_cast<float>(left);
                const float down = place.y - 0.5f - static_cast<float>(top);
                Pixel sum = 0;
                for (int shift = 0; shift < 32; shift += 8)
                {
                    const auto share = [&](int x2, int y2) { return static_cast<float>(at(x2, y2) >> shift & 0xff); };
                    const float above = std::lerp(share(left, top), share(left + 1, top), right);
                    const float below = std::lerp(share(left, top + 1), share(left + 1, top + 1), right);
                    sum |= static_cast<Pixel>(std::lerp(above, below, down) + 0.5f) << shift;
                }
                turned.Row(y)[x] = sum;
            }
        return turned;
    }

    const SpriteDescription& _description;
    Glyphs& _glyphs;
    Bitmap& _picture;
    Rect _place;
    float _scale;
};

std::shared_ptr<Sprite> ReadSprite(const std::string& name, const AssetSource& source)
{
    if (source.json.is_array())
    {
        auto words = source.json.get<std::vector<std::string>>();
        const auto form = source.assets.LoadNow<SpriteForm>(words.at(0));
        if (!form) throw std::runtime_error(form.error);
        return ReadSprite(name, {source.address, nlohmann::json::parse(form->With(words)), source.assets});
    }
    auto description = std::make_shared<SpriteDescription>(source.As<SpriteDescription>());
    if (description->size.x < 1 || description->size.y < 1) throw std::runtime_error("a sprite without a size");
    const Edges& spill = description->spill;
    if (std::max(description->size.x + spill.left + spill.right, description->size.y + spill.top + spill.bottom) >
        Textures::LargestPicture)
        throw std::runtime_error("a sprite that is too large");
    description->key = source.json.dump();
    for (const SpriteLayer& layer : description->layers)
        if (layer.sprite) description->key += layer.sprite->Description().key;
    return std::make_shared<Sprite>(name, std::move(description));
}

const bool registered = [] {
    Assets::Register<Sprite>("sprite", [](const AssetSource& source) { return ReadSprite(source.address, source); });
    Assets::Register<SpriteForm>(
        "spriteform", [](const AssetSource& source) { return std::make_shared<SpriteForm>(source.json.dump()); });
    Assets::Register<Atlas>("atlas", [](const AssetSource& source) {
        Atlas::Sprites sprites;
        for (const auto& [name, from] : source.json.items())
        {
            if (!from.is_string())
            {
                sprites.emplace(name, ReadSprite(name, {source.address, from, source.assets}));
                continue;
            }
            const auto sprite = source.assets.LoadNow<Sprite>(from.get<std::string>());
            if (sprite)
                sprites.emplace(name, std::make_shared<Sprite>(name, sprite->SharedDescription()));
            else
                source.Report(sprite.error);
        }
        return std::make_shared<Atlas>(std::move(sprites));
    });
    return true;
}();
} // namespace

Sprite::Sprite(std::string name, std::shared_ptr<const SpriteDescription> description)
    : _name(std::move(name)), _description(std::move(description))
{
}

Vec2 Sprite::Size() const
{
    return _description->size;
}

Edges Sprite::Border() const
{
    return _description->border;
}

Edges Sprite::Padding() const
{
    return _description->spill * -1;
}

// On any thread.
static Bitmap DrawPicture(const SpriteDescription& description, Glyphs& glyphs, Sprite::Look look)
{
    const Vec2 size = description.size;
    const Edges spill = description.spill;
    Bitmap picture(static_cast<int>(std::ceil(size.x + spill.left + spill.right)),
                   static_cast<int>(std::ceil(size.y + spill.top + spill.bottom)));
    LayerPainter(description, glyphs, picture, {spill.left, spill.top, size.x, size.y}, 1).Paint();
    if (look == Sprite::Look::Colored) return picture;
    for (int y = 0; y < picture.Height(); y++)
        for (Pixel* pixel = picture.Row(y); pixel < picture.Row(y) + picture.Width(); pixel++)
        {
            const Pixel light = ((*pixel >> 16 & 0xff) * 77 + (*pixel >> 8 & 0xff) * 150 + (*pixel & 0xff) * 29) >> 8;
            *pixel = (*pixel & 0xff000000) | light * 0x010101;
        }
    return picture;
}

Bitmap Sprite::Draw() const
{
    return DrawPicture(*_description, Engine::Current()->Part<Glyphs>(), Look::Colored);
}

Textures::Noted Sprite::Noted(Look look) const
{
    return {_description->key + (look == Look::Grey ? "grey" : ""),
            [description = _description, &glyphs = Engine::Current()->Part<Glyphs>(), look] {
                return DrawPicture(*description, glyphs, look);
            }};
}

const TextureRegion& Sprite::Region(Look look) const
{
    auto& textures = Engine::Current()->Part<Textures>();
    if (_textures.Get() != &textures)
    {
        _textures = &textures;
        _regions[0] = _regions[1] = {};
    }
    TextureRegion& region = _regions[static_cast<int>(look)];
    if (region.texture == 0)
    {
        auto noted = Noted(look);
        region = textures.Find(noted.name, std::move(noted.draw));
    }
    return region;
}

Rect Sprite::InnerUv(Look look) const
{
    const Rect outer = OuterUv(look);
    const Edges inset = Border() + _description->spill;
    const float unit = 1.0f / Textures::Sheet::Size;
    return Shrink(outer, inset * unit);
}

float Sprite::OpacityAt(Vec2 point) const
{
    if (Region(Look::Colored).texture == 0) Engine::Current()->Part<Textures>().AddMissing();
    const TextureRegion& region = Region(Look::Colored);
    const auto& sheet = _textures.Get()->Get(region.texture);
    const Edges spill = _description->spill;
    const float size = Textures::Sheet::Size;
    const auto place = [size](float first, float width, float at) {
        return std::clamp(static_cast<int>(first * size + at), static_cast<int>(first * size),
                          static_cast<int>((first + width) * size) - 1);
    };
    const int x = place(region.uv.x, region.uv.width, point.x + spill.left);
    const int y = place(region.uv.y, region.uv.height, point.y + spill.bottom);
    return static_cast<float>(sheet.pixels[y * Textures::Sheet::Size + x] >> 24) / 255;
}

std::string SpriteForm::With(const std::vector<std::string>& words) const
{
    std::string json;
    for (std::size_t i = 0; i < _json.size(); i++)
    {
        const auto number = static_cast<std::size_t>(i + 1 < _json.size() ? _json[i + 1] - '0' : 0);
        if (_json[i] != '$' || number == 0 || number >= words.size())
        {
            json += _json[i];
            continue;
        }
        const std::string word = nlohmann::json(words[number]).dump();
        json.append(word, 1, word.size() - 2);
        i++;
    }
    return json;
}

Asset* Atlas::Part(const ValueType& type, const std::string& name) const
{
    const auto found = _sprites.find(name);
    const bool fits = &type == &TypeOf<Sprite>() || &type == &TypeOf<Asset>();
    return found == _sprites.end() || !fits ? nullptr : found->second.get();
}
} // namespace engine
