#include "battle/visuals/FocusedEntityCamera.h"
#include "KeltoRules/GridRanges.h"
#include "KeltoRules/SkillData.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameState.h"
#include "battle/visuals/Figure.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "services/GameDefs.h"
#include "toolkit/ui/Easing.h"
#include <cmath>

namespace battle
{
REFLECT(FocusedEntityCamera, VirtualCameraBase)

static const CamDefs& Defs()
{
    return SO_GameDefs::Current().Camera;
}

void FocusedEntityCamera::SetState(FocusCamStates state)
{
    const bool wasActing = _curState == FocusCamStates::LerpToActionStart || _curState == FocusCamStates::Action;
    const bool stops = state == FocusCamStates::ActionComplete || state == FocusCamStates::Inactive;
    _curState = state;
    _curStateStartTime = MainLoop::GameTime();
    GetCam()->SetPriority(state == FocusCamStates::Inactive ? 0 : 2);
    if (wasActing && stops) ActionCamStateStopEvent::Fire();
}

void FocusedEntityCamera::Place(const CameraPose& pose)
{
    Host()->SetPosition(pose.position);
    Host()->SetRotation(pose.rotation);
}

// --- a selected unit

void FocusedEntityCamera::Select(const CameraView& level)
{
    SetState(FocusCamStates::Selected);
    GetCam()->SetLens(level.lens);
    if (!_entity) return;
    const auto pose = ComputeSelectedPos(_entity->GetPosition(), level);
    Place(pose.value_or(level.pose));
}

static void TellFailure(std::string_view failure, Vec3 unit,
                        std::initializer_list<std::pair<std::string, const engine::Plane&>> edges)
{
    LogFields fields{{"entityPos", unit.ToText()}};
    for (const auto& [name, plane] : edges)
    {
        fields.emplace_back(name + "_dist", std::to_string(plane.distance));
        fields.emplace_back(name + "_normal", plane.normal.ToText());
    }
    Logger::Error(failure, Owner::Tag10, fields);
}

std::optional<CameraPose> FocusedEntityCamera::ComputeSelectedPos(Vec3 unit, const CameraView& level)
{
    const CamDefs& defs = Defs();
    const auto plane = [&level](Vec3 inwards) {
        return engine::Plane::Through(level.pose.position, level.pose.rotation * Normalized(inwards));
    };
    const engine::Plane left = plane({1, 0, level.slope.x}), right = plane({-1, 0, level.slope.x});
    const engine::Plane bottom = plane({0, 1, level.slope.y}), top = plane({0, -1, level.slope.y});
    const bool isLeft = unit.x < 0;
    const engine::Plane inner = engine::Plane::Through({isLeft ? 2.0f : -2.0f, 0, 0}, {1, 0, 0});

    const engine::Plane& outer = isLeft ? left : right;
    for (const engine::Plane& edge : {outer, bottom, top})
        if (edge.DistanceTo(unit) * edge.distance < 0)
        {
            TellFailure("ComputeSelectedPos failed border check", unit,
                        {{"outer", outer}, {"bot", bottom}, {"top", top}});
            return std::nullopt;
        }

    struct Edge
    {
        const engine::Plane& plane;
        float buffer;
        Vec3 push;
    };
    const Edge edges[] = {{isLeft ? left : inner, defs.HERO_SELECTION_BUFFER_HORIZONTAL, {-1, 0, 0}},
                          {isLeft ? inner : right, defs.HERO_SELECTION_BUFFER_HORIZONTAL, {1, 0, 0}},
                          {top, defs.HERO_SELECTION_BUFFER_TOP, {0, 0, 1}},
                          {bottom, defs.HERO_SELECTION_BUFFER_BOT, {0, 0, -1}}};
    CameraPose pose = level.pose;
    int pushes = 0;
    for (const Edge& edge : edges)
        if (const float lacking = edge.buffer - std::abs(edge.plane.DistanceTo(unit)); lacking > 0)
        {
            pose.position += edge.push * lacking;
            pushes++;
        }
    if (pushes < 3) return pose;
    TellFailure("ComputeSelectedPos failed plane spacing check", unit,
                {{"left", edges[0].plane}, {"right", edges[1].plane}, {"bot", bottom}, {"top", top}});
    return std::nullopt;
}

// --- an ability

void FocusedEntityCamera::ActivateActionCam(Vec3 secondaryFocus, const CameraView& level)
{
    _secondaryFocus = secondaryFocus;
    _castPointTime.reset();
    const bool movesIn = Defs().ACTION_CAM_STYLE == ActionCamStyles::Cinematic && Defs().ACTION_CAM_LERP_IN;
    SetState(movesIn ? FocusCamStates::LerpToActionStart : FocusCamStates::Action);
    GetCam()->SetLens(level.lens);
    const auto* hero = dynamic_cast<HeroGameplayView*>(_entity.Get());
    if (!hero) return;
    _start = movesIn ? ComputeSelectedPos(hero->GetPosition(), level).value_or(level.pose)
                     : ComputeCinematicPos(secondaryFocus, *hero, 0);
    Place(_start);
}

void FocusedEntityCamera::SetActionComplete()
{
    if (InActionState()) SetState(FocusCamStates::ActionComplete);
}

void FocusedEntityCamera::OnCast()
{
    _castPointTime = MainLoop::GameTime();
}

static float ShareOf(double elapsed, float duration)
{
    return duration <= 0 ? 1 : std::clamp(static_cast<float>(elapsed) / duration, 0.0f, 1.0f);
}

void FocusedEntityCamera::Update()
{
    if (!_entity || The<IGame>().State() == GameState::Paused) return;
    if (_curState == FocusCamStates::Action) WhileActing(MainLoop::GameTime());
    if (_curState == FocusCamStates::LerpToActionStart) WhileMovingIn(MainLoop::GameTime());
}

void FocusedEntityCamera::WhileActing(double now)
{
    const auto* hero = dynamic_cast<HeroGameplayView*>(_entity.Get());
    if (_castPointTime)
    {
        const sim::ActionData* ability = hero ? hero->State().AbilData : nullptr;
        const float hold =
            std::max(Defs().ACTION_CAM_MIN_CAST_EXTENSION, ability ? ability->ActionCamExtensionData.RawValue : 0);
        if (now - *_castPointTime > hold) return SetState(FocusCamStates::ActionComplete);
    }
    const float share = ShareOf(now - _curStateStartTime, Defs().ACTION_CAM_DUR);
    if (Defs().ACTION_CAM_STYLE == ActionCamStyles::Cinematic && hero)
        Place(ComputeCinematicPos(_secondaryFocus, *hero, share));
    if (Defs().ACTION_CAM_STYLE != ActionCamStyles::SlowZoom) return;

    // Moves nearer to the hero, but not beyond the map's sides.
    Vec3 end = _start.position + _start.rotation * Vec3{0, 0, Defs().ACTION_CAM_ZOOM_DIST};
    if (const LevelMapView* map = The<SimViewService>().GetMapView())
    {
        const auto towardsMiddle = [](float x) {
            const float padding = Defs().HERO_FOCUS_MAP_BOUNDS_PADDING;
            return std::copysign(std::max(0.0f, std::abs(x) - padding), x);
        };
        const Vec2 sides = map->GetPlacableXBoundaries();
        end.x = std::clamp(end.x, towardsMiddle(sides.x), std::max(towardsMiddle(sides.x), towardsMiddle(sides.y)));
    }
    Place({Lerp(_start.position, end, share), _start.rotation});
}

void FocusedEntityCamera::WhileMovingIn(double now)
{
    const auto* hero = dynamic_cast<HeroGameplayView*>(_entity.Get());
    if (!hero) return SetState(FocusCamStates::ActionComplete);
    const float share = ShareOf(now - _curStateStartTime, Defs().CAMERA_TRANSITION_DURATION);
    const float eased = Easing::Ease(Easing::Types::EaseOutCubic, 0.0f, 1.0f, share);
    const CameraPose to = ComputeCinematicPos(_secondaryFocus, *hero, 0);
    Place({Lerp(_start.position, to.position, eased), Slerp(_start.rotation, to.rotation, eased)});
    if (share >= 1) SetState(FocusCamStates::Action);
}

CameraPose FocusedEntityCamera::ComputeCinematicPos(Vec3 focus, const HeroGameplayView& hero, float share)
{
    const CamDefs& defs = Defs();
    const Vec3 place = hero.GetPosition();
    const auto& config = static_cast<const HeroViewDataConfig&>(hero.GetFigure().config).ActionCamConfig;
    const auto about = [](float degrees) { return Quat::FromEulerDegrees({0, degrees, 0}); };

    Vec3 direction = Normalized(focus - place);
    if (LengthSquared(focus - place) < 1e-8f)
    {
        const Vec2 facing = sim::GridMath::GetFacingXZDirection(hero.State().SpawnFacing);
        direction = {facing.x, 0, facing.y};
    }

    // The camera stands on the side with more of the map.
    const LevelMapView* map = The<SimViewService>().GetMapView();
    const Vec2 sides = map ? map->GetPlacableXBoundaries() : Vec2{-1, 1};
    const float side = std::abs(place.x - sides.y) <= std::abs(place.x - sides.x) ? 1.0f : -1.0f;
    const Vec3 offset = about(15 * side + std::abs(direction.x) * side * defs.ACTION_CAM_SWIVEL_ARC) *
                        (Vec3{0, config.ActionCamVertYShift, 0} + defs.ACTION_CAM_SWIVEL_OFFSET);

    const Vec3 across = Cross({direction.x, 0, direction.z}, {offset.x - focus.x, 0, offset.z - focus.z});
    const float turn = (across.y < 0 ? 1.0f : -1.0f) * defs.ACTION_CAM_SWIVEL_DELTA;
    const Vec3 position = place + about(turn * share) * offset;
    const Vec3 lookAt = focus + Vec3{0, config.FocusYShift + 0.5f, 0};
    return {position, Quat::LookRotation(lookAt - position)};
}
} // namespace battle
