#include "KeltoSimulation/battle/LevelCombatInstance.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/PvpExpansions.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "KeltoSimulation/units/UnitFactory.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"

namespace sim
{
using data::LevelCombatControllerAction;
using data::LevelCombatControllerConditionType;

static constexpr float preSpawnDuration = 5;
static constexpr float sendMoreInterval = 0.3f;

LevelCombatInstance::LevelCombatInstance(ISimContext& context, Player& player, data::PvpPlayerRestrictionTypes side)
    : _context(context), _player(player), _side(side)
{
    EntityEnteredPlay::RegisterListener<&LevelCombatInstance::HandleEntityEnteredPlay>(context.GetEventHub(), this);
}

LevelCombatInstance::~LevelCombatInstance() = default;

void LevelCombatInstance::SeedBounties(int seed)
{
    _random = PcgRandom(seed);
}

bool LevelCombatInstance::CombatStart(const std::string& levelCombatId, const std::vector<std::string>& heroIds)
{
    const AbGameDataProvider& abGameData = _context.GetAbGameDataFetcher();
    auto steps = abGameData.GetItemList<SO_LevelCombatControllerData>(levelCombatId);
    if (steps.empty())
    {
        Logger::Error("There is no such wave script", Owner::Tag10, {{"levelCombatId", levelCombatId}});
        return false;
    }

    const SimController& controller = _context.GetSimController();
    const GameplayLevelData& level = controller.GetGameplayLevelData();
    const bool isOwnScript = levelCombatId == level.LevelCombatId();
    Dispose(isOwnScript);
    _allowsSendMoreRequests = isOwnScript;
    if (isOwnScript) _combatTime = 0;
    if (controller.GetMode() == GameMode::PlayerVsPlayer)
        _expansions = std::make_unique<PvpExpansions>(_context, *this);
    _steps = std::move(steps);
    _nextStep = 0;
    _currentStep = nullptr;
    _hasRestartWave = WaveSpawnAnalysis::CombatControllerHasRestartWave(abGameData, levelCombatId);
    _waves = WaveSpawnAnalysis::GetEnemiesUsedInCombatController(
        _context.GetGameDataProvider(), abGameData, controller.GetLevelMap().GetLvlId(), levelCombatId, heroIds);
    _spawnedCount = _deadCount = _lostCount = _deadOfStep = 0;
    _timeOnStep = 0;
    _state = isOwnScript && !level.WaveStartsImmediately() ? State::PreSpawn : State::RunningSteps;
    UnitWillBeDestroyedEvent::RegisterListener<&LevelCombatInstance::HandleUnitWillBeDestroyed>(_context.GetEventHub(),
                                                                                                this);
    CombatControllerStarted::Fire(_context.GetEventHub(), levelCombatId, _player.GetPlayerHandle());
    return true;
}

void LevelCombatInstance::Dispose(bool destroyCreeps)
{
    if (destroyCreeps)
    {
        for (const EntityHandle handle : std::vector<EntityHandle>(_livingEnemies.begin(), _livingEnemies.end()))
            if (CreepUnit* creep = _context.GetEntitySystem().GetActiveEntity<CreepUnit>(handle))
                creep->Destroy(DestroyType::Cleanup);
        _livingEnemies.Clear();
    }
    _state = State::Inactive;
    _spawnTimes.Clear();
    _externalSpawnTimes.Clear();
    _expansions.reset();
    _allowsSendMoreRequests = false;
    _sendMoreRequests = 0;
    _sendMoreCooldown = 0;
    _roundIsActive = false;
    UnitWillBeDestroyedEvent::UnregisterListener<&LevelCombatInstance::HandleUnitWillBeDestroyed>(
        _context.GetEventHub(), this);
}

const std::string& LevelCombatInstance::GetCurStepId() const
{
    static const std::string preSpawnStep = "PRE_SPAWN_STEP";
    return HasStarted() && _currentStep ? _currentStep->StepId.Str() : preSpawnStep;
}

void LevelCombatInstance::Update(float dt)
{
    if (_state == State::Inactive) return;
    _timeOnStep += dt;
    if (HasStarted()) _combatTime += dt;
    if (_state == State::PreSpawn)
    {
        if (_timeOnStep >= preSpawnDuration) _state = State::RunningSteps;
        return;
    }
    if (_state == State::RunningSteps)
    {
        AdvanceCombat(dt);
        RecalculatePercentDamagedDead();
        if (!_hasRestartWave && _deadCount + _lostCount == _waves.totalCount) _state = State::AllEnemiesGone;
    }
    SendMore(dt);
}

void LevelCombatInstance::SendMore(float dt)
{
    if (_sendMoreRequests == 0) return;
    if (_sendMoreCooldown > 0)
    {
        _sendMoreCooldown -= dt;
        return;
    }
    _sendMoreRequests--;
    _sendMoreCooldown = sendMoreInterval;
    if (_expansions) _expansions->OnTrySendMore();
}

// The script

void LevelCombatInstance::AdvanceCombat(float dt)
{
    if (_actionIsComplete) _timeSinceCompletion += dt;
    if (_roundIsActive) AdvanceRound(dt);
    const bool restart = SpawnDue(dt);
    SpawnDueExternal(dt);
    if (restart) return RestartWave();
    if (_currentStep && !_actionIsComplete) CompleteAction();
    if (_nextStep < _steps.size() && (!_currentStep || MayGoOn())) NextStep();
}

// Spawns the enemies that are due. Returns whether the step restarts.
bool LevelCombatInstance::SpawnDue(float dt)
{
    for (SpawnTime& spawn : _spawnTimes) spawn.timeLeft -= dt;
    bool restart = false;
    while (!_spawnTimes.Empty() && _spawnTimes.Peek().timeLeft <= 0)
    {
        const data::EnemyWaveDataT& row = *_spawnTimes.Dequeue().row;
        if (!Spawn(row) && !row.UnitSpawned.Str().empty()) CountAsGone(row);
        restart |= row.RestartWave;
    }
    return restart;
}

// Counts an enemy that couldn't be spawned as dead. In a match, one that belongs to the other lane only counts there.
void LevelCombatInstance::CountAsGone(const data::EnemyWaveDataT& row)
{
    const Path* path = _context.GetSimController().GetLevelMap().TryGetPathById(row.SpawnPath);
    if (_context.GetSimController().GetMode() == GameMode::PlayerVsPlayer && path && !IsMine(*path)) return;
    _lostCount++;
    _deadOfStep++;
}

bool LevelCombatInstance::IsMine(const Path& path) const
{
    const auto side = path.Data->PvpPlayerRestrictionType;
    return side == data::PvpPlayerRestrictionTypes::NONE || side == _side;
}

void LevelCombatInstance::SpawnDueExternal(float dt)
{
    for (ExternalSpawnTime& spawn : _externalSpawnTimes) spawn.timeLeft -= dt;
    while (!_externalSpawnTimes.Empty() && _externalSpawnTimes.Peek().timeLeft <= 0)
    {
        const auto enemy = _externalSpawnTimes.Dequeue().enemy;
        Spawn(enemy->row, enemy.get());
    }
}

void LevelCombatInstance::ForceSpawn(const data::EnemyWaveDataT& row)
{
    _spawnTimes.Enqueue({{row.SpawnTime}, &row});
}

void LevelCombatInstance::ExternalSpawn(std::shared_ptr<const SentEnemy> enemy)
{
    ExternalSpawnQueuedEvent::Fire(_context.GetEventHub(), _player.GetPlayerHandle(), enemy->row.UnitSpawned);
    const float time = enemy->row.SpawnTime;
    _externalSpawnTimes.Enqueue({{time}, std::move(enemy)});
}

void LevelCombatInstance::CompleteAction()
{
    switch (_currentStep->Action)
    {
    case LevelCombatControllerAction::SpawnWave: _actionIsComplete = _spawnTimes.Empty(); break;
    case LevelCombatControllerAction::Wait: _actionIsComplete = true; break;
    case LevelCombatControllerAction::StartRound:
        StartRound(_currentStep->ConditionValue);
        _actionIsComplete = true;
        break;
    default: break; // a step with any other action ends the script
    }
}

bool LevelCombatInstance::MayGoOn() const
{
    if (!_actionIsComplete) return false;
    if (_currentStep->Action == LevelCombatControllerAction::StartRound) return true;
    const float value = _currentStep->ConditionValue;
    switch (_currentStep->ConditionType)
    {
    case LevelCombatControllerConditionType::Duration: return _timeSinceCompletion >= value;
    case LevelCombatControllerConditionType::PercentDead: return _percentDead >= value / 100;
    case LevelCombatControllerConditionType::PercentDamaged: return _percentDamaged >= value / 100;
    case LevelCombatControllerConditionType::AllDead: return _spawnTimes.Empty();
    default: return true;
    }
}

void LevelCombatInstance::NextStep()
{
    _deadOfStep = 0;
    _percentDead = _percentDamaged = 0;
    _timeOnStep = _timeSinceCompletion = 0;
    _actionIsComplete = false;
    _currentStep = _steps[_nextStep++];
    CombatStepAdvancedEvent::Fire(_context.GetEventHub(), *_currentStep, static_cast<int>(_steps.size() - _nextStep),
                                  _currentStep->StepId, _player.GetPlayerHandle());
    if (_expansions) _expansions->OnCombatStepAdvanced(*_currentStep);

    const auto wave = _waves.wavesByStepId.find(_currentStep->StepId.Str());
    if (_currentStep->Action != LevelCombatControllerAction::SpawnWave || wave == _waves.wavesByStepId.end()) return;
    for (const data::EnemyWaveDataT* row : wave->second)
    {
        if (row->RestartWave) _restartStepId = _currentStep->StepId;
        if (row->RestartWave || !row->UnitSpawned.Str().empty()) _spawnTimes.Enqueue({{row->SpawnTime}, row});
    }
}

// Makes the step restart in the next update. Enemies on the map and queued ones stay.
void LevelCombatInstance::RestartWave()
{
    _currentStep = nullptr;
    for (_nextStep = 0; _nextStep < _steps.size(); _nextStep++)
        if (_steps[_nextStep]->StepId == _restartStepId) return;
}

void LevelCombatInstance::RecalculatePercentDamagedDead()
{
    const auto wave = _currentStep ? _waves.wavesByStepId.find(_currentStep->StepId.Str()) : _waves.wavesByStepId.end();
    if (wave == _waves.wavesByStepId.end()) return;
    if (wave->second.empty())
    {
        _percentDead = _percentDamaged = 1;
        return;
    }
    float health = 0;
    for (const EntityHandle handle : _livingEnemies)
        if (const CreepUnit* creep = _context.GetEntitySystem().GetActiveEntity<CreepUnit>(handle))
            health += creep->GetCurrentPercentHealth();
    const auto count = static_cast<float>(wave->second.size());
    _percentDead = static_cast<float>(_deadOfStep) / count;
    _percentDamaged = 1 - (health + static_cast<float>(_waves.totalCount - _spawnedCount - _lostCount)) / count;
    if (health > 0 || !_spawnTimes.Empty()) return;
    // No enemy is left. Later steps may wait for a share of 1, which rows without an enemy would prevent. In a match,
    // the other lane's enemies must die too.
    _percentDamaged = 1;
    if (_side == data::PvpPlayerRestrictionTypes::NONE) _percentDead = 1;
}

// Enemies

void LevelCombatInstance::ReportSpawnFailure(const data::EnemyWaveDataT& row, const char* reason) const
{
    Logger::Error("Spawn Failure", Owner::Tag10,
                  {{"Reason", reason},
                   {"level", _context.GetSimController().GetLevelMap().GetLvlId()},
                   {"wave", row.EnemyWaveDataId},
                   {"unit", row.UnitSpawned},
                   {"pathEnum", ToText(row.SpawnPath)}});
}

bool LevelCombatInstance::Spawn(const data::EnemyWaveDataT& row, const SentEnemy* sent)
try
{
    SimController& controller = _context.GetSimController();
    const Path* path = controller.GetLevelMap().TryGetPathById(row.SpawnPath);
    if (!path)
    {
        ReportSpawnFailure(row, "No matching path");
        return false;
    }
    if (!IsMine(*path))
    {
        Logger::Verbose(
            "Spawn Ignored", Owner::Tag10,
            {{"Reason", "Player Restriction"}, {"restriction", ToText(path->Data->PvpPlayerRestrictionType)}});
        return false;
    }
    const auto* enemy = _context.GetGameDataProvider().GetItem<SO_EnemyData>(row.UnitSpawned);
    if (!enemy)
    {
        ReportSpawnFailure(row, "No Enemy Data");
        return false;
    }

    const int level = std::max(1, controller.GetGameplayLevelData().SpawnLevel() + row.SpawnLevelOffset);
    const HostilityGroup team = _player.GetHostility() == HostilityGroup::PlayerGroupA ? HostilityGroup::EnemyGroupA
                                                                                       : HostilityGroup::EnemyGroupB;
    std::unique_ptr<CreepUnit> built =
        _context.GetUnitFactory().BuildStandardEnemy(team, *enemy, static_cast<std::uint32_t>(level));
    if (!built) return false;
    CreepUnit& creep = *built;
    _spawning = {&creep, sent ? nullptr : &row};
    creep.SpawnOnPath({.path = *path,
                       .targetPlayer = _player.GetPlayerHandle(),
                       .stallTime = row.StallTime,
                       .useStallAnim = row.UseStallAnim,
                       .showIncomingTooltip = row.FiresIncomingEnemyTooltip,
                       .bounty = _random.Next(row.BountyMin, std::max(row.BountyMin, row.BountyMax)),
                       .creepBuffId1 = row.CreepBuffId1,
                       .creepBuffId2 = row.CreepBuffId2,
                       .otherStartingStatusIds = sent ? sent->startingStatusIds : std::vector<std::string>()});
    _context.GetEntitySystem().Keep(std::move(built));
    EnemySpawnedEvent::Fire(_context.GetEventHub(), creep, static_cast<int>(_spawnTimes.Count()), sent);
    if (_expansions) _expansions->OnCreepSpawn(creep);
    return true;
}
catch (const std::exception& fault) // bad game data, which may be newer than the game
{
    _spawning = {};
    ReportSpawnFailure(row, fault.what());
    return false;
}

// An enemy that is killed as it enters play counts as defeated.
void LevelCombatInstance::HandleEntityEnteredPlay(EntityHandle entity)
{
    if (!_spawning.creep || _context.GetEntitySystem().GetActiveEntity(entity) != _spawning.creep) return;
    _spawnedCount++;
    _livingEnemies.Add(entity);
    if (_spawning.original) _context.GetSimController().OnOriginalCreepSpawn(entity, *_spawning.original);
    _spawning = {};
}

void LevelCombatInstance::HandleUnitWillBeDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle killer)
{
    const bool wasMine = _livingEnemies.Remove(unit);
    const CreepUnit* creep = _context.GetEntitySystem().GetActiveEntity<CreepUnit>(unit);
    if (!creep) return;
    if (_expansions && type == DestroyType::Leaked) _expansions->OnEnemyLeaked(*creep);
    const data::EnemyWaveDataT* row = _context.GetSimController().GetOriginalCreepData(unit);
    if (!row) return;
    if (wasMine) _deadCount++;
    if (_currentStep && row->EnemyWaveDataId == _currentStep->WaveData) _deadOfStep++; // also the other lane's enemies
    if (type == DestroyType::KilledInCombat) OnEnemyKilled(*creep, *row, killer);
}

