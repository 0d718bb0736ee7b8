#pragma once
// Base class of everything visible in the world: the ground, pictures, boxes, meshes and effects.
//
//     _block.Set(fadeIn, share);
//     for (WorldRenderer* renderer : Host()->GetInChildren<WorldRenderer>()) renderer->SetBlock(_block);
//
// Things are sorted by `order` first: the ground has -2, what lies on it -1. Then farthest first, by where they stand
// on the ground. Everything below a Billboard is sorted as one. Sparks and smoke are drawn over the unit they are at.
//
// These values of its block and its material have an effect:
//
//     _BaseColor             multiplies with its own colour
//     _FadeIn, _Death        from 0, invisible, to 1, visible; and from 0 to 1, dissolved
//     _FresnelStrength       times _FresnelMaxStrength: how much light flashes on it, in the _FresnelOuterColor
//     _ViewFlags             of a cell in a range: x seen, y reached by a healer (_HealerColor), z the unit's own
#include "engine/draw/Material.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Camera.h"

namespace engine
{
struct Tint
{
    Color color;
    Color flash{0, 0, 0, 0};
    Blend blend = Blend::Normal;
    Sprite::Look look = Sprite::Look::Colored;
};

struct WorldVertex
{
    Vec3 position;
    Color color;
    Vec2 uv;
};

// Draws through a camera into a draw list.
class WorldPen
{
  public:
    WorldPen(const Projection& projection, DrawList& list) : _projection(projection), _list(list) {}

    const Projection& GetProjection() const { return _projection; }

    // Adds a flat face with three or four corners, in order around it. What is behind the camera is clipped.
    void AddFace(TextureId texture, Blend blend, const WorldVertex* corners, int count);

    // Adds a sprite's picture between four corners, in order around it from the lower left.
    void AddPicture(const Sprite* sprite, const Tint& tint, const Vec3 (&corners)[4]);

  private:
    int PartsOf(const WorldVertex* corners) const;
    bool IsSeen(const Vertex* points, int count) const; // whether any part may be visible
    void AddPart(TextureId texture, Blend blend, const WorldVertex* corners, int count);

    const Projection& _projection;
    DrawList& _list;
};

// Faces the camera, so that the flat pictures below it stand upright. It is mirrored while its parent looks to the
// left. A billboard that "hasBack" is seen from behind while its parent looks away: pictures show their backs, and
// those without one lie on the other side, like a cape or the front arm.
class Billboard : public Component
{
    REFLECTED(Billboard)
  public:
    void OnCreated() override;
    void OnEnabled() override;
    void TurnTo(const Quat& camera);
    std::uint32_t Number() const { return _number; }
    bool ShowsBack() const { return _showsBack; }

  private:
    bool _mirrors = true;
    bool _hasBack = false;
    bool _showsBack = false;
    std::uint32_t _number = 0;
};

class WorldRenderer : public Component, public IParentChanged
{
    REFLECTED(WorldRenderer)
  public:
    const std::vector<Share<Material>>& Materials() const { return _materials; }
    void SetMaterials(std::vector<Share<Material>> materials) { _materials = std::move(materials); }

    const Values& Block() const { return _block; }
    void SetBlock(const Values& block) { _block = block; }

    const Color& GetColor() const { return _color; }
    void SetColor(const Color& color) { _color = color; }

    virtual Bounds WorldBounds() const = 0;
    virtual void Draw(WorldPen& pen, const Tint& tint) const = 0;

    // Whether the object faces the viewer even without a Billboard.
    virtual bool FacesViewer() const { return false; }
    virtual bool HasBack() const { return true; }

    Tint GetTint() const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnParentChanged() override;

  protected:
    // Returns the sprite of the first material, or else the renderer's own.
    const Sprite* Shown(const Share<Sprite>& own) const;

    // Whether the object is below a canvas, where cameras don't draw it.
    bool IsOfInterface() const { return _isOfInterface; }
    bool ShowsBack() const { return _billboard && _billboard->ShowsBack(); }

  private:
    friend class World;

    std::vector<Share<Material>> _materials; // the first one decides how it looks
    Values _block;
    Color _color;
    int _order = 0;
    std::uint32_t _number = 0;
    Ref<Billboard> _billboard; // the one above this object
    bool _isOfInterface = false;
};
} // namespace engine
