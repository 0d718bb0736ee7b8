#pragma once
// Moves an enemy along its path. The enemy may wait near the start, stops while it is blocked, and returns to the path
// after it was pushed aside. At the end, it damages the player.
#include "KeltoSimulation/skills/ISkill.h"

namespace sim
{
class EntityMotion;

class PathMoverActivity : public ITurningInput
{
  public:
    PathMoverActivity(ISimContext& context, CreepUnit& unit, EntityMotion& motion);

    void StartOnPath(); // on the path of the enemy's spawn
    void UpdateActivity(float dt);
    void Reset() { _distanceTravelled = 0; }

    bool IsTryingToMove() const;
    bool IsStalling() const { return _state == State::Stalling; }
    float ComputeDistanceToLastPoint() const { return _pathDistance - _distanceTravelled; }

    std::optional<Vec2> GetPreferredDirection() const override;
    int GetPriority() const override { return 0; }

  private:
    enum class State
    {
        PreStall,
        Stalling,
        PostStall
    };

    bool IsWaiting(Vec2 pos, float dt);
    void Walk(Vec2 pos, float step);
    void Leak();

    ISimContext& _context;
    CreepUnit& _unit;
    EntityMotion& _motion;

    State _state = State::PreStall;
    Vec2 _stallPos;
    float _stallElapsedTime = 0;

    std::vector<Vec2> _path; // a little beside the map's path, so that enemies on the ground don't walk in single file
    int _pathIndex = -1;     // of the last point that the enemy passed
    bool _isOffPath = false;
    Vec2 _pathHeading;
    float _pathDistance = 0;
    float _distanceTravelled = 0;
};
} // namespace sim
