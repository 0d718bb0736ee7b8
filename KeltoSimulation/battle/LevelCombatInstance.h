#pragma once
// A player's lane: the enemies that a wave script sends, step by step, and how many of them are left.
//
// A step spawns a wave, waits or starts a round. The next one begins when the step is done and its condition is met.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/WaveSpawnAnalysis.h"
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/time/Ticker.h"
#include "ZorvikCore/PcgRandom.h"
#include "ZorvikCore/Places.h"
#include "ZorvikCore/PriorityQueue.h"
#include <memory>

namespace sim
{
class PvpExpansions;
struct SentEnemy;

class LevelCombatInstance : public HubListener
{
  public:
    // `side` is the player's side in a match: the lane spawns no enemies on paths of the other side.
    LevelCombatInstance(ISimContext& context, Player& player, data::PvpPlayerRestrictionTypes side);
    ~LevelCombatInstance();

    void SeedBounties(int seed);

    // Starts a script; if there is no such script, returns false, and the current one goes on. Starting the level's own
    // script removes the lane's enemies; other scripts leave them.
    bool CombatStart(const std::string& levelCombatId, const std::vector<std::string>& heroIds);
    void Dispose(bool destroyCreeps);
    void Update(float dt);

    Player& GetPlayer() const { return _player; }
    bool HasStarted() const { return _state == State::RunningSteps || _state == State::AllEnemiesGone; }
    bool AllEnemiesAreGone() const { return _state == State::AllEnemiesGone; } // and no more will come
    int GetTotalEnemyCount() const { return _waves.totalCount; }
    const std::string& GetCurStepId() const; // "PRE_SPAWN_STEP" before the first
    float GetTimeElapsedOnCurrentStep() const { return _timeOnStep; }
    float GetCombatTime() const { return _combatTime; } // since the first step began, including sudden death

    // The player may request more enemies until sudden death. They come one wave after the other.
    bool AllowsSendMoreRequests() const { return _allowsSendMoreRequests; }
    void RequestSendMore() { _sendMoreRequests++; }

    // Adds an enemy that isn't in the script: one of this lane, or one sent by another player. Only for matches: such
    // enemies aren't in the total, so a level would end too early, or never.
    void ForceSpawn(const data::EnemyWaveDataT& row);
    void ExternalSpawn(std::shared_ptr<const SentEnemy> enemy);

  private:
    enum class State
    {
        Inactive,
        PreSpawn, // time to deploy the first heroes
        RunningSteps,
        AllEnemiesGone
    };

    struct SpawnTime : Tickable
    {
        const data::EnemyWaveDataT* row;
    };

    struct ExternalSpawnTime : Tickable
    {
        std::shared_ptr<const SentEnemy> enemy;
    };

    // The enemy that is just entering play.
    struct Spawning
    {
        const CreepUnit* creep = nullptr;
        const data::EnemyWaveDataT* original = nullptr; // null for an enemy sent by the opponent
    };

    void AdvanceCombat(float dt);
    bool SpawnDue(float dt);
    void SpawnDueExternal(float dt);
    void SendMore(float dt);
    void CompleteAction();
    bool MayGoOn() const;
    void NextStep();
    void RestartWave();
    bool Spawn(const data::EnemyWaveDataT& row, const SentEnemy* sent = nullptr);
    void CountAsGone(const data::EnemyWaveDataT& row);
    bool IsMine(const Path& path) const;
    void ReportSpawnFailure(const data::EnemyWaveDataT& row, const char* reason) const;
    void RecalculatePercentDamagedDead();

    void StartRound(float duration);
    void AdvanceRound(float dt);
    void EndRound();

    void HandleEntityEnteredPlay(EntityHandle entity);
    void HandleUnitWillBeDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle killer);
    void OnEnemyKilled(const CreepUnit& creep, const data::EnemyWaveDataT& row, SkillContextHandle killer);

    ISimContext& _context;
    Player& _player;
    const data::PvpPlayerRestrictionTypes _side;
    PcgRandom _random{0};
    State _state = State::Inactive;

    std::vector<const data::LevelCombatControllerDataT*> _steps;
    std::size_t _nextStep = 0;
    const data::LevelCombatControllerDataT* _currentStep = nullptr; // still points to the last step after the end
    std::string _restartStepId;
    bool _hasRestartWave = false;
    bool _actionIsComplete = false;
    float _combatTime = 0; // seconds, as all times here
    float _timeOnStep = 0;
    float _timeSinceCompletion = 0;

    WaveSpawnAnalysis::CombatControllerEnemies _waves;
    PriorityQueue<SpawnTime> _spawnTimes;
    PriorityQueue<ExternalSpawnTime> _externalSpawnTimes;
    Spawning _spawning;
    PlaceSet<EntityHandle> _livingEnemies;
    int _spawnedCount = 0;
    int _deadCount = 0;
    int _lostCount = 0; // enemies that could not be spawned
    int _deadOfStep = 0;
    float _percentDead = 0; // 0 to 1
    float _percentDamaged = 0;

    bool _roundIsActive = false;
    float _roundTimeLeft = 0;
    float _sendMoreCutOff = 0; // seconds before the end of a round at which SendMoreEnableChangingEvent fires

    std::unique_ptr<PvpExpansions> _expansions; // null outside matches
    bool _allowsSendMoreRequests = false;
    int _sendMoreRequests = 0;
    float _sendMoreCooldown = 0;
};
} // namespace sim
