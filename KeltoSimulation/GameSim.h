#pragma once
// Runs one battle for its host: the client on the device, or the server of a match.
//
//     GameSim sim(gameData, abTests, {.TimeSettings = *this});
//     const SimInitResultData battle = sim.Init({.levelId = level, .players = {{.playerId = me, .heroes = team}}});
//     sim.Start({.battleId = id}, [](const BattleEndData& end) { ... });
//     for (int due = clock.AdvanceAndGetTicks(frameMs); due > 0; due--) sim.Tick();
//
// Time only passes with ticks, and battles share no state. All calls are made on one thread, except PushInputFrame.
#include "KeltoSimulation/EnvSettings.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/SimController.h"
#include <functional>
#include <span>

class IHasAbDataConfig;

namespace sim
{
class ISimListener;

struct SimInitPlayerInfo
{
    std::string playerId;
    std::vector<HeroSnapshot> heroes;
    HostilityGroup hostilityGroup = HostilityGroup::PlayerGroupA;
    std::string aiLogicId = {}; // the logic of a computer player; empty for a person
};

struct SimInitData
{
    std::string levelId;
    int stars = 0; // the player's stars in the level; 0 until it is won
    GameMode mode = GameMode::SinglePlayer;
    std::vector<SimInitPlayerInfo> players;
};

struct SimInitResultPlayerData
{
    std::string playerId;
    int playerIndex = 0;
    std::string aiLogicId;
    PlayerHandle playerHandle;
    std::vector<HeroSnapshot> heroInfos; // with the progress that the level prescribes, if any
};

struct SimInitResultData
{
    bool success = false;
    std::vector<SimInitResultPlayerData> playerInitData;
};

class GameSim
{
  public:
    using EndCallback = std::function<void(const BattleEndData&)>;

    // `gameData`, `abTests` and `settings.TimeSettings` must outlive the simulation.
    GameSim(const IGameDataProvider& gameData, const IHasAbDataConfig& abTests, const EnvSettings& settings);
    ~GameSim();

    SimInitResultData Init(const SimInitData& data);

    // `onEnd` runs as the last step of the call that ends the battle, so it may restart or delete the simulation.
    void Start(const BattleStart& start, EndCallback onEnd);
    void Restart(const BattleStart& start, EndCallback onEnd);
    void ForceEndSim(BattleEndReason reason, const std::vector<PlayerHandle>& winners);

    void Tick();
    SimControllerState GetSimState() const;

    void PushInputFrame(std::span<const std::uint8_t> frame); // may be called from any thread
    void SubscribeToViewUpdates(PlayerHandle player, ISimListener& listener);

    ISimContext& GetContext() const;

  private:
    SimInitResultData SetUp(const SimInitData& data, int& stage);
    void FinalizeGameEnd();

    std::unique_ptr<SimContext> _context;
    HandleIds<PlayerHandle> _playerIds;
    EndCallback _onEnd;
};
} // namespace sim
