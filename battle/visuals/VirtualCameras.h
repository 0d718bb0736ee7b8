#pragma once
// The camera views of a battle: components beside the engine's virtual cameras. "main_camera" has a view for each tag
// that levels can name, and activates one by raising its priority:
//
//     { "type": "VirtualCamera", "priority": 0 },
//     { "type": "VirtualCameraTagger", "tag": "PvP", "shakeNoise": "shake" }
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Flow.h"
#include "engine/world/VirtualCamera.h"

namespace battle
{
// A virtual camera that can shake.
class VirtualCameraBase : public engine::Component, public engine::IFrameStep
{
    REFLECTED(VirtualCameraBase)
  public:
    engine::VirtualCamera* GetCam() const { return &Host()->Need<engine::VirtualCamera>(); }
    void Shake(float amplitude) { _shakeAmp = amplitude; }

    void OnCreated() override;
    void OnFrame() override;

  protected:
    virtual void HandleShake(float /*strength*/, const Object* /*source*/) {}

  private:
    engine::Share<engine::CameraNoise> _shakeNoise;
    float _shakeAmp = 0;
};

class VirtualCameraTagger : public VirtualCameraBase
{
    REFLECTED(VirtualCameraTagger)
  public:
    data::VirtualCameraTag GetTag() const { return _tag; }

  protected:
    void HandleShake(float strength, const Object* who) override;

  private:
    data::VirtualCameraTag _tag{};
};

// The component at the root of "main_camera", which moves the camera from view to view.
class MainCamera : public engine::Component
{
    REFLECTED(MainCamera)
  public:
    engine::Camera* GetCamera() const { return _camera.Get(); }
    engine::SceneObject* HeroFocusCameraContainer() const { return _heroFocusCameraContainer.Get(); }
    bool IsBlending() const;

    // Moves to the view with this tag, or to another virtual camera that has become live. Returns false if the
    // camera doesn't get there, such as when a later move replaces this one.
    Task<bool> Set(data::VirtualCameraTag tag, float seconds);
    Task<bool> MoveTo(Ref<engine::VirtualCamera> camera, float seconds);
    Task<bool> ReturnToTag(float seconds) { return Set(_tag, seconds); }

    VirtualCameraTagger* FindTagged(data::VirtualCameraTag tag) const;

  private:
    Ref<engine::Camera> _camera;
    Ref<engine::SceneObject> _heroFocusCameraContainer;
    data::VirtualCameraTag _tag{}; // of the last view that was set
    Turns _moves;
};

// --- cameras that models bring for the hero viewer

enum class VirtualCameraType : std::int32_t
{
    SerializationV2 = -1, // `setting` and `variant` say what it is
    HeroViewerCloseOverride,
    HeroViewerFarOverride
};

enum class VirtualCameraSetting : std::int32_t
{
    HeroViewer,
    HomeScreen
};

enum class VirtualCameraVariant : std::int32_t
{
    CloseOverride,
    FarOverride
};

struct VirtualCameraMapping
{
    RECORD(VirtualCameraMapping)
    VirtualCameraType type{};
    VirtualCameraSetting setting{};
    VirtualCameraVariant variant{};
    Ref<engine::VirtualCamera> virtualCamera;
};

// Lists the cameras that a model brings for the hero viewer and the home screen. No template uses this yet.
class VirtualCameraCollection : public engine::Component
{
    REFLECTED(VirtualCameraCollection)
  public:
    void OnCreated() override;

    std::vector<VirtualCameraMapping> cameras;
};
} // namespace battle