// A kill counts for the player whose hero did it, even with a burn that outlasts the hero.
void LevelCombatInstance::OnEnemyKilled(const CreepUnit& creep, const data::EnemyWaveDataT& row,
                                        SkillContextHandle killer)
{
    if (!killer.IsValid()) return;
    const SkillContextBase* skill = _context.GetSkillContextSystem().GetActiveContext(killer);
    if (!skill) return;
    const EntitySystem& entities = _context.GetEntitySystem();
    const EntityHandle source = skill->GetHostSkillSourceHandle();
    const HeroIdentity* by = entities.TryGetEntityInfo(source);
    if (!by || by->OwningPlayer != &_player) return;
    _player.GetCurrency().GainCurrency(creep.GetSpawn().bounty);
    const HeroUnit* hero = entities.GetActiveEntity<HeroUnit>(source);
    if (_expansions && hero) _expansions->OnEnemyKilled(creep, row, *hero);
}

// Rounds of matches

void LevelCombatInstance::StartRound(float duration)
{
    RoundStartEvent::Fire(_context.GetEventHub(), _player.GetPlayerHandle(), duration);
    _roundTimeLeft = duration;
    _sendMoreCutOff = Constants(_context.GetGameDataProvider()).GetPvpRoundEndSendMoreDisable();
    _roundIsActive = true;
}

