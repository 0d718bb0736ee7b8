#include "KeltoSimulation/battle/SimController.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "KeltoRules/AutoPlayLog.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/SimRandom.h"
#include "KeltoSimulation/battle/AutoplaySystem.h"
#include "KeltoSimulation/battle/LevelCombatInstance.h"
#include "KeltoSimulation/battle/LevelLogicEntity.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/skills/AffectorSystem.h"
#include "KeltoSimulation/skills/SimulationProjectileSystem.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>
#include <cmath>

namespace sim
{
SimController::SimController(ISimContext& context) : _context(context), _recorder(context)
{
    context.GetTimeSystem().Subscribe(*this);
}

SimController::~SimController() = default;

bool SimController::Init(std::string_view levelId, GameMode mode, std::vector<std::unique_ptr<Player>> players)
{
    const AbGameDataProvider& abGameData = _context.GetAbGameDataFetcher();
    _mode = mode;
    _players = std::move(players);
    _levelData = abGameData.GetItem<SO_LevelData>(levelId);
    _gameplayLevelData = LevelUtility::GetGameplayLevelData(levelId, abGameData, true);
    if (!_levelData || !_gameplayLevelData) return false;

    const auto mapData = MapData::Load("mapdata-" + _gameplayLevelData->MapDataAsset(), _context.GetGameDataProvider());
    if (!mapData)
    {
        Logger::Warning("Failed to load map", Owner::Tag10, {}, ReportingMethod::LocalOnly);
        return false;
    }
    const std::string& script = _gameplayLevelData->LevelCombatId();
    if (abGameData.GetItemList<SO_LevelCombatControllerData>(script).empty())
    {
        Logger::Error("There is no such wave script", Owner::Tag10, {{"levelCombatId", script}});
        return false;
    }

    _map = std::make_unique<LevelMap>(_context, std::string(levelId), *mapData);
    _levelLogic = std::make_unique<LevelLogicEntity>(_context, *_gameplayLevelData, std::string(levelId));
    _levelLogic->PlaceTileObjects(*_map);
    _levelStatusEffects.emplace(_context, *_gameplayLevelData, _levelLogic->GetEntityHandle());
    for (const auto& player : _players)
    {
        using enum data::PvpPlayerRestrictionTypes;
        const auto side = mode == GameMode::SinglePlayer ? NONE : _lanes.empty() ? PLAYER_1 : PLAYER_2;
        _lanes.push_back(std::make_unique<LevelCombatInstance>(_context, *player, side));
        for (const auto& hero : player->GetAllHeroInfo())
        {
            const std::string& id = hero->GetIdentity().HeroInstance->Id;
            if (std::ranges::find(_usedHeroIds, id) == _usedHeroIds.end()) _usedHeroIds.push_back(id);
        }
    }
    return true;
}

void SimController::Start(const BattleStart& start)
{
    if (_state != SimControllerState::PreStart)
    {
        Logger::Warning("You tried to start a sim that is already started", Owner::Tag10, {},
                        ReportingMethod::LocalOnly);
        return;
    }
    _endData = {};
    _state = SimControllerState::Running;
    _context.SeedRandomizer(start.autoLog ? start.autoLog->randomizationSeed : start.seed);
    const int seed = _context.GetRandomizer().GetSeed();
    for (std::size_t i = 0; i < _lanes.size(); i++)
    {
        _lanes[i]->SeedBounties(static_cast<int>(static_cast<unsigned>(seed) + i));
        _lanes[i]->CombatStart(_gameplayLevelData->LevelCombatId(), _usedHeroIds);
    }
    _context.GetAutoplaySystem().Start(start.autoLog, seed);
    _recorder.StartLog(start.battleId, start.autoLog);
    LevelStartedEvent::Fire(_context.GetEventHub());
}

void SimController::Restart(const BattleStart& start)
{
    Reset();
    Start(start);
    LevelRestartedEvent::Fire(_context.GetEventHub());
    _context.GetEntitySystem().Sweep();
    _context.GetEventHub().ForgetVacancies();
}

void SimController::Reset()
{
    _context.GetProjSystem().DestroyAllProjectiles();
    _context.GetAffectorSystem().DestroyAllAffectors();
    for (const auto& lane : _lanes) lane->Dispose(true);
    for (const auto& player : _players) player->Reset();
    if (_levelLogic) _levelLogic->Reset();
    _isSuddenDeath = false;
    _state = SimControllerState::PreStart;
}

// In the tick in which the battle ends, its lanes are still updated.
void SimController::ProcessTime(float dt)
{
    if (_mode == GameMode::PlayerVsPlayer) CheckSuddenDeath();
    if (_state == SimControllerState::PreStart) return;
    if (_state == SimControllerState::Running)
    {
        for (const auto& player : _players) player->Update(dt);
        CheckGameOver();
    }
    for (const auto& lane : _lanes) lane->Update(dt);
}

// The end

void SimController::CheckSuddenDeath()
{
    const auto elapsed = _context.GetTimeSystem().GetTimeSinceCombatStart();
    if (_isSuddenDeath || !elapsed || *elapsed < static_cast<float>(_gameplayLevelData->MatchSeconds())) return;
    _isSuddenDeath = true;
    for (const auto& lane : _lanes) lane->CombatStart(_gameplayLevelData->SuddenDeathLevelCombatId(), _usedHeroIds);
}

std::vector<PlayerHandle> SimController::GetLivingPlayers() const
{
    std::vector<PlayerHandle> living;
    for (const auto& player : _players)
        if (!player->IsDead()) living.push_back(player->GetPlayerHandle());
    return living;
}

void SimController::CheckGameOver()
{
    const auto isDead = [](const auto& player) { return player->IsDead(); };
    if (_mode == GameMode::PlayerVsPlayer)
    {
        if (std::ranges::any_of(_players, isDead)) EndGame(BattleEndReason::Finished, GetLivingPlayers());
        return;
    }
    // A cleared level is won, even if the kelto falls in the same tick.
    if (std::ranges::all_of(_lanes, [](const auto& lane) { return lane->AllEnemiesAreGone(); }))
        EndGame(BattleEndReason::Finished, {_players.at(0)->GetPlayerHandle()});
    else if (isDead(_players.at(0)))
        EndGame(BattleEndReason::Finished, {});
}

void SimController::EndGame(BattleEndReason reason, const std::vector<PlayerHandle>& winners)
{
    if (_state != SimControllerState::Running) return;
    _state = SimControllerState::GameOver;
    _endData = {_recorder.CompleteLog(winners, reason), _context.GetAutoplaySystem().GetLog()};
    SimEndEvent::Fire(_context.GetEventHub());
}

// Players and lanes

Player& SimController::GetPlayer(PlayerHandle handle) const
{
    for (const auto& player : _players)
        if (player->GetPlayerHandle() == handle) return *player;
    throw std::out_of_range("There is no such player");
}

bool SimController::GetWaveStarted() const
{
    return !_lanes.empty() && _lanes[0]->HasStarted();
}

int SimController::GetTotalEnemyCount(PlayerHandle player) const
{
    const LevelCombatInstance* lane = FindLane(player);
    return lane ? lane->GetTotalEnemyCount() : 0;
}

LevelCombatInstance* SimController::FindLane(PlayerHandle player) const
{
    for (const auto& lane : _lanes)
        if (lane->GetPlayer().GetPlayerHandle() == player) return lane.get();
    return nullptr;
}

std::optional<CombatStepTimestamp> SimController::TryGetAutoPlayInfo() const
{
    if (_lanes.size() != 1) return {};
    return CombatStepTimestamp{_lanes[0]->GetCurStepId(), ToInteger(_lanes[0]->GetTimeElapsedOnCurrentStep() * 1000)};
}

bool SimController::RequestSendMore(PlayerHandle player)
{
    LevelCombatInstance* lane = FindLane(player);
    if (!lane || !lane->AllowsSendMoreRequests() || !lane->GetPlayer().TrySendMore()) return false;
    lane->RequestSendMore();
    return true;
}

void SimController::SendToOtherPlayers(const LevelCombatInstance& from, const std::shared_ptr<const SentEnemy>& enemy)
{
    for (const auto& lane : _lanes)
        if (lane.get() != &from) lane->ExternalSpawn(enemy);
}

const data::EnemyWaveDataT* SimController::GetOriginalCreepData(EntityHandle creep) const
{
    const auto* row = _originalCreeps.Find(creep);
    return row ? *row : nullptr;
}

void SimController::RewardOtherPlayers(const Player& player, const std::vector<Vec3>& positions, int pointsEach,
                                       bool ignoreCap, data::DeploymentPointSource source)
{
    for (const auto& other : _players)
    {
        if (other.get() == &player) continue;
        CombatCurrency& currency = other->GetCurrency();
        for (const Vec3 position : positions) currency.AnimateAddedCurrency(pointsEach, position, source, ignoreCap);
        currency.FireCurrencyRewardEventOnDelay(source, pointsEach * static_cast<int>(positions.size()));
    }
}
} // namespace sim
