#pragma once
// The outcome of a battle for each player. The recorder returns it at the end, and the game server rewards it.
#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"
#include "KeltoRules/Handles.h"

namespace sim
{
enum class GameMode : std::int32_t
{
    SinglePlayer,
    PlayerVsPlayer
};

enum class BattleEndReason : std::int32_t
{
    Finished,
    Quit,
    Disconnected
};

struct PlayerLog
{
    PlayerHandle playerHandle;
    std::string playerId;
    bool won = false;
    int starsEarned = 0; // 0 to 3
    int heroDeaths = 0;
    int heroSells = 0;
    int heroDeploys = 0;
    int totalLevelEnemies = 0; // all enemies in the level's wave script, even the other lane's
    int enemiesKilled = 0;
    int enemiesLeaked = 0; // in a lost battle, the health that the kelto lost
    int cpSpent = 0;       // on deployments and boosts
    int abilityActivations = 0;
    int keltoHealth = 0;
    std::vector<HeroUniqueId> deployedHeroUniqueIds; // each hero once
};

struct BattleLog
{
    GameMode mode = GameMode::SinglePlayer;
    std::string levelId;
    std::string battleId;
    int durationInSecs = 0; // without the first 5 seconds
    bool startedAsAuto = false;
    bool tookOverAuto = false; // the player took over from the replay
    bool speedWasChanged = false;
    bool isTutorial = false;
    BattleEndReason endReason = BattleEndReason::Finished;
    std::vector<PlayerLog> playerLogs; // in the order of the battle's players
};
} // namespace sim
