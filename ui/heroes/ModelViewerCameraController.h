#pragma once
// The camera of a hero's stage, on the stage's root object. One finger turns the view around the hero, two zoom.
//
//     { "type": "ModelViewerCameraController", "modelRoot": "@Hero", "cameraTransform": "@Camera",
//       "closeCameraDefault": "@Close", "farCameraDefault": "@Far" }
//
//     rig->SetParentScreen(this);
//     rig->Show();                              // shows the stage, in its own light, until Hide()
//     rig->EnablePointerControls(true);         // while the finger that started on the hero is down
//
// HeroStages has one such stage for each faction.
#include "engine/scene/SceneObject.h"

class ScreenController;

namespace battle
{
class VirtualCameraCollection;
enum class VirtualCameraSetting : std::int32_t;
} // namespace battle

namespace engine
{
class Input;
}

namespace heroes
{
class ModelViewerCameraController : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(ModelViewerCameraController)
  public:
    void Show();
    void Hide();

    // Uses the hero's own camera positions or, if it has none, the default ones.
    void ApplyOverrides(const battle::VirtualCameraCollection* cameras, battle::VirtualCameraSetting setting);
    void Reset(); // turns the view to the hero's front; the distance stays

    void EnablePointerControls(bool enable) { _disablePointerControls = !enable || _disableControls; }
    engine::SceneObject* GetModelRoot() const { return _modelRoot.Get(); }
    void SetParentScreen(ScreenController* screen); // the view rests while another screen, or a dialog, is in front
    bool ParentScreenIsActive() const;
    float Yaw() const { return _yaw; } // degrees

    void OnEnabled() override { ApplyCameraPose(); }
    void OnDisabled() override;
    void OnLateFrame() override;

  private:
    void MoveByInput(const engine::Input& input, float seconds);
    void Drag(float turn, float rise);
    void Zoom(float change);
    void ApplyCameraPose();
    void KeepQuality();

    Ref<engine::SceneObject> _modelRoot, _cameraTransform;
    Ref<engine::SceneObject> _closeCameraDefault, _farCameraDefault;
    Ref<engine::SceneObject> _closeCameraOverride, _farCameraOverride;

    float _distance = 0; // from 0 (close) to 1 (far)
    float _maxInOutSpeed = 0.2f;
    float _orbitDegreesPerSecondForKeyboard = 180;
    float _orbitDegreesPerSecondFor1FrameSwipe = 10'000; // for a swipe over the whole screen
    float _orbitMax1FrameSwipePct = 0.15f;
    float _maxUpDownSpeed = 25;
    float _minUpDownOffsetNear = -0.2f, _maxUpDownOffsetNear = 0.2f;
    float _minUpDownOffsetFar = -1, _maxUpDownOffsetFar = 1;
    float _shadowDistMultNear = 0.628f, _shadowDistMultFar = 1.6f;
    float _shadowDistNearSlope = 2.66f, _shadowDistFarSlopeStart = 0.35f;
    // For landscape screens: the camera's shift, as a fraction of its distance, and how many degrees higher it looks.
    // The sky, which moves with the camera, keeps its direction.
    Vec2 _wideShift;
    float _wideRise = 0;
    Ref<engine::SceneObject> _sky;
    bool _disableControls = false, _disablePointerControls = true;

    Ref<ScreenController> _parentScreen;
    float _yaw = 0, _yawSpeed = 0, _upDownOffset = 0;
};
} // namespace heroes
