#pragma once
// Runs the players and their lanes of enemies, from the start of the level to its end, and decides who wins.
//
// Against the computer, the battle is won when all enemies are gone, and lost if the kelto falls first. In a match, the
// last player standing wins; when time is up, both lanes switch to the sudden death script.
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoSimulation/HandleTable.h"
#include "KeltoSimulation/battle/BattleRecorder.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/units/LevelStatusEffects.h"
#include <memory>
#include <optional>
#include <stdexcept>

namespace data
{
struct EnemyWaveDataT;
struct LevelDataT;
} // namespace data

namespace sim
{
class LevelCombatInstance;
struct CombatStepTimestamp;
struct SentEnemy;

struct BattleStart
{
    std::string battleId;
    const AutoplayLog* autoLog = nullptr; // a recorded battle to replay
    std::optional<int> seed;              // if unset, a new one is chosen; a replay uses that of its log
};

class SimController final : public ITimeStreamSubscriber
{
  public:
    explicit SimController(ISimContext& context);
    ~SimController();

    // Sets up one player against the computer, or two against each other. Returns false if the level, its map or its
    // wave script can't be loaded. Call this once for each battle.
    bool Init(std::string_view levelId, GameMode mode, std::vector<std::unique_ptr<Player>> players);
    void Start(const BattleStart& start);
    void Restart(const BattleStart& start);
    void EndGame(BattleEndReason reason, const std::vector<PlayerHandle>& winners); // does nothing unless it is running

    SimControllerState GetState() const { return _state; }
    GameMode GetMode() const { return _mode; }
    const BattleEndData& GetGameEndData() const { return _endData; }

    // These throw if no level is loaded.
    const data::LevelDataT& GetLevelData() const { return There(_levelData); }
    const GameplayLevelData& GetGameplayLevelData() const { return _gameplayLevelData.value(); }
    LevelMap& GetLevelMap() const { return There(_map.get()); }
    LevelLogicEntity& GetLevelLogic() const { return There(_levelLogic.get()); }

    const std::vector<std::unique_ptr<Player>>& GetPlayers() const { return _players; }
    Player& GetPlayer(PlayerHandle player) const; // throws if there is no such player

    bool GetWaveStarted() const; // whether the first enemies are on their way
    int GetTotalEnemyCount(PlayerHandle player) const;
    std::optional<CombatStepTimestamp> TryGetAutoPlayInfo() const; // the current moment; empty in a match

    // Sends more enemies in the player's own lane, which uses up one of the player's charges. Refused in sudden death.
    bool RequestSendMore(PlayerHandle player);

    // Communication between the lanes.
    void OnOriginalCreepSpawn(EntityHandle creep, const data::EnemyWaveDataT& row) { _originalCreeps[creep] = &row; }
    const data::EnemyWaveDataT* GetOriginalCreepData(EntityHandle creep) const; // null if the opponent sent it
    void SendToOtherPlayers(const LevelCombatInstance& from, const std::shared_ptr<const SentEnemy>& enemy);
    void RewardOtherPlayers(const Player& player, const std::vector<Vec3>& positions, int pointsEach, bool ignoreCap,
                            data::DeploymentPointSource source);

  private:
    template <class Part>
    static Part& There(Part* part)
    {
        if (!part) throw std::logic_error("There is no level");
        return *part;
    }

    void ProcessTime(float dt) override;
    void Reset();
    void CheckSuddenDeath();
    void CheckGameOver();
    std::vector<PlayerHandle> GetLivingPlayers() const;
    LevelCombatInstance* FindLane(PlayerHandle player) const;

    ISimContext& _context;
    SimControllerState _state = SimControllerState::PreStart;
    GameMode _mode = GameMode::SinglePlayer;
    BattleEndData _endData;
    BattleRecorder _recorder;

    const data::LevelDataT* _levelData = nullptr;
    std::optional<GameplayLevelData> _gameplayLevelData;
    std::unique_ptr<LevelMap> _map;
    std::unique_ptr<LevelLogicEntity> _levelLogic;
    std::optional<LevelStatusEffects> _levelStatusEffects;
    std::vector<std::unique_ptr<Player>> _players;
    std::vector<std::string> _usedHeroIds;
    std::vector<std::unique_ptr<LevelCombatInstance>> _lanes; // one for each player
    HandleTable<EntityHandle, const data::EnemyWaveDataT*> _originalCreeps;
    bool _isSuddenDeath = false;
};
} // namespace sim
