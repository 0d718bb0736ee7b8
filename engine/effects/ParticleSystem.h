#pragma once
// Many small pictures that fly: sparks, smoke, coins.
//
//     { "name": "Sparks", "components": [ { "type": "ParticleSystem", "sprite": "spark", "materials": ["light"],
//         "burst": 16, "life": "0.3, 0.6", "speed": "3, 6", "spread": 360, "size": "0.1, 0.2", "drag": 3,
//         "colors": "0 #fff, 0.4 #ffd24a, 1 #ff6a0000", "sizes": "0 1, 1 0.2" } ] }
//
//     sparks->Restart();
//     while (sparks && sparks->IsAlive()) co_await NextFrame();
//
// A system begins anew whenever its object wakes. An effect is a tree of systems, and calls reach all below.
#include "engine/effects/Effect.h"
#include "engine/motion/Curve.h"

namespace engine
{
// A range from which each particle gets a number of its own: "0.5, 1.5", or "1" alone.
struct Range
{
    float low = 0, high = 0;

    std::string ToText() const;
    static bool FromText(const std::string& text, Range& range);
};

enum class Reach
{
    Alone,
    WithChildren
};

class ParticleSystem : public Effect
{
    REFLECTED(ParticleSystem)
  public:
    void Play(Reach reach = Reach::WithChildren); // goes on if it was paused; begins to emit anew if that was over
    void Stop(Reach reach = Reach::WithChildren); // emits no more; flying particles go on
    void Clear(Reach reach = Reach::WithChildren);
    void Restart(Reach reach = Reach::WithChildren); // from the beginning; a paused system stands there
    void Advance(float seconds, Reach reach = Reach::Alone);

    // Whether particles fly or are still to come. False on an object that sleeps.
    bool IsAlive(Reach reach = Reach::WithChildren) const;

    // The start colour: SetColor.
    float OrbitSpeed() const { return _orbitSpeed; }
    void SetOrbitSpeed(float radians) { _orbitSpeed = radians; }

    bool FacesViewer() const override { return _facesViewer; }
    void OnEnabled() override;

  protected:
    void Draw(EffectPen& pen) const override;
    void Move(float seconds) override;
    bool IsMoving() const override { return _isEmitting || !_particles.empty(); }

  private:
    struct Particle
    {
        Vec3 place, speed; // in its object's space, or in the world if it stays behind
        float age, life, size, turn, spin;
        Vec3 across, upwards; // the plane in which it lies, if it stays behind
    };

    template <class F>
    void Each(Reach reach, F&& visit) const;
    void Begin();
    void Emit(float seconds);
    void Add(float age, float around);

    Share<Sprite> _sprite;

    // When particles come, in seconds.
    float _delay = 0;
    float _duration = 1;
    bool _loops = false;
    bool _playsWhenActive = true;
    int _burst = 0;  // at once at the beginning
    float _rate = 0; // in each second

    // How a particle begins.
    Range _life{1, 1};
    Range _speed{1, 1};
    float _spread = 0; // degrees around upwards: 0 straight up, 360 everywhere
    float _radius = 0; // distance from the middle, in the direction of its flight
    Vec3 _area;        // anywhere in a box of this size
    Range _size{1, 1};
    Range _turn, _spin; // degrees, and in each second

    // How a particle changes.
    float _gravity = 0;        // downwards
    float _drag = 0;           // share of its speed that is lost in each second, more or less
    float _orbitSpeed = 0;     // about upwards, radians in each second
    Curve _sizes;              // factor, by share of its life
    ColorCurve _colors;        // by share of its life
    float _stretch = 0;        // longer by its flight in so many seconds, and turned along it
    bool _staysBehind = false; // when the object moves
    bool _facesViewer = true;  // otherwise it lies in the plane of its object: turned by [90, 0, 0], on the ground

    std::vector<Particle> _particles;
    float _time = 0;
    float _due = 0; // particles to emit that aren't whole yet
    bool _isEmitting = false;
    bool _hasBurst = false;
};
} // namespace engine
