#pragma once
// Sends each player an update frame per tick, with everything that has changed or happened.
//
//     _vfx = frames.StartVfx({.assetAddress = "vfx-burn", .binding = VfxEntityBinding{.entityHandle = unit}});
//     frames.StopVfx(_vfx);
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoRules/Handles.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/frames/PlayerStateCollector.h"
#include "KeltoSimulation/frames/PlayerUpdateHistory.h"
#include "KeltoSimulation/frames/ProjectileStateCollector.h"
#include "KeltoSimulation/frames/SimUpdateEventCollector.h"
#include "KeltoSimulation/frames/UnitStateCollector.h"
#include "ZorvikCore/Places.h"
#include "ZorvikCore/Vectors.h"
#include <map>
#include <mutex>
#include <optional>
#include <span>
#include <string_view>

namespace sim
{
class FlatbufferBuildRecorder;

class ISimListener
{
  public:
    // Receives a batch of frames. The bytes are only valid during the call.
    virtual void ReceiveUpdate(std::uint32_t frameNumber, std::span<const std::uint8_t> frames) = 0;

  protected:
    ~ISimListener() = default;
};

// How an effect is attached to an entity.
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
    std::string_view assetAddress;
    Vec3 position;
    Quat rotation;
    float lifetime = -1; // seconds; below 0: until it is stopped
    float delay = 0;
    bool persistLevelRestart = false;
    std::optional<VfxEntityBinding> binding;
    TimeStreamHandle timeStream = MAIN_SIM_HANDLE;
};

class SimViewDataCollector : public HubListener
{
  public:
    explicit SimViewDataCollector(ISimContext& context);
    ~SimViewDataCollector();

    // May be called from any thread. The listener must outlive the battle.
    void SubscribeToViewUpdates(PlayerHandle player, ISimListener& listener);

    // Sends a listener frames that it has lost: its next batch begins with `firstFrame`.
    void RequestFrames(ISimListener& listener, std::uint32_t firstFrame);

    // The frame that all players get for this tick.
    frames::SimUpdateFrameT& GetFrame() { return _frame; }

    void BuildUpdateFrames();
    void LogReport(); // logs the sizes of frames

    SimVfxCallHandle StartVfx(const VfxStart& vfx);
    void StopVfx(SimVfxCallHandle vfx); // does nothing for an unset handle
    void PlaySfx(std::string_view address, float volume, float pitch, float delay);

  private:
    struct Viewer
    {
        PlayerHandle player;
        ISimListener* listener;
        std::optional<std::uint32_t> missingFrame;
    };

    void CollectGameInfo();
    void CollectGadgets();
    void CollectVfx(SimVfxCallHandle handle, const VfxStart& vfx);
    void BuildFrameOf(Player& player);
    void Deliver(PlayerHandle player, const PlayerUpdateHistory& history);
    void HandleRestart();

    ISimContext& _context;
    frames::SimUpdateFrameT _frame;
    SimUpdateEventCollector _events{_context, _frame};
    UnitStateCollector _units{_context};
    ProjectileStateCollector _projectiles{_context};
    PlayerStateCollector _players{_context};

    frames::FrameWriter _writer;
    frames::SimUpdateFramesT _batch;
    std::map<std::uint32_t, PlayerUpdateHistory> _histories; // by the player's id
    std::unique_ptr<FlatbufferBuildRecorder> _recorder;      // null unless a report is requested

    std::recursive_mutex _lock; // recursive, since a listener may request frames while it receives some
    std::vector<Viewer> _viewers;

    HandleIds<SimVfxCallHandle> _vfxIds;
    PlaceSet<SimVfxCallHandle> _endlessVfx; // effects that haven't been stopped yet
};
} // namespace sim
