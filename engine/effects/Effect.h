#pragma once
// Base class of particles and trails. Effects work in the world and in the interface alike, where they are layered like
// pictures. Their numbers are in units of their object, so its scale makes an effect larger.
//
// Effects move by themselves, or by hand:
//
//     effect->Pause();                  // from now on only by hand
//     effect->Advance(dt);              // also while it isn't seen
//
// In a frame in which it is advanced by hand, an effect doesn't move by itself.
#include "engine/motion/Motion.h"
#include "engine/ui/Graphic.h"
#include "engine/world/WorldRenderer.h"

namespace engine
{
// Draws effects through a camera or a canvas. All positions are in world space.
class EffectPen
{
  public:
    struct Corner
    {
        Vec3 place;
        Color color;
        Vec2 uv; // share of the sprite, from its lower left
    };

    EffectPen(WorldPen& pen, const Tint& tint);
    EffectPen(const DrawContext& context, const Tint& tint);

    // The viewer's axes in world space.
    const Vec3& Right() const { return _right; }
    const Vec3& Up() const { return _up; }

    void AddQuad(const Sprite* sprite, const Corner (&corners)[4]); // in the order around the quad

  private:
    WorldPen* _world = nullptr;
    DrawList* _list = nullptr;
    Matrix _toPixels;
    Tint _tint;
    Vec3 _right{1, 0, 0}, _up{0, 1, 0};
};

class Effect : public WorldRenderer, public ICanvasDrawn, public Moving
{
    REFLECTED(Effect)
  public:
    void Advance(float seconds);
    void Pause() { _isPaused = true; }
    void Resume();
    bool IsPaused() const { return _isPaused; }

    // Shows or hides the effect. A hidden one keeps moving.
    void SetVisible(bool visible) { _isVisible = visible; }

    Bounds WorldBounds() const override { return {Host()->Position(), {}}; }
    bool FacesViewer() const override { return true; }
    void Draw(WorldPen& pen, const Tint& tint) const override;
    void Draw(const DrawContext& context) const override;
    bool MoveOn(float seconds) override;

  protected:
    virtual void Draw(EffectPen& pen) const = 0;
    virtual void Move(float seconds) = 0;
    virtual bool IsMoving() const = 0;

  private:
    bool _isPaused = false;
    bool _isVisible = true;
    std::uint64_t _steppedIn = 0; // the frame in which it was last advanced by hand
};
} // namespace engine
