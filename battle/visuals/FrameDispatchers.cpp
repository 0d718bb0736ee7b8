#include "battle/visuals/FrameDispatchers.h"
#include "KeltoRules/BattleEnums.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Logger.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/VfxService.h"
#include "shell/AudioManager.h"

namespace battle
{
void SimToClientVfxDispatcher::ProcessUpdate(const frames::SimUpdateFrameT& frame)
{
    for (const auto& started : frame.VfxStartDataItems) try
        {
            SpawnVfx(started);
        }
        catch (const std::exception&)
        {
            Logger::Exception(std::current_exception(), "Error in SimToClientVfxDispatcher.SpawnVfx", Owner::Tag10);
        }

    for (const auto& stopped : frame.VfxStopDataItems)
        if (const auto found = _simToClientMap.find(stopped.SimVfxCallHandle); found == _simToClientMap.end())
            Logger::Warning("Tried to stop a vfx that isn't mapped on client", Owner::Tag10, {},
                            ReportingMethod::LocalOnly);
        else
            The<VfxService>().Dispose(found->second);
}

static Quat RotationOf(frames::Orientation orientation, const TransformMarker& bone, Vec3 forward)
{
    switch (orientation)
    {
    case frames::Orientation::BoneLocalSpace: return bone.GetRotation();
    case frames::Orientation::DeriveFromSpawnedFacing:
    case frames::Orientation::DeriveFromCustomForward: return Quat::LookRotation(forward);
    default: return {};
    }
}

void SimToClientVfxDispatcher::SpawnVfx(const frames::VfxStartDataT& data)
{
    if (!data.SimVfxCallHandle.IsValid())
        return Logger::Error("Invalid SimVfxCallHandle sent to SimToClientVfxDispatcher.SpawnVfx", Owner::Tag10);
    auto& vfx = The<VfxService>();
    if (const auto known = _simToClientMap.find(data.SimVfxCallHandle); known != _simToClientMap.end())
    {
        if (vfx.IsActive(known->second))
            return Logger::Error("Duplicate SimVfxCallHandle sent to SimToClientVfxDispatcher.SpawnVfx", Owner::Tag10,
                                 {{"handle", std::to_string(data.SimVfxCallHandle.GetId())}});
        _simToClientMap.erase(known); // long battles reuse handles
    }

    TargetingInfo target = Fixed(data.TransformInfo.Pos);
    OptionalVfxParams params{.lifetime = data.Lifetime,
                             .staticRot = data.TransformInfo.Rot,
                             .delay = data.Delay,
                             .timeUpdateData = {TimeMode::Timestream, data.TimestreamHandle}};
    if (const auto& binding = data.EntityBinding)
    {
        const TransformMarker* bone = The<SimViewService>().GetEntityViewManager().TryGetEntityViewBone(
            binding->EntityHandle, frames::Convert(binding->BoneMarker));
        if (!bone) return;
        if (binding->TrackBonePos)
            target.Init(*bone, binding->PosOffset, TargetingInfo::Axes::Own);
        else
            target = Fixed(bone->GetPosition() +
                           RotationOf(binding->PosOffsetOrientation, *bone, binding->OrientationForwardDir) *
                               binding->PosOffset);
        if (binding->TrackBoneRot) params.dynamicRot = bone;
        params.staticRot = RotationOf(binding->RotOrientation, *bone, binding->OrientationForwardDir);
    }
    const VfxId id = vfx.Spawn(data.AssetAddress, target, params);
    if (data.PersistLevelRestart) vfx.MarkPersistThroughLevelRestart(id);
    if (id) _simToClientMap.emplace(data.SimVfxCallHandle, *id);
}

void SimToClientSoundDispatcher::ProcessUpdate(const frames::SimUpdateFrameT& frame)
{
    auto& audio = The<AudioManager>();
    for (const auto& sound : frame.SfxStartDataItems) try
        {
            audio.PlaySFX(sound.AssetAddress, sound.VolumeMult, sound.Pitch, sound.Delay);
        }
        catch (const std::exception&)
        {
            Logger::Exception(std::current_exception(), "Error in SimToClientSoundDispatcher.ProcessUpdate",
                              Owner::Tag10, {{"sound_asset", sound.AssetAddress}});
        }
}
} // namespace battle
