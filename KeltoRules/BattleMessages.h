#pragma once
// Converts the log of a match to the match server's message, and back.
//
//     end.Log = BuildNetMessageFromBattleLog<matchmsg::BattleLogT>(log);
//     const BattleLog log = BuildBattleLogFromNetMessage(*end.Log, [](PlayerHandle player) { return IdOf(player); });
#include "KeltoRules/BattleLog.h"
#include "KeltoRules/HeroMessages.h"

namespace sim
{
template <class Message>
std::shared_ptr<Message> BuildNetMessageFromBattleLog(const BattleLog& log)
{
    auto message = std::make_shared<Message>();
    message->LevelId = log.levelId;
    message->BattleId = log.battleId;
    message->Mode = static_cast<decltype(message->Mode)>(log.mode);
    message->Dur = log.durationInSecs;
    message->StartedAsAuto = log.startedAsAuto;
    message->TookOverControl = log.tookOverAuto;
    message->SpeedWasChanged = log.speedWasChanged;
    message->IsTutorial = log.isTutorial;
    message->EndReason = static_cast<decltype(message->EndReason)>(log.endReason);
    for (const PlayerLog& player : log.playerLogs)
    {
        using Record = typename std::remove_cvref_t<decltype(message->PlayerData)>::value_type::element_type;
        auto& data = *message->PlayerData.emplace_back(std::make_shared<Record>());
        data.PlayerHandle = player.playerHandle.GetId();
        data.Won = player.won;
        data.StarsEarned = player.starsEarned;
        data.HeroDeaths = player.heroDeaths;
        data.HeroSells = player.heroSells;
        data.HeroDeploys = player.heroDeploys;
        data.TotalLevelEnemies = player.totalLevelEnemies;
        data.EnemiesKilled = player.enemiesKilled;
        data.EnemiesLeaked = player.enemiesLeaked;
        data.AbilActivations = player.abilityActivations;
        data.KeltoHp = player.keltoHealth;
        data.DeployedHeroUniqueIds = HeroUniqueId::CreateStringList(player.deployedHeroUniqueIds);
        data.CpSpent = player.cpSpent;
    }
    return message;
}

// Converts a message to a log. Leaves out heroes whose id is refused; an unknown end reason counts as a normal end.
template <class Message, class F>
BattleLog BuildBattleLogFromNetMessage(const Message& message, F idOfPlayer)
{
    BattleLog log{.mode = static_cast<int>(message.Mode) == 0 ? GameMode::SinglePlayer : GameMode::PlayerVsPlayer,
                  .levelId = message.LevelId,
                  .battleId = message.BattleId,
                  .durationInSecs = message.Dur,
                  .startedAsAuto = message.StartedAsAuto,
                  .tookOverAuto = message.TookOverControl,
                  .speedWasChanged = message.SpeedWasChanged,
                  .isTutorial = message.IsTutorial};
    for (const BattleEndReason reason : {BattleEndReason::Quit, BattleEndReason::Disconnected})
        if (static_cast<int>(message.EndReason) == static_cast<int>(reason)) log.endReason = reason;
    for (const auto& data : message.PlayerData)
    {
        PlayerLog& player = log.playerLogs.emplace_back(PlayerLog{.playerHandle = PlayerHandle(data->PlayerHandle),
                                                                  .won = data->Won,
                                                                  .starsEarned = data->StarsEarned,
                                                                  .heroDeaths = data->HeroDeaths,
                                                                  .heroSells = data->HeroSells,
                                                                  .heroDeploys = data->HeroDeploys,
                                                                  .totalLevelEnemies = data->TotalLevelEnemies,
                                                                  .enemiesKilled = data->EnemiesKilled,
                                                                  .enemiesLeaked = data->EnemiesLeaked,
                                                                  .cpSpent = data->CpSpent,
                                                                  .abilityActivations = data->AbilActivations,
                                                                  .keltoHealth = data->KeltoHp});
        player.playerId = idOfPlayer(player.playerHandle);
        for (const Text& text : data->DeployedHeroUniqueIds)
            if (const auto id = ParseHeroUniqueId(text);
                id && std::find(player.deployedHeroUniqueIds.begin(), player.deployedHeroUniqueIds.end(), *id) ==
                          player.deployedHeroUniqueIds.end())
                player.deployedHeroUniqueIds.push_back(*id);
    }
    return log;
}
} // namespace sim
