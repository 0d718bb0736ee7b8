#pragma once
// Pictures and boxes that make up the world.
//
//     { "type": "WorldPicture", "sprite": "tree", "height": 2.2 }         stands at its object's place
//     { "type": "WorldPicture", "sprite": "face", "back": "nape" }        of a figure that can turn around
//     { "type": "WorldBox", "size": "1, 0.3, 1", "color": "#8d93b5" }     stands at its object's place, too
//
// A picture lies flat on the ground when its object is turned by [90, 0, 0]. Below a canvas these are seen from the
// front: a figure of the world can stand in the interface too, on an object with a "scale" of about 150.
#include "engine/ui/Graphic.h"
#include "engine/world/WorldRenderer.h"

namespace engine
{
class WorldPicture : public WorldRenderer, public ICanvasDrawn
{
    REFLECTED(WorldPicture)
  public:
    const Share<Sprite>& GetSprite() const { return _sprite; }
    void SetSprite(Share<Sprite> sprite) { _sprite = std::move(sprite); }

    Bounds WorldBounds() const override;
    void Draw(WorldPen& pen, const Tint& tint) const override;
    void Draw(const DrawContext& context) const override;
    bool HasBack() const override { return _back != nullptr; }

  private:
    const Sprite* Seen() const { return Shown(_back && ShowsBack() ? _back : _sprite); }
    Rect LocalRect() const;
    Rect DrawnRect(const Sprite* sprite) const; // its outlines may reach beyond LocalRect

    Share<Sprite> _sprite; // none: a plain square
    Share<Sprite> _back;   // the picture as seen from behind
    float _height = 1;     // in units; the width follows from the sprite
    Vec2 _pivot{0.5f, 0};
};

class WorldBox : public WorldRenderer
{
    REFLECTED(WorldBox)
  public:
    Bounds WorldBounds() const override;
    void Draw(WorldPen& pen, const Tint& tint) const override;

  private:
    void DrawFaces(WorldPen& pen, const Tint& tint, float grown) const;

    Vec3 _size{1, 1, 1};
    float _outline = 0; // width of an ink outline
};

// Returns a colour as it looks on a face with this normal. The sun is at the upper left, behind the viewer.
Color Lit(const Color& color, Vec3 normal);
} // namespace engine
