#pragma once
// How projectiles fly: in an arc from their start to their target's current position. The simulation and the client
// share this.
//
//     class Arrow : public Projectile { ... };                    // knows its target, and handles its events
//     arrow.Prepare(*definitions.GetProjectileDefinition("projectile_arrow"), bow, delay);
//     arrow.Advance(dt);                                          // by time, or
//     arrow.SetPositionAccordingToFlightPercent(percent);         // as the battle says
//
// The call of Advance that launches a projectile doesn't move it yet. After its arrival or destruction, it no longer
// moves.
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

// All projectile definitions in the game data. Their addresses don't change.
class ProjectileDefinitionLibrary
{
  public:
    explicit ProjectileDefinitionLibrary(const IGameDataProvider& gameData);

    const ProjectileDefinition* GetProjectileDefinition(std::string_view id) const; // null if there is none

  private:
    std::map<std::string, ProjectileDefinition, std::less<>> _definitions;
};

class Projectile
{
  public:
    virtual ~Projectile() = default;

    void Prepare(const ProjectileDefinition& definition, Vec3 start, float delay); // `delay`: seconds until launch
    void Advance(float dt);
    void SetPositionAccordingToFlightPercent(float percent); // 1 or more: it arrives
    void Destroy();

    bool IsActive() const { return _isActive; }
    const ProjectileDefinition& GetDefinition() const { return *_definition; }
    Vec3 GetCurrentPosition() const { return _position; }
    Vec3 GetHeading() const { return _heading; } // normalized
    float GetFlightPercentComplete() const { return _percentDone; }

  protected:
    virtual std::optional<Vec3> GetEndPoint() const = 0; // empty if there is no target: the flight ends
    virtual void HandleLaunch() = 0;
    virtual void HandleImpact() = 0; // called while the projectile is still active
    virtual void HandleEnd() = 0;    // called after the impact, or without one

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
