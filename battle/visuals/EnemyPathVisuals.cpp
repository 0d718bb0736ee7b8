#include "battle/visuals/EnemyPathVisuals.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoRules/PathMath.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameEvents.h"
#include "battle/client/TickManager.h"
#include "battle/visuals/CommonVfxLibrary.h"
#include "battle/visuals/LevelMapView.h"
#include "engine/assets/Template.h"
#include "engine/effects/ParticleSystem.h"
#include "engine/motion/Animator.h"
#include "engine/scene/Engine.h"
#include "services/GameDefs.h"

namespace battle
{
using data::ElementSystemTypes;
using sim::PathMath;

// Sparks that run along a path, and linger at its end.
class PathParticleEmitter : public engine::Component
{
  public:
    void OnCreated() override
    {
        for (auto* system : Host()->GetInChildren<engine::ParticleSystem>(engine::Inactive::Include))
        {
            system->Pause();
            _particleSystems.emplace_back(system);
        }
        _orbitSpeed = _particleSystems.empty() ? 0 : _particleSystems.front()->OrbitSpeed();
        if (const auto animators = Host()->GetInChildren<engine::Animator>(engine::Inactive::Include);
            !animators.empty())
            _animator = animators.front();
    }

    void Begin(const GameEvents::PathVisual& request)
    {
        _isAir = sim::Path::IsFlying(request.path->Id);
        _stopsAtEnd = request.path->Data->TerminatePathVisualsAtEnd;
        _useSimTime = request.useSimTime;
        _pathPoints = PointsFrom(*request.path, request.startPos);
        _elapsedTime = 0;
        _endTimestamp = -1;
        _length = 0;
        for (std::size_t i = 1; i < _pathPoints.size(); i++) _length += Distance(_pathPoints[i - 1], _pathPoints[i]);
        if (!_particleSystems.empty())
            _particleSystems.front()->SetOrbitSpeed(request.invertOrbit ? -_orbitSpeed : _orbitSpeed);
        if (_animator) _animator->ResetTrigger("end");
        const Vec3 start = PlaceAt(0), ahead = PlaceAt(0.1f) - start;
        Host()->SetPosition(start);
        if (ahead != Vec3{}) Host()->SetRotation(Quat::LookRotation(ahead)); // or the first arrow would point elsewhere
        Host()->SetActive(true);
        for (const auto& system : _particleSystems) system->Restart(engine::Reach::Alone);
    }

    bool UsesSimTime() const { return _useSimTime; }

    // Returns false once the sparks have reached the end and vanished.
    bool OnTick(float seconds)
    {
        constexpr float endDuration = 1.5f;
        _elapsedTime += seconds;
        const float distance = _elapsedTime * SO_GameDefs::Current().PATH_VISUAL_TRAVEL_SPEED;
        const Vec3 before = Host()->Position(), now = PlaceAt(distance);
        Host()->SetPosition(now);
        if (now != before) Host()->SetRotation(Quat::LookRotation(now - before));
        for (const auto& system : _particleSystems) system->Advance(seconds);
        if (_endTimestamp < 0 && distance >= _length)
        {
            _endTimestamp = _elapsedTime;
            if (_animator) _animator->SetTrigger("end");
            for (const auto& system : _particleSystems) system->Stop(engine::Reach::Alone);
        }
        return _endTimestamp < 0 || _elapsedTime - _endTimestamp <= endDuration;
    }

  private:
    // Returns the rest of the path, from the point that is nearest to `start`.
    static std::vector<Vec3> PointsFrom(const sim::Path& path, const TargetingInfo& start)
    {
        if (!start.IsValid()) return path.Points;
        std::vector<Vec2> flat;
        for (const Vec3 point : path.Points) flat.push_back({point.x, point.z});
        const Vec3 place = start.GetPosition();
        const auto closest = PathMath::GetClosestPointOnPathFromPoint(flat, {place.x, place.z});
        if (closest.segment < 0) return path.Points;
        std::vector<Vec3> points{{closest.point.x, path.Points.front().y, closest.point.y}};
        points.insert(points.end(), path.Points.begin() + closest.segment + 1, path.Points.end());
        return points;
    }

    Vec3 PlaceAt(float distance) const
    {
        if (!_isAir)
            return PathMath::EvalStraightPathAtDistance(_pathPoints, distance,
                                                        _stopsAtEnd ? sim::PathEnd::Stops : sim::PathEnd::GoesOn) +
                   Vec3{0, 0.1f, 0};
        const sim::CatmullRomSpline way(_pathPoints, _stopsAtEnd ? sim::PathEnd::GoesIntoGround : sim::PathEnd::GoesOn);
        return way.Evaluate(distance) + Vec3{0, 0.6f, 0};
    }

