#pragma once
// The referee: players and their lanes of enemies, from the start of the level to its end.
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoRules/BattleEnums.h"
#include "KeltoSimulation/Forward.h"
#include "KeltoSimulation/battle/BattleRecorder.h"
#include <memory>
#include <optional>

namespace data
{
struct LevelDataT;
}

namespace sim
{
struct BattleStart
{
    std::string battleId;
    const AutoplayLog* autoLog = nullptr; // a recorded battle to play again
    std::optional<int> seed;              // else a new one
};

class SimController
{
  public:
    explicit SimController(ISimContext& context);

    // One player against the computer, or two against each other. False when there is no such battlefield.
    bool Init(std::string_view levelId, GameMode mode, std::vector<std::unique_ptr<Player>> players);
    void Start(const BattleStart& start);
    void Restart(const BattleStart& start);
    void EndGame(BattleEndReason reason, const std::vector<PlayerHandle>& winners); // if it runs

    SimControllerState GetState() const;
    GameMode GetMode() const;
    const BattleEndData& GetGameEndData() const;

    const data::LevelDataT& GetLevelData() const;
    const GameplayLevelData& GetGameplayLevelData() const;
    LevelMap& GetLevelMap() const;
    LevelLogicEntity& GetLevelLogic() const;

    const std::vector<std::unique_ptr<Player>>& GetPlayers() const;
    Player& GetPlayer(PlayerHandle player) const; // throws where there is none

    bool GetWaveStarted() const; // the first enemies are on their way
    bool RequestSendMore(PlayerHandle player);
};
} // namespace sim
