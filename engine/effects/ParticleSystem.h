#pragma once
// Particles: many small pictures that fly, such as sparks, smoke or coins.
//
//     { "name": "Sparks", "components": [ { "type": "ParticleSystem", "sprite": "spark", "materials": ["light"],
//         "burst": 16, "life": "0.3, 0.6", "speed": "3, 6", "spread": 360, "size": "0.1, 0.2", "drag": 3,
//         "colors": "0 #fff, 0.4 #ffd24a, 1 #ff6a0000", "sizes": "0 1, 1 0.2" } ] }
//
//     sparks->Restart();
//     while (sparks && sparks->IsAlive()) co_await NextFrame();
//
// By default, a system restarts when its object wakes. An effect is a tree of systems; most calls reach the whole tree.
#include "engine/effects/Effect.h"
#include "engine/motion/Curve.h"

namespace engine
{
// A range from which each particle gets its own random number: "0.5, 1.5", or "1" alone.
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
    void Play(Reach reach = Reach::WithChildren); // resumes if paused; emits again if it had ended
    void Stop(Reach reach = Reach::WithChildren); // stops emitting; flying particles go on
    void Clear(Reach reach = Reach::WithChildren);
    void Restart(Reach reach = Reach::WithChildren); // from the beginning; a paused system stays paused there
    void Advance(float seconds, Reach reach = Reach::Alone);

    // Whether there are particles, or will be more. False while the object is asleep.
    bool IsAlive(Reach reach = Reach::WithChildren) const;

    // SetColor, from the base class, tints all particles.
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
        Vec3 place, speed; // in its object's space; in the world if it stays behind
        float age, life, size, turn, spin;
        Vec3 across, upwards; // the plane in which it lies, if it stays behind
    };

    template <class F>
    void Each(Reach reach, F&& visit) const;
    void Begin();
    void Emit(float seconds);
    void Add(float age, float around);

    Share<Sprite> _sprite;

    // When particles are emitted, in seconds.
    float _delay = 0;
    float _duration = 1;
    bool _loops = false;
    bool _playsWhenActive = true;
    int _burst = 0;  // how many are emitted at once, at the beginning
    float _rate = 0; // particles per second

    // How a particle begins.
    Range _life{1, 1};
    Range _speed{1, 1};
    float _spread = 0; // width of the cone of directions, in degrees: 0 straight up, 360 everywhere
    float _radius = 0; // distance from the middle, in the direction of its flight
    Vec3 _area;        // a particle starts anywhere in a box of this size
    Range _size{1, 1};
    Range _turn, _spin; // degrees, and degrees per second

    // How a particle changes.
    float _gravity = 0;        // acceleration downwards
    float _drag = 0;           // share of its speed lost per second, roughly
    float _orbitSpeed = 0;     // around the up axis, in radians per second
    Curve _sizes;              // factor of its size, by share of its life
    ColorCurve _colors;        // by share of its life
    float _stretch = 0;        // stretched along its flight by the distance covered in this many seconds
    bool _staysBehind = false; // in the world, when the object moves on
    bool _facesViewer = true;  // otherwise it lies in its object's plane, which is the ground if turned by [90, 0, 0]

    std::vector<Particle> _particles;
    float _time = 0;
    float _due = 0; // fraction of the next particle, left over from the last step
    bool _isEmitting = false;
    bool _hasBurst = false;
};
} // namespace engine
