#pragma once
// How a battle went, for each player: what the recorder hands out at its end and the game server gives rewards for.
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
    int totalLevelEnemies = 0; // that the level sends at this player
    int enemiesKilled = 0;
    int enemiesLeaked = 0; // of a lost battle: the health that the kelto lost
    int cpSpent = 0;       // on deployments and boosts
    int abilityActivations = 0;
    int keltoHealth = 0;
    std::vector<HeroUniqueId> deployedHeroUniqueIds; // each once
};

struct BattleLog
{
    GameMode mode = GameMode::SinglePlayer;
    std::string levelId;
    std::string battleId;
    int durationInSecs = 0; // less the first 5
    bool startedAsAuto = false;
    bool tookOverAuto = false; // the player ended the automatic play
    bool speedWasChanged = false;
    bool isTutorial = false;
    BattleEndReason endReason = BattleEndReason::Finished;
    std::vector<PlayerLog> playerLogs; // in the battle's order of players
};
} // namespace sim
