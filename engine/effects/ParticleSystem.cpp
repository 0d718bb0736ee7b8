#include "engine/effects/ParticleSystem.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/StandardParser.h"
#include "engine/world/Chance.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine
{
REFLECT(ParticleSystem, Effect, Field(_sprite), Field(_delay), Field(_duration), Field(_loops), Field(_playsWhenActive),
        Field(_burst), Field(_rate), Field(_life), Field(_speed), Field(_spread), Field(_radius), Field(_area),
        Field(_size), Field(_turn), Field(_spin), Field(_gravity), Field(_drag), Field(_orbitSpeed), Field(_sizes),
        Field(_colors), Field(_stretch), Field(_staysBehind), Field(_facesViewer))

std::string Range::ToText() const
{
    return Format("{0}, {1}", low, high);
}

bool Range::FromText(const std::string& text, Range& range)
{
    const auto comma = text.find(',');
    if (!StandardParser::ParseFloat(text.substr(0, comma), range.low)) return false;
    range.high = range.low;
    return comma == text.npos || StandardParser::ParseFloat(text.substr(comma + 1), range.high);
}

template <class F>
void ParticleSystem::Each(Reach reach, F&& visit) const
{
    if (reach == Reach::Alone) return visit(const_cast<ParticleSystem&>(*this));
    Host()->Walk(Inactive::Include, [&visit](const SceneObject& object) {
        for (const auto& component : object.Components())
            if (auto* system = dynamic_cast<ParticleSystem*>(component.get())) visit(*system);
    });
}

void ParticleSystem::Begin()
{
    _time = _due = 0;
    _hasBurst = false;
    _isEmitting = true;
    Emit(0); // the first particles are visible at once
}

void ParticleSystem::OnEnabled()
{
    Effect::OnEnabled();
    _particles.clear();
    _isEmitting = false;
    if (_playsWhenActive) Begin();
    if (!IsPaused()) Resume();
}

void ParticleSystem::Play(Reach reach)
{
    Each(reach, [](ParticleSystem& system) {
        const bool goesOn = system._isEmitting || (system.IsPaused() && system.IsMoving());
        if (!goesOn) system.Begin();
        system.Resume();
    });
}

void ParticleSystem::Stop(Reach reach)
{
    Each(reach, [](ParticleSystem& system) { system._isEmitting = false; });
}

void ParticleSystem::Clear(Reach reach)
{
    Each(reach, [](ParticleSystem& system) { system._particles.clear(); });
}

void ParticleSystem::Restart(Reach reach)
{
    Each(reach, [](ParticleSystem& system) {
        system._particles.clear();
        system.Begin();
        if (!system.IsPaused()) system.Resume();
    });
}

void ParticleSystem::Advance(float seconds, Reach reach)
{
    Each(reach, [seconds](ParticleSystem& system) { system.Effect::Advance(seconds); });
}

bool ParticleSystem::IsAlive(Reach reach) const
{
    bool isAlive = false;
    Each(reach, [&](const ParticleSystem& system) { isAlive |= system.Host()->Active() && system.IsMoving(); });
    return isAlive;
}

void ParticleSystem::Move(float seconds)
{
    const SceneObject& host = *Host();
    const float scale = _staysBehind ? host.WorldScale().y : 1;
    const Vec3 middle = _staysBehind ? host.Position() : Vec3{};
    const Vec3 down = (_staysBehind ? Vec3{0, -1, 0} : host.Rotation().Inverse() * Vec3{0, -1, 0}) * scale;
    constexpr float longest = 1.0f / 30; // curves stay round however long the step is
    seconds = std::min(seconds, 60.0f);  // a longer step would look no different
    while (seconds > 0)
    {
        const float step = std::min(seconds, longest);
        seconds -= step;
        const float kept = 1 / (1 + _drag * step), sine = std::sin(_orbitSpeed * step),
                    cosine = std::cos(_orbitSpeed * step);
        const auto orbit = [&](Vec3 v) { return Vec3{v.x * cosine + v.z * sine, v.y, v.z * cosine - v.x * sine}; };
        for (Particle& particle : _particles)
        {
            particle.age += step;
            particle.turn += particle.spin * step;
            particle.speed = (particle.speed + down * (_gravity * step)) * kept;
            particle.place += particle.speed * step;
            if (_orbitSpeed == 0) continue;
            particle.place = middle + orbit(particle.place - middle);
            particle.speed = orbit(particle.speed);
        }
        std::erase_if(_particles, [](const Particle& particle) { return particle.age >= particle.life; });
        if (_isEmitting) Emit(step);
    }
}

void ParticleSystem::Emit(float seconds)
{
    _time += seconds;
    if (_time < _delay) return;
    if (!std::exchange(_hasBurst, true))
        for (int i = 0; i < _burst; i++) Add(0, std::fmod(static_cast<float>(i) * 0.618034f, 1.0f));
    for (_due += _rate * seconds; _due >= 1; _due--)
        Add((_due - 1) / _rate, Engine::Current()->Part<Chance>().Between(0.0f, 1.0f));
    if (_time < _delay + _duration) return;
    _time = _delay;
    _hasBurst = false;
    _isEmitting = _loops;
}

// Adds a particle. `around` is its direction, as a share of a full turn; a burst spreads its particles evenly.
void ParticleSystem::Add(float age, float around)
{
    auto& chance = Engine::Current()->Part<Chance>();
    const auto any = [&chance](const Range& range) { return chance.Between(range.low, range.high); };
    const auto within = [&chance](float size) { return chance.Between(-size / 2, size / 2); };

    // In the interface particles fly in its plane; in the world all directions of the cone are equally likely.
    const float half = ToRadians(_spread) / 2;
    Vec3 direction;
    if (IsOfInterface())
    {
        const float angle = (2 * around - 1) * half;
        direction = {std::sin(angle), std::cos(angle), 0};
    }
    else
    {
        const float height = chance.Between(std::cos(half), 1.0f), angle = around * 2 * std::numbers::pi_v<float>;
        const float out = std::sqrt(std::max(0.0f, 1 - height * height));
        direction = {out * std::cos(angle), height, out * std::sin(angle)};
    }

    Particle particle;
    particle.place = direction * _radius + Vec3{within(_area.x), within(_area.y), within(_area.z)};
    particle.speed = direction * any(_speed);
    particle.age = age;
    particle.life = any(_life);
    particle.size = any(_size);
    particle.turn = any(_turn);
    particle.spin = any(_spin);
    particle.place += particle.speed * age;
    if (_staysBehind)
    {
        const Matrix& matrix = Host()->WorldMatrix();
        particle.place = matrix.Point(particle.place);
        particle.speed = matrix.Direction(particle.speed);
        particle.size *= Length(matrix.y);
        particle.across = Normalized(matrix.x);
        particle.upwards = Normalized(matrix.y);
    }
    _particles.push_back(particle);
}

void ParticleSystem::Draw(EffectPen& pen) const
{
    const Matrix& matrix = Host()->WorldMatrix();
    const float scale = _staysBehind ? 1 : Length(matrix.y);
    const Sprite* sprite = Shown(_sprite);
    const Vec2 picture = sprite ? sprite->Size() : Vec2{1, 1};
    for (const Particle& particle : _particles)
    {
        const Vec3 across = _facesViewer ? pen.Right() : _staysBehind ? particle.across : Normalized(matrix.x);
        const Vec3 upwards = _facesViewer ? pen.Up() : _staysBehind ? particle.upwards : Normalized(matrix.y);
        const float share = particle.age / particle.life;
        const Vec3 middle = _staysBehind ? particle.place : matrix.Point(particle.place);
        const float size = particle.size * scale * (_sizes.IsEmpty() ? 1 : _sizes.At(share));
        const Color color = _colors.At(share);

        float sine = std::sin(ToRadians(particle.turn)), cosine = std::cos(ToRadians(particle.turn)), height = size;
        if (_stretch > 0)
        {
            const Vec3 speed = _staysBehind ? particle.speed : matrix.Direction(particle.speed);
            const Vec2 seen{Dot(speed, across), Dot(speed, upwards)};
            if (const float length = Length(seen); length > 0)
            {
                sine = -seen.x / length;
                cosine = seen.y / length;
                height += length * _stretch;
            }
        }
        const Vec3 right = across * cosine + upwards * sine, up = upwards * cosine - across * sine;
        Rect rect{-size * picture.x / picture.y / 2, -height / 2, size * picture.x / picture.y, height};
        if (sprite) rect = Shrink(rect, sprite->Padding() * (size / picture.y)); // outlines reach beyond it
        const auto corner = [&](float x, float y, Vec2 uv) {
            return EffectPen::Corner{middle + right * x + up * y, color, uv};
        };
        pen.AddQuad(sprite, {corner(rect.x, rect.y, {0, 0}), corner(rect.x, rect.Top(), {0, 1}),
                             corner(rect.Right(), rect.Top(), {1, 1}), corner(rect.Right(), rect.y, {1, 0})});
    }
}
} // namespace engine
