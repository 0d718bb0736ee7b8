#include "KeltoSimulation/battle/PvpExpansions.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/WaveSpawnAnalysis.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/matches_generated.h"
#include "KeltoRules/LevelCombatUtility.h"
#include "KeltoSimulation/DataSets.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/LevelCombatInstance.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"

namespace sim
{
PvpExpansions::PvpExpansions(ISimContext& context, LevelCombatInstance& lane) : _context(context), _lane(lane)
{
    HeroSummonStateChangedEvent::RegisterListener<&PvpExpansions::HandleHeroSummonStateChanged>(context.GetEventHub(),
                                                                                                this);
}

// More enemies in the player's own lane

void PvpExpansions::OnCombatStepAdvanced(const data::LevelCombatControllerDataT& step)
{
    const auto side = static_cast<std::size_t>(_lane.GetPlayer().GetPlayerIndex());
    if (side < step.SendMoreWaveDatas.size() && !step.SendMoreWaveDatas[side].Str().empty())
        _sendMoreWave = step.SendMoreWaveDatas[side];
}

void PvpExpansions::OnTrySendMore() const
{
    const auto* wave = _context.GetGameDataProvider().GetItem<SO_EnemyWaveData>(_sendMoreWave);
    if (!wave) return;
    for (const data::EnemyWaveDataT& row : *wave) _lane.ForceSpawn(row);
}

// Enemies for the other lane

void PvpExpansions::OnEnemyKilled(const CreepUnit& creep, const data::EnemyWaveDataT& row, const HeroUnit& killer) const
{
    const auto& gameData = _context.GetGameDataProvider();
    const auto* sent = gameData.GetItem<SO_PvpKillSentEnemyData>(creep.GetDataId());
    const int index = static_cast<int>(killer.GetElement()) - static_cast<int>(data::ElementSystemTypes::Fire);
    if (!sent || index < 0 || index >= static_cast<int>(sent->Spawns.size())) return;
    SentEnemy enemy{.startingStatusIds = {sent->StatusEffect}};
    enemy.row.UnitSpawned = sent->Spawns[static_cast<std::size_t>(index)];
    enemy.row.CreepBuffId1 = row.CreepBuffId1;
    enemy.row.CreepBuffId2 = row.CreepBuffId2;
    enemy.row.SpawnLevelOffset = row.SpawnLevelOffset;
    // The killed enemy decides the path: a flying one leads to a flying path, even if the sent enemy can't fly.
    Send(std::move(enemy), creep.GetEnemyData());
}

void PvpExpansions::HandleHeroSummonStateChanged(PlayerHero& hero, bool, HeroSummonCause cause)
{
    const HeroIdentity& who = hero.GetIdentity();
    if (cause != HeroSummonCause::Deployed || who.OwningPlayer != &_lane.GetPlayer()) return;
    const auto& gameData = _context.GetGameDataProvider();
    const auto* sent = WaveSpawnAnalysis::CalculateHeroDeploySentEnemy(gameData, *who.HeroData);
    if (!sent || sent->PvpWave.Str().empty()) return;
    for (const auto* row : _context.GetAbGameDataFetcher().GetItemList<SO_EnemyWaveData>(sent->PvpWave))
        if (const auto* enemyData = gameData.GetItem<SO_EnemyData>(row->UnitSpawned)) Send({.row = *row}, *enemyData);
}

void PvpExpansions::Send(SentEnemy enemy, const data::EnemyDataT& enemyData) const
{
    using enum data::PathEnum;
    const bool isFirst = _lane.GetPlayer().GetPlayerIndex() == 0;
    if (enemyData.AirGroundType == data::AirGroundTypes::Aerial)
        enemy.row.SpawnPath = isFirst ? PvpReceiveFlying2 : PvpReceiveFlying1;
    else
        enemy.row.SpawnPath = isFirst ? PvpReceiveGrounded2 : PvpReceiveGrounded1;
    const CycleTime now = LevelCombatUtility::ComputeCycleTime(_lane.GetCombatTime(), _context.GetGameDataProvider());
    enemy.row.SpawnTime = now.spawnTime;
    enemy.row.StallTime = 0;
    enemy.row.UseStallAnim = false;
    _context.GetSimController().SendToOtherPlayers(_lane, std::make_shared<const SentEnemy>(std::move(enemy)));
}

// Points and difficulty

void PvpExpansions::OnEnemyLeaked(const CreepUnit& creep) const
{
    if (creep.GetSpawn().targetPlayer != _lane.GetPlayer().GetPlayerHandle()) return;
    SimController& controller = _context.GetSimController();
    controller.RewardOtherPlayers(_lane.GetPlayer(), {creep.GetPosition()},
                                  controller.GetGameplayLevelData().CpRewardOnLeak(), true,
                                  data::DeploymentPointSource::UnitLeaked);
}

void PvpExpansions::OnCreepSpawn(CreepUnit& creep) const
{
    const float now = _lane.GetCombatTime();
    const data::PvpGlobalDifficultyT* difficulty = nullptr;
    for (const auto& row : Needed<SO_PvpGlobalDifficulty>(_context.GetGameDataProvider()))
        if (row.ElapsedTime <= now) difficulty = &row;
    if (difficulty) creep.ApplyStatus(difficulty->StatusEffect, creep.GetEntityHandle());
}
} // namespace sim
