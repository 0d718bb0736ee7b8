#pragma once
// A picture in the interface; without a sprite a plain rectangle.
//
//     { "type": "Image", "sprite": "panel", "kind": "Sliced", "color": "#ffd24a" }
#include "engine/draw/Sprite.h"
#include "engine/ui/Graphic.h"
#include <algorithm>

namespace engine
{
class Material;

enum class ImageKind
{
    Simple, // stretched
    Sliced, // its borders keep their size
    Tiled,
    Filled // only a part is shown: the fill amount
};

enum class FillDirection
{
    Right,
    Left,
    Up,
    Down,
    Clockwise, // from the top
    CounterClockwise
};

// The triangles of an image, in its own space.
struct Mesh
{
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;
    float scale = 1; // how many pixels of the screen a pixel of the sprite covers

    void Clear();
    void AddQuad(const Rect& place, const Rect& uv, const Color& color);
};

class Image : public Graphic
{
    REFLECTED(Image)
  public:
    const Share<Sprite>& GetSprite() const { return _sprite; }
    void SetSprite(Share<Sprite> sprite) { SetWish(*this, _sprite, std::move(sprite)); }

    // A sprite that is temporarily drawn in place of the image's own.
    const Share<Sprite>& OverrideSprite() const { return _overrideSprite; }
    void SetOverrideSprite(Share<Sprite> sprite) { _overrideSprite = std::move(sprite); }
    const Sprite* ShownSprite() const { return _overrideSprite ? _overrideSprite.get() : _sprite.get(); }

    const Share<Material>& GetMaterial() const { return _material; }
    void SetMaterial(Share<Material> material) { _material = std::move(material); }

    ImageKind Kind() const { return _kind; }
    void SetKind(ImageKind kind) { _kind = kind; }
    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float share) { _fillAmount = std::clamp(share, 0.0f, 1.0f); }
    bool PreserveAspect() const { return _preserveAspect; }
    void SetPreserveAspect(bool preserve) { _preserveAspect = preserve; }
    bool FillCenter() const { return _fillCenter; }
    float PixelsPerUnit() const { return _pixelsPerUnit; }

    // Returns the opacity of the drawn sprite at a point; 1 without a sprite.
    float OpacityAt(Vec2 localPoint) const;

    Vec2 PreferredSize() const override;
    void Draw(const DrawContext& context) const override;

  protected:
    // Fills the empty `mesh` each time the image is drawn. Override this for another shape.
    virtual void FillMesh(Mesh& mesh) const;

    // The rectangle that the picture covers, which may be smaller or larger than the object's own.
    Rect OuterRect(const Sprite* sprite) const;
    Rect SlicedRect(const Sprite& sprite) const;
    Rect DrawnRect(const Sprite& sprite) const;

  private:
    void FillSliced(Mesh& mesh, const Sprite& sprite) const;
    void FillTiled(Mesh& mesh, const Sprite& sprite) const;
    void FillPartly(Mesh& mesh, const Rect& rect, const Rect& uv) const;
    Edges DrawnBorder(const Sprite& sprite) const;
    Sprite::Look Look() const;

    Share<Sprite> _sprite, _overrideSprite;
    Share<Material> _material;
    ImageKind _kind = ImageKind::Simple;
    bool _preserveAspect = false;
    bool _covers = false; // keeps its aspect but fills the rectangle, so that the picture reaches beyond it
    bool _fillCenter = true;
    float _pixelsPerUnit = 1;
    FillDirection _fillDirection = FillDirection::Right;
    float _fillAmount = 1;
};
} // namespace engine
