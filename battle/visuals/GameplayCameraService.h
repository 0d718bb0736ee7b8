#pragma once
// Points the camera at the whole level, at the selected unit, or at a hero's ability.
//
//     camera->Init(*mainCamera, level);                                  // a copy of "main_camera", in the scene
//     co_await camera->AssignCameras();                                  // when the level's screen is there
//     co_await camera->SetUpLevelCamera(CameraPlacement::Primary, 0);
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoRules/BattleEnums.h"
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Event.h"
#include "battle/client/Positions.h"
#include "shell/above/IBattleCamera.h"

namespace engine
{
class Camera;
class SceneObject;
} // namespace engine

namespace sim
{
struct BattleEndData;
}

namespace battle
{
class FocusedEntityCamera;
class IEntityView;
class ISelectable;
class MainCamera;
struct CameraView;

namespace CameraEvents
{
struct OnCameraReachedDestination : Event<OnCameraReachedDestination>
{
};
} // namespace CameraEvents

// Shakes the camera that shows an ability. The level's own only shakes if the source is the battle screen's header.
struct OnCamShake : Event<OnCamShake, float /*strength*/, const Object* /*the source, or null*/>
{
};

enum class CameraPlacement
{
    None,
    Primary,
    Secondary,
    Tertiary
};

class GameplayCameraService : public Service, public IBattleCamera
{
  public:
    GameplayCameraService();
    ~GameplayCameraService() override;

    void Init(engine::SceneObject& mainCamera, const GameplayLevelData& level);
    Task<> AssignCameras(); // begins with a sweep over the level

    Task<> SetUpLevelCamera(CameraPlacement placement, float seconds); // ends when the camera is there
    void SwitchToSecondaryPlacement();
    void SwitchToPrimaryPlacement();

    void SetCameraEnabled(bool isEnabled);
    engine::Camera* LevelMainCamera() const;
    engine::Camera* GetCamera() const override { return LevelMainCamera(); }
    Vec2 CanvasResolution() const;

    // Deployment points fly to a place below their counter, which the battle's screen sets, wherever the camera moves.
    void SetPointsCounter(engine::SceneObject* counter);
    TargetingInfo GetDeploymentCurrencyPos();

    bool InActionCamState() const; // the camera shows an ability
    bool IsMoving() const;
    sim::TickModePreferences GetPreferredTickMode() const;

    static bool EnableCameraToggleForLevel(const GameplayLevelData& level);
    static bool EnableCameraAutoSwitchDuringDeploy(const GameplayLevelData& level);

  private:
    struct FocusCamera
    {
        Ref<IEntityView> entity;
        Ref<FocusedEntityCamera> camera;
    };

    data::VirtualCameraTag GetCamTag(CameraPlacement placement) const;
    Task<> InitializeMainCam();
    Task<> AddFocusCamera(Ref<IEntityView> entity);
    FocusedEntityCamera* FindFocusCamera(const IEntityView* entity) const;
    CameraView LevelView() const;
    Task<> MoveToFocus(float seconds);
    Task<> ReturnToLevel(float seconds);
    float ComputeTransitionDur() const;
    bool AllowsActionCams() const;

    void OnEntitySelected(ISelectable* selected);
    void OnSimActionCam(const frames::ActionCamEventDataT& request);
    void OnActionCast(const frames::ActionCastEventDataT& action);
    void OnActionInterrupted(const frames::ActionInterruptedEventDataT& action);
    void OnUnitDestroyed(const frames::UnitDestroyedEventDataT& death);
    void OnBattleEnd(const sim::BattleEndData&);
    void OnRestart(const frames::LevelRestartEventDataT&);
    void OnFrame();

    Ref<MainCamera> _mainCamera;
    std::optional<GameplayLevelData> _levelData;
    CameraPlacement _placement{};
    std::vector<FocusCamera> _entityFocusCams;
    Ref<FocusedEntityCamera> _activeFocusCam;
    Ref<engine::SceneObject> _pointsCounter;
    Ref<engine::SceneObject> _pointsTarget; // a child of the camera
    std::unique_ptr<TransformMarker> _pointsMarker;
};
} // namespace battle
