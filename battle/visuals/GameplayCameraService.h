#pragma once
// Where the player looks: at the whole level, at a unit that he has chosen, or at a hero's ability.
//
//     camera->Init(mainCamera->Get<MainCamera>(), level);                // "main_camera" is in the scene
//     co_await camera->AssignCameras();                                  // when the level's screen is there
//     camera->SetUpLevelCamera(CameraPlacement::Primary, 0);
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/Positions.h"
#include "ZorvikCore/Event.h"

namespace engine
{
class Camera;
class SceneObject;
} // namespace engine

namespace battle
{
class MainCamera;
class TargetingInfo;

namespace CameraEvents
{
struct OnCameraMoved : Event<OnCameraMoved>
{
};

struct OnCameraReachedDestination : Event<OnCameraReachedDestination>
{
};
} // namespace CameraEvents

// Who shakes it matters to some cameras: the level's own only heed the battle screen's header.
struct OnCamShake : Event<OnCamShake, float /*strength*/, const Object* /*who, or nothing*/>
{
};

enum class CameraPlacement
{
    None,
    Primary,
    Secondary,
    Tertiary
};

class GameplayCameraService : public Service
{
  public:
    GameplayCameraService();
    ~GameplayCameraService() override;

    void Init(MainCamera* camera, const GameplayLevelData& level);
    Task<> AssignCameras(); // begins with a sweep over the level

    Task<> SetUpLevelCamera(CameraPlacement placement, float seconds); // ends when it is there
    void SwitchToSecondaryPlacement();
    void SwitchToPrimaryPlacement();

    void SetCameraEnabled(bool isEnabled);
    engine::Camera* LevelMainCamera() const;
    Vec2 CanvasResolution() const;

    // Where deployment points fly to: below their counter, which the battle screen names.
    void SetPointsCounter(engine::SceneObject* counter);
    TargetingInfo GetDeploymentCurrencyPos() const;

    bool InActionCamState() const; // it shows an ability
    bool IsMoving() const;
    sim::TickModePreferences GetPreferredTickMode() const;

    static bool EnableCameraToggleForLevel(const GameplayLevelData& level);
    static bool EnableCameraAutoSwitchDuringDeploy(const GameplayLevelData& level);

    void OnDestroy() override;

  private:
    struct Cameras;
    std::unique_ptr<Cameras> _cameras;
};
} // namespace battle
