#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/Logger.h"
#include "net/ServerCommunicator.h"
#include <algorithm>

using namespace gamemsg;

namespace net
{
Reply<StartBattleResponseT> ServerCommunicator::StartBattle(const Text& levelId, bool isAuto,
                                                            const HeroIds& heroUniqueIds)
{
    StartBattleRequestT request{.LevelId = levelId, .IsAuto = isAuto};
    const auto* gameData = ServicesManager::Get<AbGameDataService>();
    const auto level = gameData ? LevelUtility::GetGameplayLevelData(levelId.Str(), *gameData, true) : std::nullopt;
    if (!level || !level->LenderHeroesOnly()) request.HeroUniqueIds = HeroUniqueId::CreateStringList(heroUniqueIds);
    const Reply<StartBattleResponseT> reply = Ask(request);
    KeepTryingFrom(reply).Forget();
    return reply;
}

Task<> ServerCommunicator::KeepTryingFrom(Reply<StartBattleResponseT> start)
{
    co_await start;
    _retryNetworkErrorsInfinitely = true;
}

Reply<EndBattleResponseT> ServerCommunicator::EndBattle(const Text& battleId, const std::string& localPlayerId,
                                                        const sim::BattleLog& results)
{
    _retryNetworkErrorsInfinitely = false;
    const auto player = std::ranges::find(results.playerLogs, localPlayerId, &sim::PlayerLog::playerId);
    if (player == results.playerLogs.end())
    {
        std::string found;
        for (const sim::PlayerLog& other : results.playerLogs) found += other.playerId + ", ";
        Logger::Error("Failed to find local player id in battle log", Owner::Default,
                      {{"expected_id", localPlayerId}, {"found_ids", found}});
        auto reply = std::make_shared<EndBattleResponseT>();
        reply->Result = EndBattleResult::ErrorUnknownBattle;
        return DoneTask(std::move(reply));
    }

    BattlePerformanceInfoT performance{.Won = player->won,
                                       .KeltoHealth = player->keltoHealth,
                                       .HeroDeaths = player->heroDeaths,
                                       .HeroDeploys = player->heroDeploys,
                                       .HeroSells = player->heroSells,
                                       .DurationInSecs = results.durationInSecs,
                                       .Stars = player->starsEarned,
                                       .TotalEnemyCount = player->totalLevelEnemies,
                                       .EnemiesKilled = player->enemiesKilled,
                                       .EnemiesLeaked = player->enemiesLeaked,
                                       .AbilityActivations = player->abilityActivations};
    performance.DeployedHeroUniqueIds = HeroUniqueId::CreateStringList(player->deployedHeroUniqueIds);

    EndBattleRequestT request;
    request.BattleId = battleId;
    request.LevelId = results.levelId;
    request.PerformanceInfo = std::make_shared<BattlePerformanceInfoT>(std::move(performance));
    request.EndReason = static_cast<EndBattleReason>(results.endReason);
    request.IsTutorial = results.isTutorial;
    request.BattleType = static_cast<BattleType>(results.mode);
    request.SpeedWasChanged = results.speedWasChanged;
    request.StartedAsAuto = results.startedAsAuto;
    request.TookOverControl = results.tookOverAuto;
    return Ask(request);
}
} // namespace net
