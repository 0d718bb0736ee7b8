#pragma once
// How projectiles fly: on an arc from where they start to wherever their target is now. The simulation and the client
// share this.
//
//     class Arrow : public Projectile { ... };                    // says where its target is, and hears of events
//     arrow.Prepare(*definitions.GetProjectileDefinition("projectile_arrow"), bow, delay);
//     arrow.Advance(dt);                                          // by time, or
//     arrow.SetPositionAccordingToFlightPercent(percent);         // as the battle says
//
// The step that launches a projectile doesn't move it yet. After its arrival or destruction it doesn't move any more.
#include "ZorvikCore/Vectors.h"
#include <map>
#include <optional>
#include <string>

class IGameDataProvider;

namespace sim
{
enum class ProjectileFlightMode
{
    GroundSpeed,
    FixedDuration
};

struct ProjectileDefinition
{
    std::string Id;
    ProjectileFlightMode Mode{};
    float FixedDuration = 0; // seconds
    float GroundSpeed = 0;   // tiles per second
    float ArcFactor = 0;     // from 0 to 1
    std::string ProjectileVfx;
    std::string ImpactVfx;
    std::string TrailVfx;
};

// All definitions of the game data. They stay at their addresses.
class ProjectileDefinitionLibrary
{
  public:
    explicit ProjectileDefinitionLibrary(const IGameDataProvider& gameData);

    const ProjectileDefinition* GetProjectileDefinition(std::string_view id) const; // or nothing

  private:
    std::map<std::string, ProjectileDefinition, std::less<>> _definitions;
};

class Projectile
{
  public:
    virtual ~Projectile() = default;

    void Prepare(const ProjectileDefinition& definition, Vec3 start, float delay); // seconds until it is launched
    void Advance(float dt);
    void SetPositionAccordingToFlightPercent(float percent); // 1 or more: it arrives
    void Destroy();

    bool IsActive() const { return _isActive; }
    const ProjectileDefinition& GetDefinition() const { return *_definition; }
    Vec3 GetCurrentPosition() const { return _position; }
    Vec3 GetHeading() const { return _heading; } // of length 1
    float GetFlightPercentComplete() const { return _percentDone; }

  protected:
    virtual std::optional<Vec3> GetEndPoint() const = 0; // nothing: there is no target, and the flight ends
    virtual void HandleLaunch() = 0;
    virtual void HandleImpact() = 0; // the projectile is still active
    virtual void HandleEnd() = 0;    // after the impact, or without one

  private:
    void Launch(std::optional<Vec3> end);
    void Move(float percent, Vec3 end);
    void TurnTowards(Vec3 next);
    float GetPercentAfter(float seconds, Vec3 end) const;

    const ProjectileDefinition* _definition = nullptr;
    bool _isActive = false;
    bool _isLaunched = false;
    float _delay = 0;
    float _elapsedDelay = 0;
    float _elapsedFlightTime = 0;
    float _percentDone = 0;
    Vec3 _start;
    Vec3 _position;
    Vec3 _heading;
};
} // namespace sim
