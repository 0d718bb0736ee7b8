#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/battle/Gadget.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/frames/Collecting.h"
#include "KeltoSimulation/frames/FlatbufferBuildRecorder.h"
#include "KeltoSimulation/skills/ISkill.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include <algorithm>

namespace sim
{
using frames::Convert;

SimViewDataCollector::SimViewDataCollector(ISimContext& context) : _context(context)
{
    if (context.GetEnvSettings().ProduceSimUpdaterReport) _recorder = std::make_unique<FlatbufferBuildRecorder>();
    LevelRestartedEvent::RegisterListener<&SimViewDataCollector::HandleRestart>(context.GetEventHub(), this);
}

SimViewDataCollector::~SimViewDataCollector() = default;

// Frame numbers start at 1 again, and all data is sent again. Events since the last frame are still sent.
void SimViewDataCollector::HandleRestart()
{
    const std::scoped_lock lock(_lock);
    _histories.clear();
    for (Viewer& viewer : _viewers) viewer.missingFrame.reset();
    _units.SetAllDataAsDirty();
    _players.SetAllDataAsDirty();
}

void SimViewDataCollector::SubscribeToViewUpdates(PlayerHandle player, ISimListener& listener)
{
    const std::scoped_lock lock(_lock);
    if (std::ranges::find(_viewers, player, &Viewer::player) != _viewers.end())
        Logger::Error("We don't expect there to ever be more than 1 listener for each player... investigate this.",
                      Owner::Tag10);
    _viewers.push_back({player, &listener, {}});
}

void SimViewDataCollector::RequestFrames(ISimListener& listener, std::uint32_t firstFrame)
{
    const std::scoped_lock lock(_lock);
    for (Viewer& viewer : _viewers)
        if (viewer.listener == &listener) viewer.missingFrame = firstFrame;
}

void SimViewDataCollector::BuildUpdateFrames()
{
    const auto& players = _context.GetSimController().GetPlayers();
    if (!players.empty())
    {
        CollectOrLeaveOut([this] { CollectGameInfo(); });
        CollectOrLeaveOut([this] { _players.Collect(_frame); });
        CollectOrLeaveOut([this] { _units.Collect(_frame); });
        CollectOrLeaveOut([this] { _projectiles.Collect(_frame); });
        CollectOrLeaveOut([this] { CollectGadgets(); });
    }
    for (const auto& player : players) CollectOrLeaveOut([&] { BuildFrameOf(*player); });
    _events.PostBuild();
    frames::Clear(_frame);
}

void SimViewDataCollector::CollectGameInfo()
{
    const SimTimeSystem& time = _context.GetTimeSystem();
    _frame.FrameNumber = time.GetCurFrame();

    frames::GameTimeInfoT& timeInfo = _frame.GameTimeInfoItem;
    timeInfo.InSloMo = time.InSlowMo();
    timeInfo.ElapsedTimeAtCombatStart = time.TryGetElapsedSimTimeAtCombatStart().value_or(0);
    timeInfo.MainSimStream = {MAIN_SIM_HANDLE, time.GetStreamTime(MAIN_SIM_HANDLE)};
    for (const TimeStreamHandle stream : time.GetAlteredStreams())
        timeInfo.AlteredStreams.Add() = {stream, time.GetStreamTime(stream)};

    _frame.GameInfoItem = {Convert(_context.GetSimController().GetState()), Convert(_context.GetAutoState()),
                           Convert(time.GetActiveTickMode())};
}

void SimViewDataCollector::CollectGadgets()
{
    const auto gadgets = _context.GetScratchLists().Take<Gadget*>();
    _context.GetEntitySystem().GetActiveEntities(*gadgets);
    for (Gadget* gadget : *gadgets)
    {
        using enum GadgetViewActionState;
        const float cooldown = gadget->GetCooldownProgress();
        const auto state = gadget->GetAbility().IsActive() ? ActionActive
                           : cooldown >= 1                 ? ActionReady
                                                           : ActionNotReady;
        _frame.GadgetFrameStateItems.Add() = {gadget->GetEntityHandle(), Convert(state), cooldown};
    }
}

void SimViewDataCollector::BuildFrameOf(Player& player)
{
    _events.CollectFor(player);
    _units.CollectFor(player, _frame);

    const EnvSettings& settings = _context.GetEnvSettings();
    const int seconds = settings.PvpSettings.OverrideSecondsOfUpdateHistory;
    const double framesPerSecond = std::ceil(1 / _context.GetTimeSystem().GetTickStep());
    const auto size = static_cast<std::size_t>(framesPerSecond) * static_cast<std::size_t>(seconds > 0 ? seconds : 15);
    const PlayerHandle handle = player.GetPlayerHandle();
    PlayerUpdateHistory& history = _histories.try_emplace(handle.GetId(), size).first->second;
    history.AddUpdate(_frame.FrameNumber, _writer.Write(_frame));
    Deliver(handle, history);
}

void SimViewDataCollector::Deliver(PlayerHandle player, const PlayerUpdateHistory& history)
{
    const std::scoped_lock lock(_lock);
    for (std::size_t i = 0; i < _viewers.size(); i++) // a listener may add another one
    {
        if (_viewers[i].player != player) continue;
        const std::uint32_t first = std::exchange(_viewers[i].missingFrame, {}).value_or(_frame.FrameNumber);
        if (!history.BuildFlatUpdates(first, _batch)) continue;
        const frames::Bytes batch = _writer.Write(_batch);
        if (_recorder) _recorder->AddUpdate(_frame, batch.size());
        CollectOrLeaveOut([&] { _viewers[i].listener->ReceiveUpdate(_frame.FrameNumber, batch); },
                          "Exception in ReceiveUpdate");
    }
}

void SimViewDataCollector::LogReport()
{
    if (_recorder) _recorder->LogReport();
}

// Effects and sounds

SimVfxCallHandle SimViewDataCollector::StartVfx(const VfxStart& vfx)
{
    const auto handle = _vfxIds.Next([this](SimVfxCallHandle used) { return _endlessVfx.Contains(used); });
    if (vfx.lifetime < 0) _endlessVfx.Add(handle);
    CollectOrLeaveOut([&] { CollectVfx(handle, vfx); }); // if it fails, the battle goes on as if the effect were shown
    return handle;
}

void SimViewDataCollector::CollectVfx(SimVfxCallHandle handle, const VfxStart& vfx)
{
    std::optional<frames::VfxEntityBindingInfoT> binding;
    if (const auto& with = vfx.binding)
        binding = {Convert(with->boneMarker),
                   with->entityHandle,
                   with->trackBonePos,
                   Convert(with->posOffsetOrientation),
                   with->posOffset,
                   with->trackBoneRot,
                   Convert(with->rotOrientation),
                   with->orientationForwardDir};
    frames::VfxStartDataT& start = _frame.VfxStartDataItems.Add();
    start.SimVfxCallHandle = handle;
    start.AssetAddress = vfx.assetAddress;
    start.Lifetime = vfx.lifetime;
    start.Delay = vfx.delay;
    start.PersistLevelRestart = vfx.persistLevelRestart;
    start.TransformInfo = {vfx.position, vfx.rotation};
    start.TimestreamHandle = vfx.timeStream.IsValid() ? vfx.timeStream : MAIN_SIM_HANDLE;
    start.EntityBinding = binding;
}

void SimViewDataCollector::StopVfx(SimVfxCallHandle vfx)
{
    if (!vfx.IsValid()) return;
    _endlessVfx.Remove(vfx);
    _frame.VfxStopDataItems.Add() = {vfx};
}

void SimViewDataCollector::PlaySfx(std::string_view address, float volume, float pitch, float delay)
{
    frames::SfxStartDataT& start = _frame.SfxStartDataItems.Add();
    start.AssetAddress = address;
    start.VolumeMult = volume;
    start.Pitch = pitch;
    start.Delay = delay;
}
} // namespace sim
