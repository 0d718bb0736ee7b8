#pragma once
// Tells each player, once a tick, what has changed and happened: in update frames.
//
//     _vfx = frames.StartVfx({.assetAddress = "vfx-burn", .binding = VfxEntityBinding{.entityHandle = unit}});
//     frames.StopVfx(_vfx);
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/Handles.h"
#include "KeltoSimulation/Forward.h"
#include "ZorvikCore/Vectors.h"
#include <optional>
#include <span>
#include <string>

namespace sim
{
class ISimListener
{
  public:
    // A batch of frames; the bytes are good during the call.
    virtual void ReceiveUpdate(std::uint32_t frameNumber, std::span<const std::uint8_t> frames) = 0;

  protected:
    ~ISimListener() = default;
};

// How an effect goes along with an entity.
struct VfxEntityBinding
{
    data::EntityMarkers boneMarker{};
    EntityHandle entityHandle;
    bool trackBonePos = true;
    Orientation posOffsetOrientation{};
    Vec3 posOffset;
    bool trackBoneRot = false;
    Orientation rotOrientation{};
    Vec3 orientationForwardDir{0, 0, 1};
};

struct VfxStart
{
    std::string assetAddress;
    Vec3 position;
    Quat rotation;
    float lifetime = -1; // seconds; below 0: until it is stopped
    float delay = 0;
    bool persistLevelRestart = false;
    std::optional<VfxEntityBinding> binding;
    TimeStreamHandle timeStream = MAIN_SIM_HANDLE;
};

class SimViewDataCollector
{
  public:
    explicit SimViewDataCollector(ISimContext& context);

    void SubscribeToViewUpdates(PlayerHandle player, ISimListener& listener);
    void BuildUpdateFrames();
    void LogReport(); // of the sizes of frames

    SimVfxCallHandle StartVfx(const VfxStart& vfx);
    void StopVfx(SimVfxCallHandle vfx); // nothing for an unset one
    void PlaySfx(const std::string& address, float volume, float pitch, float delay);
};
} // namespace sim
