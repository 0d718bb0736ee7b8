#pragma once
// Sprites: pictures described as layers on top of each other, and drawn when first needed.
//
//     "button": { "size": "96, 96", "border": 40, "spill": 8, "layers": [
//         { "radius": 28, "fill": "#1c8a3a", "shadow": { "soft": 6, "offset": "0, -4", "color": "#0008" } },
//         { "radius": 28, "inset": "0, 0, 0, 10", "fill": "#7ee05a #3fb53a",
//           "border": { "width": 3, "color": "#fff8" } } ] }
//
// - A layer is a rounded box, a star with a number of "tips", a polygon of "points" (in percent of the layer, from the
//   lower left), a curve or a line through them, the "glyph" of a font, or another "sprite".
// - It fills the sprite except for its "inset"; an inner sprite can keep its size and be placed "at" a point. Colours
//   run from top to bottom.
// - "outline" and "shadow" lie around it, "border" and "glow" within.
// - Layers "inside" another one are clipped to its shape. A "mirrored" layer is repeated on the other side.
// - "border" of the sprite: what nine-slices don't stretch. "spill": how far shadows reach beyond its size.
// - A "sharp" sprite is redrawn where it appears much larger or smaller. "first": -2 suits one that is mostly shown
//   small: it is drawn ahead at a quarter of its size.
//
// Sprites that only differ in a few words share a form, in which these are $1, $2 and so on:
//
//     "button": { "size": "96, 96", "layers": [ { "radius": 28, "fill": "$1 $2" } ] }         looks.spriteforms.json
//     "button-green": ["button", "#7ee05a", "#3fb53a"]                                        buttons.sprites.json
//
// Layers can have a form, too: { "like": ["cloth", "#f0443c"], "points": … } starts from the form "cloth" and lists
// only the differences.
//
// "atlas-icons[lock]" is the sprite "lock" of the atlas "atlas-icons", which names sprites or describes them itself.
#include "engine/assets/Assets.h"
#include "engine/draw/Edges.h"
#include "engine/draw/TextureRegion.h"

namespace engine
{
struct SpriteDescription;
class Textures;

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
    Edges Padding() const; // from the sprite's edges to those of its picture; negative where it spills over

    // `scale`: how many pixels of the screen a pixel of the sprite covers.
    const TextureRegion& Region(Look look, float scale = 1) const;
    TextureId Texture(Look look = Look::Colored, float scale = 1) const { return Region(look, scale).texture; }
    Rect OuterUv(Look look = Look::Colored, float scale = 1) const { return Region(look, scale).uv; }
    Rect InnerUv(Look look = Look::Colored) const; // within the borders

    // Returns the opacity at a point, which is measured from the sprite's lower left corner.
    float OpacityAt(Vec2 point) const;

    Bitmap Draw() const;
    // Describes the picture for Textures, which draws it when its region is needed. Each next `size` is twice as large.
    NotedPicture Noted(Look look = Look::Colored, int size = 0) const;
    const SpriteDescription& Description() const { return *_description; }
    const std::shared_ptr<const SpriteDescription>& SharedDescription() const { return _description; }

    static constexpr int smallest = -3, largest = 1; // sizes of a sharp sprite

  private:
    int SizeFor(float scale) const;

    std::string _name;
    std::shared_ptr<const SpriteDescription> _description;
    mutable Ref<Textures> _textures; // which its regions belong to
    mutable TextureRegion _regions[2][largest - smallest + 1];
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
