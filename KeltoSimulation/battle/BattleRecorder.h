#pragma once
// What remains of a battle when it is over.
#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"
#include "KeltoRules/Handles.h"
#include <string>
#include <vector>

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
    int totalLevelEnemies = 0; // that the player's lane spawns
    int enemiesKilled = 0;
    int enemiesLeaked = 0;
    int cpSpent = 0;
    int abilityActivations = 0;
    int keltoHealth = 0;
    std::vector<HeroUniqueId> deployedHeroUniqueIds; // each once
};

struct BattleLog
{
    GameMode mode{};
    std::string levelId;
    std::string battleId;
    int durationInSecs = 0;
    bool startedAsAuto = false;
    bool tookOverAuto = false;
    bool speedWasChanged = false;
    bool isTutorial = false;
    BattleEndReason endReason{};
    std::vector<PlayerLog> playerLogs;
};

struct BattleEndData
{
    BattleLog battleLog;
};
} // namespace sim
