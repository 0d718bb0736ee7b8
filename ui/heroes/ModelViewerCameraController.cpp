#include "ui/heroes/ModelViewerCameraController.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/LightingService.h"
#include "battle/visuals/VirtualCameras.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "shell/QualitySettingsService.h"
#include "toolkit/screens/ScreenDirector.h"
#include <algorithm>
#include <cmath>

using namespace engine;

namespace heroes
{
REFLECT(ModelViewerCameraController, Component, Field(_modelRoot), Field(_cameraTransform), Field(_closeCameraDefault),
        Field(_farCameraDefault), Field(_distance), Field(_maxInOutSpeed), Field(_orbitDegreesPerSecondForKeyboard),
        Field(_orbitDegreesPerSecondFor1FrameSwipe), Field(_orbitMax1FrameSwipePct), Field(_maxUpDownSpeed),
        Field(_minUpDownOffsetNear), Field(_maxUpDownOffsetNear), Field(_minUpDownOffsetFar),
        Field(_maxUpDownOffsetFar), Field(_shadowDistMultNear), Field(_shadowDistMultFar), Field(_shadowDistNearSlope),
        Field(_shadowDistFarSlopeStart), Field(_wideShift), Field(_wideRise), Field(_sky), Field(_disableControls),
        Field(_disablePointerControls))

// The length of a frame, in seconds, for which the speeds of swipes are defined.
static constexpr float swipeFrame = 1 / 60.f;

static constexpr float phoneShape = 9 / 16.f; // the widest screen for which the lens is meant

// --- showing and hiding the stage

void ModelViewerCameraController::Show()
{
    Host()->SetActive(true);
    The<battle::LightingService>().PushHeroViewerLighting();
}

void ModelViewerCameraController::Hide()
{
    Host()->SetActive(false);
    EnablePointerControls(false); // the finger may be lifted while this stage is hidden
    The<battle::LightingService>().PopHeroViewerLighting();
}

void ModelViewerCameraController::OnDisabled()
{
    The<QualitySettingsService>().ClearOverrides();
}

void ModelViewerCameraController::SetParentScreen(ScreenController* screen)
{
    _parentScreen = screen;
}

bool ModelViewerCameraController::ParentScreenIsActive() const
{
    const auto& director = The<ScreenDirector>();
    return !_parentScreen || (!director.GetCurrentDialog() && director.GetCurrentScreen() == _parentScreen.Get());
}

void ModelViewerCameraController::Reset()
{
    _yaw = _yawSpeed = _upDownOffset = 0;
    ApplyCameraPose();
}

// --- the hero's own camera positions

static bool IsFor(const battle::VirtualCameraMapping& mapping, battle::VirtualCameraSetting setting)
{
    return mapping.type == battle::VirtualCameraType::SerializationV2
               ? mapping.setting == setting
               : setting == battle::VirtualCameraSetting::HeroViewer;
}

static bool IsClose(const battle::VirtualCameraMapping& mapping)
{
    return mapping.type == battle::VirtualCameraType::SerializationV2
               ? mapping.variant == battle::VirtualCameraVariant::CloseOverride
               : mapping.type == battle::VirtualCameraType::HeroViewerCloseOverride;
}

void ModelViewerCameraController::ApplyOverrides(const battle::VirtualCameraCollection* cameras,
                                                 battle::VirtualCameraSetting setting)
{
    for (auto* anchor : {&_closeCameraOverride, &_farCameraOverride})
        if (*anchor) Destroy(std::exchange(*anchor, nullptr).Get());
    for (const auto& mapping : cameras ? cameras->cameras : std::vector<battle::VirtualCameraMapping>())
    {
        if (!IsFor(mapping, setting)) continue;
        if (!mapping.virtualCamera || !_closeCameraDefault)
        {
            const auto& director = The<ScreenDirector>();
            Logger::Error("Apply Override Variant issue", Owner::Default,
                          {{"camera", mapping.virtualCamera ? "there" : "missing"},
                           {"anchor", _closeCameraDefault ? "there" : "missing"},
                           {"screen", director.GetCurrentScreenKey()},
                           {"dialog", director.GetCurrentDialogKey()}});
            continue;
        }
        Ref<SceneObject>& anchor = IsClose(mapping) ? _closeCameraOverride : _farCameraOverride;
        if (anchor) Destroy(anchor.Get());
        SceneObject* copy = Copy(*mapping.virtualCamera->Host(), _closeCameraDefault->Parent());
        copy->SetActive(false);
        anchor = copy;
    }
    Reset();
}

// --- what the player does

void ModelViewerCameraController::OnLateFrame()
{
    if (!_modelRoot) return;
    if (ParentScreenIsActive())
    {
        const auto seconds = static_cast<float>(MainLoop::FrameTime());
        MoveByInput(Engine::Current()->Part<Input>(), seconds);
        _yaw = std::fmod(_yaw + seconds * _yawSpeed + 360, 360.f);
        const auto limit = [&](float near, float far) { return std::lerp(near, far, std::clamp(_distance, 0.f, 1.f)); };
        _upDownOffset = std::clamp(_upDownOffset, limit(_minUpDownOffsetNear, _minUpDownOffsetFar),
                                   limit(_maxUpDownOffsetNear, _maxUpDownOffsetFar));
        KeepQuality();
    }
    ApplyCameraPose();
}

// Turns the view by the length of a swipe, however many frames it takes. The speed is for the motion after the swipe.
void ModelViewerCameraController::Drag(float turn, float rise)
{
    const float seconds = std::max(static_cast<float>(MainLoop::FrameTime()), 0.001f);
    _yawSpeed = turn * swipeFrame / seconds;
    _upDownOffset -= rise * _maxUpDownSpeed * swipeFrame;
}

void ModelViewerCameraController::Zoom(float change)
{
    _distance = std::clamp(_distance + change, 0.f, 1.f);
}

void ModelViewerCameraController::MoveByInput(const Input& input, float seconds)
{
    const Vec2 screen = Engine::Current()->Part<Screen>().Size();
    const auto share = [&](Vec2 pixels) {
        return Vec2{pixels.x / std::max(screen.x, 1.f), pixels.y / std::max(screen.y, 1.f)};
    };
    std::vector<const TouchSlot*> fingers;
    if (!_disablePointerControls)
        for (const TouchSlot& touch : input.Touches())
            if (touch.IsDown() && touch.pressure > 0.1f && fingers.size() < 2) fingers.push_back(&touch);

    if (_disableControls) return;
    if (fingers.size() == 1)
    {
        const float most = _orbitMax1FrameSwipePct * std::max(seconds / swipeFrame, 1.f);
        const Vec2 way = share(fingers[0]->movement);
        Drag(std::clamp(way.x, -most, most) * _orbitDegreesPerSecondFor1FrameSwipe, std::clamp(way.y, -most, most));
    }
    else if (fingers.size() == 2)
    {
        const float now = Length(share(fingers[0]->position - fingers[1]->position));
        const float before =
            Length(share(fingers[0]->position - fingers[0]->movement - fingers[1]->position + fingers[1]->movement));
        Zoom((before - now) * _maxInOutSpeed / swipeFrame);
    }
    else if (!_disablePointerControls && input.Mouse().IsDown() && input.Mouse().phase != TouchPhase::Began)
        Drag(std::clamp(input.Axis("Mouse X"), -1.f, 1.f) * _orbitDegreesPerSecondFor1FrameSwipe * 0.07f,
             input.Axis("Mouse Y") * 0.07f);
    else if (input.IsKeyHeld(Key::Up) || input.IsKeyHeld(Key::Down))
        Zoom(_maxInOutSpeed * seconds * (input.IsKeyHeld(Key::Up) ? -4.f : 4.f));
    else if (input.IsKeyHeld(Key('e')) || input.IsKeyHeld(Key('q')))
        _upDownOffset += _maxUpDownSpeed * seconds * (input.IsKeyHeld(Key('e')) ? 0.04f : -0.04f);
    else if (input.IsKeyHeld(Key::Left) || input.IsKeyHeld(Key::Right))
        _yawSpeed = _orbitDegreesPerSecondForKeyboard * (input.IsKeyHeld(Key::Right) ? -0.5f : 0.5f);
    else
        _yawSpeed *= std::max(0.f, 1 - seconds * 5); // the view comes to rest
}

// --- the camera's pose

void ModelViewerCameraController::ApplyCameraPose()
{
    const SceneObject* close = _closeCameraOverride ? _closeCameraOverride.Get() : _closeCameraDefault.Get();
    const SceneObject* far = _farCameraOverride ? _farCameraOverride.Get() : _farCameraDefault.Get();
    SceneObject* camera = _cameraTransform.Get();
    if (!camera || !close || !far) return;
    const Vec3 middle = _modelRoot->Position();
    const float share = std::clamp(_distance, 0.f, 1.f);
    Vec3 place = close->Position() + (far->Position() - close->Position()) * share;
    place.y += _upDownOffset;
    const Quat turn = Quat::FromAxisDegrees({0, 1, 0}, _yaw);
    const Quat view = turn * Slerp(close->Rotation(), far->Rotation(), share);
    place = middle + turn * (place - middle);
    const Vec2 screen = Engine::Current()->Part<Screen>().Size();
    const float rise = screen.x > screen.y ? _wideRise : 0;
    if (screen.x > screen.y)
    {
        const float pages = std::min(screen.x / screen.y / 1.6f, 1.f); // the relative size of the pages beside the hero
        place = place + view * Vec3{_wideShift.x * pages, _wideShift.y, 0} * Length(place - middle);
    }
    else if (const float breadth = screen.x / screen.y / phoneShape; breadth > 1)
    {
        const Vec3 ahead = view * Vec3{0, 0, 1};
        place = place - ahead * Dot(middle - place, ahead) * (breadth - 1); // the hero is as tall as on a phone
    }
    camera->SetPosition(place);
    camera->SetRotation(view * Quat::FromAxisDegrees({1, 0, 0}, -rise));
    _sky->SetLocalRotation(Quat::FromAxisDegrees({1, 0, 0}, rise));
}

// Keeps shadows sharp when the camera is near, and doesn't draw them far beyond the hero.
void ModelViewerCameraController::KeepQuality()
{
    auto& quality = The<QualitySettingsService>();
    const float begin = _shadowDistFarSlopeStart, slope = _shadowDistNearSlope * _distance;
    const float share =
        _distance < begin ? slope : slope + (_distance - begin) * (1 - slope) / std::max(1 - begin, 0.001f);
    const float reach = Length(Host()->Position() - _modelRoot->Position());
    quality.SetShadowOverride(reach * std::lerp(_shadowDistMultNear, _shadowDistMultFar, std::clamp(share, 0.f, 1.f)),
                              true);
    quality.SetMinQualityLevelOverride(QualityLevel::Medium);
}
} // namespace heroes