    std::vector<Ref<engine::ParticleSystem>> _particleSystems;
    Ref<engine::Animator> _animator;
    std::vector<Vec3> _pathPoints;
    float _orbitSpeed = 0, _length = 0, _elapsedTime = 0, _endTimestamp = -1;
    bool _isAir = false, _stopsAtEnd = false, _useSimTime = false;
};

// Requests the second pulse of a pair in the air, which follows after a short interval.
struct ShowAgainSoon : Event<ShowAgainSoon, const GameEvents::PathVisual&>
{
};

// Shows the pulses of all paths of a map.
class PathAnimatorPool : public engine::Component, public engine::IFrameStep
{
  public:
    void OnCreated() override
    {
        GameEvents::ShowEnemyPathVisual::RegisterListener<&PathAnimatorPool::OnShowEnemyPathVisual>(this);
        OnGameTick::RegisterListener<&PathAnimatorPool::OnTick>(this);
        ShowAgainSoon::RegisterListener<&PathAnimatorPool::OnShowAgainSoon>(this);
        ClientLevelRestartEvent::RegisterListener<&PathAnimatorPool::OnRestart>(this);
    }

    void OnFrame() override { Move(static_cast<float>(MainLoop::FrameTime()), false); }

  private:
    struct Emitter
    {
        std::string address;
        Ref<PathParticleEmitter> emitter;
        bool isRunning = false;
    };

    void OnTick(float seconds) { Move(seconds, true); }

    void Move(float seconds, bool isSimTime)
    {
        for (Emitter& one : _emitters)
            if (auto* emitter = one.emitter.Get(); emitter && one.isRunning && emitter->UsesSimTime() == isSimTime)
                if (!emitter->OnTick(seconds)) End(one);
    }

    static void End(Emitter& one)
    {
        one.isRunning = false;
        if (one.emitter) one.emitter->Host()->SetActive(false);
    }

    void OnRestart(const frames::LevelRestartEventDataT&)
    {
        for (Emitter& one : _emitters) End(one);
    }

    void OnShowAgainSoon(const GameEvents::PathVisual& request) { ShowLater(request).Forget(); }

    Task<> ShowLater(GameEvents::PathVisual request)
    {
        co_await Delay(SO_GameDefs::Current().AIR_PATH_VISUAL_PULSE_INTERVAL);
        OnShowEnemyPathVisual(request);
    }

    void OnShowEnemyPathVisual(const GameEvents::PathVisual& request)
    {
        if (!request.path || !request.path->Data->ShowPathVisuals) return;
        const std::string& address =
            CommonVfx().GetPathVisualTemplate(sim::Path::IsFlying(request.path->Id), request.element);
        auto emitter = std::ranges::find_if(_emitters, [&address](const Emitter& one) {
            return !one.isRunning && one.emitter && one.address == address;
        });
        if (emitter == _emitters.end())
        {
            if (address.empty()) return; // this element has no effect
            const auto loaded = engine::Engine::Current()->Part<engine::Assets>().LoadNow<engine::Template>(address);
            if (!loaded) return;
            _emitters.push_back({address, engine::Copy(*loaded->Root(), Host())->Add<PathParticleEmitter>()});
            emitter = std::prev(_emitters.end());
        }
        emitter->isRunning = true;
        emitter->emitter->Begin(request);
    }

    std::vector<Emitter> _emitters;
};

void BuildMapPathVisuals(engine::SceneObject& root, const LevelMapView& map, bool showEndpointBoxes)
{
    root.AddChild(Make<engine::SceneObject>("Path Visuals"))->Add<PathAnimatorPool>();
    if (!showEndpointBoxes) return;
    const auto place = [&root, &map](const char* name, const std::string& address, const std::vector<Int2>& tiles) {
        engine::SceneObject* container = root.AddChild(Make<engine::SceneObject>(name));
        const auto marker = engine::Engine::Current()->Part<engine::Assets>().LoadNow<engine::Template>(address);
        for (const Int2 coord : tiles)
            if (const TileView* tile = map.GetTile(coord); tile && marker)
                engine::Copy(*marker->Root(), container)->SetPosition(tile->GetWorldPosition());
    };
    const SO_GameDefs& defs = SO_GameDefs::Current();
    place("End Points", defs.ENEMY_GOAL_VISUAL, map.GetAllEnemyGoalTilePos());
    place("Spawn Points", defs.SPAWNPOINT_VISUAL, map.GetAllSpawnPositions());
}

void ScheduleImmediatePathVisual(const sim::Path& path, ElementSystemTypes element, const TransformMarker& start)
{
    GameEvents::PathVisual request{.path = &path, .element = element};
    request.startPos.Init(start);
    const bool isAir = sim::Path::IsFlying(path.Id); // pulses in the air come in pairs that turn both ways
    request.invertOrbit = !isAir;
    GameEvents::ShowEnemyPathVisual::Fire(request);
    request.invertOrbit = true;
    if (isAir) ShowAgainSoon::Fire(request);
}
} // namespace battle
