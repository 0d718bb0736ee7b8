#pragma once
// A camera for one unit: while the unit is selected, keeps it well inside the screen; while a hero uses its ability,
// shows the hero close up, in a slow move. The GameplayCameraService has one for each gadget and each own hero.
#include "battle/visuals/VirtualCameras.h"

namespace battle
{
class HeroGameplayView;
class IEntityView;

struct CameraPose
{
    Vec3 position;
    Quat rotation;
};

// Where a camera stands, and what fits on the screen there.
struct CameraView
{
    CameraPose pose;
    Vec2 slope; // of the view's edges, to the right and upwards, per unit of depth
    engine::Lens lens;
};

class FocusedEntityCamera : public VirtualCameraBase
{
    REFLECTED(FocusedEntityCamera)
  public:
    void Init(IEntityView& entity) { _entity = &entity; }

    void Select(const CameraView& level); // moves away from the level's own view as little as possible
    void Deselect() { SetState(FocusCamStates::Inactive); }
    void ActivateActionCam(Vec3 secondaryFocus, const CameraView& level);
    void SetActionComplete();
    void OnCast(); // call this when the ability reaches its cast point
    void Update();

    bool IsComplete() const { return _curState == FocusCamStates::ActionComplete; }
    bool InActionState() const { return _curState >= FocusCamStates::LerpToActionStart; }
    bool InTimeSlowingState() const { return _curState != FocusCamStates::Inactive && !IsComplete(); }

    // Returns std::nullopt if the unit is outside the view, or near three of its edges at once.
    static std::optional<CameraPose> ComputeSelectedPos(Vec3 unit, const CameraView& level);
    static CameraPose ComputeCinematicPos(Vec3 focus, const HeroGameplayView& hero, float share);

  protected:
    void HandleShake(float strength, const Object*) override
    {
        if (InActionState()) Shake(strength);
    }

  private:
    enum class FocusCamStates
    {
        Inactive,
        Selected,
        LerpToActionStart,
        Action,
        ActionComplete
    };

    void SetState(FocusCamStates state);
    void Place(const CameraPose& pose);
    void WhileActing(double now);
    void WhileMovingIn(double now);

    Ref<IEntityView> _entity;
    FocusCamStates _curState{};
    double _curStateStartTime = 0; // in game time, like all times here
    std::optional<double> _castPointTime;
    Vec3 _secondaryFocus;
    CameraPose _start; // where the camera move for the ability begins
};
} // namespace battle
