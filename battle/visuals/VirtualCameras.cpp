#include "battle/visuals/VirtualCameras.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/IEntityView.h"

namespace battle
{
REFLECT(VirtualCameraBase, engine::Component, Field(_shakeNoise))
REFLECT(VirtualCameraTagger, VirtualCameraBase, Field(_tag))
REFLECT(MainCamera, engine::Component, Field(_camera), Field(_heroFocusCameraContainer))
REFLECT_ENUM(VirtualCameraType, SerializationV2, HeroViewerCloseOverride, HeroViewerFarOverride)
REFLECT_ENUM(VirtualCameraSetting, HeroViewer, HomeScreen)
REFLECT_ENUM(VirtualCameraVariant, CloseOverride, FarOverride)
REFLECT(VirtualCameraMapping, void, Field(type), Field(setting), Field(variant), Field(virtualCamera))
REFLECT(VirtualCameraCollection, engine::Component, Field(cameras))

void VirtualCameraBase::OnCreated()
{
    OnCamShake::RegisterListener<&VirtualCameraBase::HandleShake>(this);
    if (auto* camera = Host()->Get<engine::VirtualCamera>()) camera->SetNoise(_shakeNoise);
}

void VirtualCameraBase::OnFrame()
{
    if (_shakeAmp == 0) return;
    _shakeAmp = std::max(0.0f, _shakeAmp - 4 * static_cast<float>(MainLoop::FrameTime()) * _shakeAmp);
    if (_shakeAmp < 0.001f) _shakeAmp = 0;
    if (auto* camera = Host()->Get<engine::VirtualCamera>()) camera->SetNoiseAmplitude(_shakeAmp);
}

// The level's own view only shakes with the header of the battle's screen, not with hits and steps.
void VirtualCameraTagger::HandleShake(float, const Object* who)
{
    if (who && !dynamic_cast<const IEntityView*>(who)) Shake(0.7f);
}

void VirtualCameraCollection::OnCreated()
{
    for (const VirtualCameraMapping& mapping : cameras)
        if (mapping.type != VirtualCameraType::SerializationV2 && mapping.virtualCamera)
            mapping.virtualCamera->Host()->SetActive(false);
}

// --- the battle's camera

static engine::CameraBrain* BrainOf(const Ref<engine::Camera>& camera)
{
    return camera ? camera->Host()->Get<engine::CameraBrain>() : nullptr;
}

bool MainCamera::IsBlending() const
{
    const engine::CameraBrain* brain = BrainOf(_camera);
    return brain && brain->IsBlending();
}

VirtualCameraTagger* MainCamera::FindTagged(data::VirtualCameraTag tag) const
{
    for (VirtualCameraTagger* tagged : Host()->GetInChildren<VirtualCameraTagger>(engine::Inactive::Include))
        if (tagged->GetTag() == tag) return tagged;
    return nullptr;
}

Task<bool> MainCamera::Set(data::VirtualCameraTag tag, float seconds)
{
    _tag = tag;
    VirtualCameraTagger* wanted = FindTagged(tag);
    for (VirtualCameraTagger* tagged : Host()->GetInChildren<VirtualCameraTagger>(engine::Inactive::Include))
        tagged->GetCam()->SetPriority(tagged == wanted ? 1 : 0);
    if (wanted) return MoveTo(wanted->GetCam(), seconds);
    Logger::Error("Could not match VirtualCameraTag", Owner::Tag10, {{"Tag", data::EnumNameVirtualCameraTag(tag)}});
    return DoneTask(false);
}

Task<bool> MainCamera::MoveTo(Ref<engine::VirtualCamera> camera, float seconds)
{
    const auto move = _moves.Next();
    if (engine::CameraBrain* brain = BrainOf(_camera)) brain->SetBlendTime(seconds);
    while (move.IsLatest())
    {
        const engine::CameraBrain* brain = BrainOf(_camera);
        if (!brain || !camera) break;
        if (!brain->IsBlending() && brain->Live() == camera.Get()) co_return true;
        co_await NextFrame();
    }
    co_return false;
}
} // namespace battle
