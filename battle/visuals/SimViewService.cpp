#include "battle/visuals/SimViewService.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/above/Contingencies.h"
#include "battle/client/ClientSimEventForwarder.h"
#include "battle/client/ClientUpdateBuffer.h"
#include "battle/client/GameState.h"
#include "battle/client/SimInputService.h"
#include "battle/client/TimeStreams.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/FrameDispatchers.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimToClientProjectileDispatcher.h"

namespace battle
{
struct FrameEffects
{
    SimToClientSoundDispatcher sounds;
    SimToClientVfxDispatcher vfx;
};

void GameSimStateView::ProcessUpdate(const frames::SimUpdateFrameT& frame)
{
    try
    {
        const frames::GameInfoT& info = frame.GameInfoItem;
        _simState = frames::Convert(info.SimState);
        _autoState = frames::Convert(info.AutoState);
        _tickMode = frames::Convert(info.CurSimTimeMode);
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Error in GameSimStateView.ProcessUpdate", Owner::Tag10);
    }
}

SimViewService::SimViewService()
    : _shown(std::make_unique<UpdateState>()), _timeStreams(std::make_unique<TimeStreamNotifier>()),
      _effects(std::make_unique<FrameEffects>()), _projectiles(Make<SimToClientProjectileDispatcher>())
{
}

SimViewService::~SimViewService() = default;

void SimViewService::OnDestroy()
{
    _projectiles.reset();
    _combatStats.reset();
    _entityViews->Dispose();
    _entityViews.reset();
    _localPlayer.reset();
    _opponent.reset();
}

// --- connecting

bool SimViewService::ConnectToSim(const SimViewInitState& init)
{
    if (!init.localPlayer) return false;
    const auto level = LevelUtility::GetGameplayLevelData(init.levelId, The<AbGameDataService>(), true);
    auto map = level ? sim::MapData::Load("mapdata-" + level->MapDataAsset(), The<GameDataService>()) : std::nullopt;
    if (!map) return false;

    // In a match, the map is mirrored for exactly one of the two players.
    const auto* other = level->IsPvp() ? init.otherPlayer : nullptr;
    _isMirrored = other && init.localPlayer->playerHandle.GetId() > other->playerHandle.GetId();
    CoordinateMirror mirror;
    if (_isMirrored)
    {
        mirror.width = map->GetSize().x;
        map = map->GetMirrored();
    }
    The<SimInputService>().SetupCoordinateMirror(mirror);
    _updateBuffer = std::make_unique<ClientUpdateBuffer>(init.isRemoteHosted);
    _updateBuffer->SetView({map, mirror});
    _mapView = std::make_unique<LevelMapView>(*map, init.levelId);
    _combatStats->Init(init.levelId);

    _localPlayer = Make<PlayerView>(*init.localPlayer, init.levelId, init.considerAsFirstClear, true);
    _entityViews->SetupHeroViews(*_localPlayer);
    if (!other) return true;
    _opponent = Make<PlayerView>(*other, init.levelId, init.considerAsFirstClear, false);
    _entityViews->SetupHeroViews(*_opponent);
    using enum data::PvpPlayerRestrictionTypes;
    _localPlayer->SetPvpPlayerRestriction(_isMirrored ? PLAYER_2 : PLAYER_1);
    _opponent->SetPvpPlayerRestriction(_isMirrored ? PLAYER_1 : PLAYER_2);
    return true;
}

void SimViewService::ReceiveUpdate(std::uint32_t, std::span<const std::uint8_t> frames)
{
    ReceiveUpdateBytes(frames);
}

void SimViewService::ReceiveUpdateBytes(std::span<const std::uint8_t> frames)
{
    if (!_updateBuffer) return;
    try
    {
        _updateBuffer->PushUpdateData(frames);
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Exception when copying sim update to buffer", Owner::Tag10);
    }
}

// --- showing

void SimViewService::ProcessTime()
{
    if (_isBusy || !_updateBuffer || The<IGame>().State() == GameState::Paused) return;
    _isBusy = true;
    try
    {
        _updateBuffer->Tick(static_cast<float>(MainLoop::FrameTime()));
        while (Alive() && _updateBuffer->TryGetNextInterpolatedFrame(*_shown)) Show(*_shown);
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Exception in SimViewService process time", Owner::Tag10);
    }
    _isBusy = false;
}

// Fires events for heroes that start an ability and enemies that get through, based on other records of the frame.
static void TranslateEvents(const EntityViewManager& views, const frames::SimUpdateFrameT& frame)
{
    for (const auto& prep : frame.ActionPrepEventDataItems)
        if (prep.ActionSlotId == frames::ActionSlotId::CoreAbility)
            if (HeroGameplayView* hero = views.TryGetHeroView(prep.SourceEntityHandle))
                ClientHeroAbilityStartedInSim::Fire(*hero);
    for (const auto& damage : frame.PlayerDamageEventDataItems)
        if (const EnemyGameplayView* enemy = views.TryGetEnemyView(damage.LeakedEntityHandle))
            TutorialEvents::Contingency::ClientEnemyLeakedEvent::Fire(enemy->State().EnemyId);
}

static void UpdatePlayer(PlayerView* player, const UpdateState& update)
{
    if (!player) return;
    for (const auto& state : update.PlayerState)
        if (state.PlayerHandle == player->Handle()) return player->ProcessUpdate(state);
}

// Runs a step, and logs what it throws, because the following steps need the frame too.
template <class Step>
static void Contain(std::string_view failure, Step&& step)
{
    try
    {
        step();
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), failure, Owner::Tag10);
    }
}

