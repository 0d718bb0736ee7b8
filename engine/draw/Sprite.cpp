#include "engine/draw/Sprite.h"
#include "engine/draw/Font.h"
#include "engine/draw/Screen.h"
#include "engine/draw/SpriteDescription.h"
#include "engine/draw/SpritePainter.h"
#include "engine/draw/Textures.h"
#include "engine/scene/Engine.h"
#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

namespace engine
{
REFLECT_ENUM(LayerShape, Box, Star, Polygon, Curve, Line)
REFLECT(EdgeEffect, void, Field(width), Field(soft), Field(offset), Field(color))
REFLECT(SpriteLayer, void, Field(shape), Field(points), Field(tips), Field(depth), Field(radius), Field(width),
        Field(glyph), Field(font), Field(sprite), Field(inset), Field(at), Field(turn), Field(opacity), Field(fill),
        Field(outline), Field(shadow), Field(border), Field(glow), Field(inside), Field(mirrored))
REFLECT(SpriteDescription, void, Field(size), Field(border), Field(spill), Field(sharp), Field(first), Field(layers))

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
// Returns the JSON of a form with these words filled in. The first word is the form's name.
nlohmann::json ReadForm(const nlohmann::json& names, Assets& assets)
{
    const auto words = names.is_array() ? names.get<std::vector<std::string>>() : std::vector{names.get<std::string>()};
    const auto form = assets.LoadNow<SpriteForm>(words.at(0));
    if (!form) throw std::runtime_error(form.error);
    return nlohmann::json::parse(form->With(words));
}

// Completes layers that are "like" a form: they get its values, except for those that they set themselves.
void FillIn(nlohmann::json& layers, Assets& assets)
{
    for (nlohmann::json& layer : layers)
    {
        for (int depth = 0; layer.contains("like"); depth++)
        {
            if (depth == 20) throw std::runtime_error("a layer that is like itself");
            nlohmann::json whole = ReadForm(layer["like"], assets);
            layer.erase("like");
            whole.merge_patch(layer);
            layer = std::move(whole);
        }
        if (layer.contains("inside")) FillIn(layer["inside"], assets);
    }
}

void AddKeys(const std::vector<SpriteLayer>& layers, std::string& key)
{
    for (const SpriteLayer& layer : layers)
    {
        if (layer.sprite) key += layer.sprite->Description().key;
        AddKeys(layer.inside, key);
    }
}

std::shared_ptr<Sprite> ReadSprite(const std::string& name, const AssetSource& source)
{
    nlohmann::json json = source.json;
    while (json.is_array()) json = ReadForm(json, source.assets);
    if (json.contains("layers")) FillIn(json["layers"], source.assets);
    auto description =
        std::make_shared<SpriteDescription>(AssetSource{source.address, json, source.assets}.As<SpriteDescription>());
    if (description->size.x < 1 || description->size.y < 1) throw std::runtime_error("a sprite without a size");
    const Edges& spill = description->spill;
    const Vec2 whole = description->size + Vec2{spill.left + spill.right, spill.top + spill.bottom};
    if (std::max(whole.x, whole.y) * std::exp2(static_cast<float>(description->sharp ? Sprite::largest : 0)) >
        Textures::LargestPicture)
        throw std::runtime_error("a sprite that is too large");
    description->key = source.json.dump();
    AddKeys(description->layers, description->key);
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

Bitmap Sprite::Draw() const
{
    return DrawSprite(*_description, Engine::Current()->Part<Glyphs>(), Look::Colored, 1);
}

Textures::Noted Sprite::Noted(Look look, int size) const
{
    size = std::clamp(size, smallest, largest);
    return {_description->key + (look == Look::Grey ? "grey" : "") + (size ? std::to_string(size) : ""),
            [description = _description, &glyphs = Engine::Current()->Part<Glyphs>(), look, size] {
                return DrawSprite(*description, glyphs, look, std::exp2(static_cast<float>(size)));
            }};
}

// Chooses the size for a scale. A sharp sprite is enlarged by a third at most, as long as there is a larger size.
int Sprite::SizeFor(float scale) const
{
    if (!_description->sharp || scale <= 0) return 0;
    int size = smallest;
    for (float most = 1.0f / (1 << -smallest) / 0.75f; scale > most && size < largest; most *= 2) size++;
    return size;
}

const TextureRegion& Sprite::Region(Look look, float scale) const
{
    auto& textures = Engine::Current()->Part<Textures>();
    if (_textures.Get() != &textures)
    {
        _textures = &textures;
        for (auto& regions : _regions) std::ranges::fill(regions, TextureRegion{});
    }
    auto& regions = _regions[static_cast<int>(look)];
    const int size = SizeFor(scale);
    TextureRegion& region = regions[size - smallest];
    if (region.texture != 0) return region;
    auto noted = Noted(look, size);
    const int first = std::clamp(_description->first, smallest, largest);
    if (size != first && Engine::Current()->Part<Screen>().HasWindow())
    {
        // Shows the picture in another size until this one has been drawn, so that no frame has to wait for it.
        region = textures.Known(noted.name);
        if (region.texture != 0) return region;
        TextureRegion& ahead = regions[first - smallest];
        if (ahead.texture == 0) ahead = textures.Known(Noted(look, first).name);
        const auto other = std::find_if(std::rbegin(regions), std::rend(regions),
                                        [](const TextureRegion& one) { return one.texture != 0; });
        if (other != std::rend(regions))
        {
            textures.DrawAhead({std::move(noted)});
            return *other;
        }
    }
    region = textures.Find(noted.name, std::move(noted.draw));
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
    const auto& sheet = _textures->Get(region.texture);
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
