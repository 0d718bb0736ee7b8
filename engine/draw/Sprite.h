#pragma once
// Sprites: pictures, described as layers on top of each other, and made when they are first drawn.
//
//     "button": { "size": "96, 96", "border": 40, "spill": 8, "layers": [
//         { "radius": 28, "fill": "#1c8a3a", "shadow": { "soft": 6, "offset": "0, -4", "color": "#0008" } },
//         { "radius": 28, "inset": "0, 0, 0, 10", "fill": "#7ee05a #3fb53a",
//           "border": { "width": 3, "color": "#fff8" } } ] }
//
// - A layer is a rounded box, a star of so many "tips", a polygon of "points" (in percent of the layer, from the lower
//   left), the "glyph" of a font, or another "sprite".
// - It fills the sprite but for its "inset". Colours run from the top down.
// - "outline" and "shadow" lie around it, "border" and "glow" within.
// - "border" of the sprite: what nine-slices don't stretch. "spill": how far shadows reach beyond its size.
//
// Sprites that only differ in a few words share a form, in which these are $1, $2 and so on:
//
//     "button": { "size": "96, 96", "layers": [ { "radius": 28, "fill": "$1 $2" } ] }         looks.spriteforms.json
//     "button-green": ["button", "#7ee05a", "#3fb53a"]                                        buttons.sprites.json
//
// "atlas-icons[lock]" is the sprite "lock" of the atlas "atlas-icons", which names sprites or describes them itself.
#include "engine/assets/Assets.h"
#include "engine/draw/Edges.h"
#include "engine/draw/Textures.h"

namespace engine
{
struct SpriteDescription;

class Sprite : public Asset
{
  public:
    enum class Look
    {
        Colored,
        Grey
    };

    Sprite(std::string name, std::shared_ptr<const SpriteDescription> description);

    const std::string& Name() const { return _name; }
    Vec2 Size() const;
    Edges Border() const;
    Edges Padding() const; // from its size to what is drawn; below 0 where the picture spills over

    TextureId Texture(Look look = Look::Colored) const { return Region(look).texture; }
    Rect OuterUv(Look look = Look::Colored) const { return Region(look).uv; }
    Rect InnerUv(Look look = Look::Colored) const; // within the borders

    // At a point from its lower left corner.
    float OpacityAt(Vec2 point) const;

    Bitmap Draw() const;
    Textures::Noted Noted(Look look = Look::Colored) const; // to be drawn where its region is asked for
    const SpriteDescription& Description() const { return *_description; }
    const std::shared_ptr<const SpriteDescription>& SharedDescription() const { return _description; }

  private:
    const TextureRegion& Region(Look look) const;

    std::string _name;
    std::shared_ptr<const SpriteDescription> _description;
    mutable Ref<Textures> _textures; // where its regions are
    mutable TextureRegion _regions[2];
};

class SpriteForm : public Asset
{
  public:
    explicit SpriteForm(std::string json) : _json(std::move(json)) {}
    std::string With(const std::vector<std::string>& words) const;

  private:
    std::string _json;
};

class Atlas : public Asset
{
  public:
    using Sprites = std::map<std::string, std::shared_ptr<Sprite>>;

    explicit Atlas(Sprites sprites) : _sprites(std::move(sprites)) {}

    const Sprites& All() const { return _sprites; }
    Asset* Part(const ValueType& type, const std::string& name) const override;

  private:
    Sprites _sprites;
};
} // namespace engine
