#pragma once
// Frames a unit: while it is chosen, so that it is well inside the screen; while a hero uses an ability, from nearby,
// in a slow swing. The GameplayCameraService has a camera for each hero and gadget.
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
    Vec2 slope; // of the edges of what is seen: to the right and upwards, for each unit of depth
    engine::Lens lens;
};

class FocusedEntityCamera : public VirtualCameraBase
{
    REFLECTED(FocusedEntityCamera)
  public:
    void Init(IEntityView& entity) { _entity = &entity; }

    void Select(const CameraView& level); // moved away from the level's own view as little as possible
    void Deselect() { SetState(FocusCamStates::Inactive); }
    void ActivateActionCam(Vec3 secondaryFocus, const CameraView& level);
    void SetActionComplete();
    void OnCast(); // the ability has reached its moment
    void Update();

    bool IsComplete() const { return _curState == FocusCamStates::ActionComplete; }
    bool InActionState() const { return _curState >= FocusCamStates::LerpToActionStart; }
    bool InTimeSlowingState() const { return _curState != FocusCamStates::Inactive && !IsComplete(); }

    // Nothing for a unit that is outside of the view, or near to three of its edges at once.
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
    double _curStateStartTime = 0; // in the player's own time, like all here
    std::optional<double> _castPointTime;
    Vec3 _secondaryFocus;
    CameraPose _start; // where the view of the ability begins
};
} // namespace battle