// The order matters: first the views are updated, then listeners learn what has happened.
void SimViewService::Show(const UpdateState& update)
{
    const frames::SimUpdateFrameT& frame = update.BaseFrame;
    _entityViews->ProcessUpdate(update);
    for (PlayerView* player : {_localPlayer.get(), _opponent.get()})
        Contain("Error in processing player update", [&] { UpdatePlayer(player, update); });
    _gameSimView.ProcessUpdate(frame);
    Contain("Error in SimEventTranslator.ProcessUpdate", [&] { TranslateEvents(*_entityViews, frame); });
    if (!IsCatchingUp()) _effects->sounds.ProcessUpdate(frame);
    _timeStreams->ProcessUpdate(update);
    _effects->vfx.ProcessUpdate(frame);
    if (_projectiles) _projectiles->ProcessUpdate(update);
    ForwardEvents(frame);
    ProcessingClientUpdateState::Fire(update);
}

bool SimViewService::IsCatchingUp() const
{
    return _updateBuffer && _updateBuffer->StepsLeft() > 5;
}

void SimViewService::RestartLevel()
{
    if (!_updateBuffer) return;
    _mapView->Restart();
    _entityViews->RestartLevel();
    _projectiles->RestartLevel();
    _combatStats->RestartLevel();
    _localPlayer->RestartLevel();
    if (_opponent) _opponent->RestartLevel();
    _updateBuffer->Reset();
}

// --- queries

PlayerView* SimViewService::TryGetPlayerViewFromHandle(sim::PlayerHandle player) const
{
    if (!player.IsValid()) return nullptr;
    if (_localPlayer && _localPlayer->Handle() == player) return _localPlayer.get();
    return _opponent && _opponent->Handle() == player ? _opponent.get() : nullptr;
}

sim::PlayerHandle SimViewService::GetLocalPlayerHandle() const
{
    return _localPlayer ? _localPlayer->Handle() : sim::PlayerHandle();
}

bool SimViewService::IsLocalPlayer(sim::PlayerHandle player) const
{
    return _localPlayer && player.IsValid() && _localPlayer->Handle() == player;
}

float SimViewService::GetMainSimElapsedTime() const
{
    return _timeStreams->GetMainSimElapsedTime();
}

float SimViewService::GetElapsedTimeAtCombatStart() const
{
    return _timeStreams->GetElapsedTimeAtCombatStart();
}

double SimViewService::MsSinceLastUpdate() const
{
    return _updateBuffer ? _updateBuffer->MsSinceLastSimFrameReceived() : -1;
}

bool SimViewService::FirstUpdateReceived() const
{
    return _updateBuffer && _updateBuffer->FirstSimFrameReceived();
}

std::uint32_t SimViewService::GetLastFrameReceived() const
{
    return _updateBuffer ? _updateBuffer->GetLastFrameReceived() : 0;
}
} // namespace battle