void LevelCombatInstance::AdvanceRound(float dt)
{
    const float previous = std::exchange(_roundTimeLeft, _roundTimeLeft - dt);
    if (previous > _sendMoreCutOff && _roundTimeLeft < _sendMoreCutOff)
        SendMoreEnableChangingEvent::Fire(_context.GetEventHub(), _player.GetPlayerHandle(), false, _roundTimeLeft);
    if (_roundTimeLeft <= 0) EndRound();
}

// Ends the round. The opponent gets a point for each enemy that is left.
void LevelCombatInstance::EndRound()
{
    _roundIsActive = false;
    const auto creeps = _context.GetScratchLists().Take<CreepUnit*>();
    const auto handles = _context.GetScratchLists().Take<EntityHandle>();
    _context.GetEntitySystem().GetActiveEntities(*creeps);
    std::vector<Vec3> positions;
    for (const CreepUnit* creep : *creeps)
    {
        if (!_livingEnemies.Contains(creep->GetEntityHandle())) continue;
        handles->push_back(creep->GetEntityHandle());
        positions.push_back(creep->GetPosition());
    }
    _context.GetSimController().RewardOtherPlayers(_player, positions, 1, true, data::DeploymentPointSource::UnitWiped);
    SendMoreEnableChangingEvent::Fire(_context.GetEventHub(), _player.GetPlayerHandle(), false, 0);
    _context.GetCombatManager().WipeEnemies(*handles);
    _externalSpawnTimes.Clear();
    _livingEnemies.Clear();
}
} // namespace sim
