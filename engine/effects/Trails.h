#pragma once
// Ribbons that something leaves behind as it moves, and that fade away.
//
//     { "type": "WeaponTrail", "start": "@Base", "end": "@Tip", "life": 0.2, "colors": "0 #fffc, 1 #fd40" }
//     { "type": "LineTrail", "width": 24, "life": 0.5, "colors": "0 #ffe383, 1 #fff0" }
//
//     trail->Activate();
//     trail->FadeOut(0.15f);
#include "engine/effects/Effect.h"
#include "engine/motion/Curve.h"

namespace engine
{
class Trail : public Effect
{
    REFLECTED(Trail)
  public:
    void Clear() { _edges.clear(); }

    float Life() const { return _life; } // how long each piece is visible, in seconds
    void SetLife(float seconds) { _life = seconds; }
    void SetColors(const Color& start, const Color& end); // at the newest piece, and at the oldest

    void OnEnabled() override;

  protected:
    struct Edge
    {
        Vec3 low, high; // in the world
        float age = 0;
    };

    // Returns the ribbon's newest edge, or nullopt while the trail is off.
    virtual std::optional<Edge> NewEdge() const = 0;
    void Draw(EffectPen& pen) const override;
    void Move(float seconds) override;
    bool IsMoving() const override { return true; }

    float _width = 0; // of a ribbon whose edges are points
    float _opacity = 1;

  private:
    void AddArcTo(const Edge& next);

    Share<Sprite> _sprite; // along the ribbon, its top at the newest piece
    float _life = 0.3f;
    ColorCurve _colors;
    std::vector<Edge> _edges; // the oldest first
};

// A ribbon behind its object.
class LineTrail : public Trail
{
    REFLECTED(LineTrail)
  protected:
    std::optional<Edge> NewEdge() const override;
};

// A ribbon behind two points, such as the ends of a blade.
class WeaponTrail : public Trail
{
    REFLECTED(WeaponTrail)
  public:
    SceneObject* Start() const { return _start.Get(); }
    SceneObject* End() const { return _end.Get(); }

    void Activate();
    void Deactivate(); // removes the whole ribbon
    void FadeOut(float seconds);

  protected:
    std::optional<Edge> NewEdge() const override;
    void Move(float seconds) override;

  private:
    Ref<SceneObject> _start, _end;
    bool _isOn = false;
    float _fadeSpeed = 0; // opacity per second
};
} // namespace engine
