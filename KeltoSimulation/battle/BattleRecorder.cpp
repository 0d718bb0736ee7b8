#include "KeltoSimulation/battle/BattleRecorder.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoSimulation/EnvSettings.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/time/SimTimeSystem.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include <algorithm>

namespace sim
{
BattleRecorder::BattleRecorder(ISimContext& context) : _context(context)
{
    EventHub& hub = context.GetEventHub();
    ActionCastEvent::RegisterListener<&BattleRecorder::HandleActionCast>(hub, this);
    UnitWillBeDestroyedEvent::RegisterListener<&BattleRecorder::HandleUnitDestroyed>(hub, this);
    HeroDeployedEvent::RegisterListener<&BattleRecorder::HandleHeroDeployed>(hub, this);
    HeroBoostedEvent::RegisterListener<&BattleRecorder::HandleHeroBoosted>(hub, this);
    GameSimPlaySpeedChangedEvent::RegisterListener<&BattleRecorder::HandlePlaySpeed>(hub, this);
    PlayerDamageEvent::RegisterListener<&BattleRecorder::HandlePlayerDamage>(hub, this);
    ClientCancelledAutoplayEvent::RegisterListener<&BattleRecorder::HandleAutoplayCancelled>(hub, this);
}

void BattleRecorder::StartLog(const std::string& battleId, bool isAuto)
{
    const SimController& controller = _context.GetSimController();
    _log = {.mode = controller.GetMode(),
            .levelId = controller.GetLevelData().Id,
            .battleId = battleId,
            .startedAsAuto = isAuto,
            .isTutorial = controller.GetGameplayLevelData().IsTutorial()};
    for (const auto& player : controller.GetPlayers())
        _log.playerLogs.push_back({.playerHandle = player->GetPlayerHandle(),
                                   .playerId = player->GetPlayerId(),
                                   .totalLevelEnemies = controller.GetTotalEnemyCount(player->GetPlayerHandle())});
    _startTime = _context.GetTimeSystem().ElapsedSimTime();
    _startSpeed = _context.GetEnvSettings().TimeSettings.GetMasterClientGameTimeScale();
}

BattleLog BattleRecorder::CompleteLog(const std::vector<PlayerHandle>& winners, BattleEndReason reason)
{
    const SimController& controller = _context.GetSimController();
    _log.endReason = reason;
    _log.durationInSecs = std::max(0, ToInteger(_context.GetTimeSystem().ElapsedSimTime() - _startTime - 5));
    for (PlayerLog& log : _log.playerLogs)
    {
        const Player& player = controller.GetPlayer(log.playerHandle);
        log.won = std::ranges::find(winners, log.playerHandle) != winners.end();
        if (!log.won) log.enemiesLeaked = player.GetDamagedAmount();
        log.keltoHealth = player.GetHealth();
        log.starsEarned = GetEarnedVictoryStars(log.won, controller.GetGameplayLevelData(), player.GetDamagedAmount());
    }
    return _log;
}

int BattleRecorder::GetEarnedVictoryStars(bool won, const GameplayLevelData& level, int damagedAmount)
{
    if (!won) return 0;
    if (damagedAmount >= level.LeaksFor1StarDowngrade()) return 1;
    if (damagedAmount >= level.LeaksFor2StarDowngrade()) return 2;
    return 3;
}

PlayerLog* BattleRecorder::FindLog(const Player* player)
{
    if (!player) return nullptr;
    const auto log = std::ranges::find(_log.playerLogs, player->GetPlayerHandle(), &PlayerLog::playerHandle);
    return log == _log.playerLogs.end() ? nullptr : &*log;
}

// Counts the uses of abilities. An ability with several casts counts several times.
void BattleRecorder::HandleActionCast(SkillHandle skill, SkillContextHandle)
{
    const EntityHandle owner = _context.GetSkillContextSystem().GetSkillOwner(skill);
    HeroUnit* hero = _context.GetEntitySystem().GetActiveEntity<HeroUnit>(owner);
    const IAction* ability = hero ? hero->GetCoreAbility() : nullptr;
    if (!ability || ability->GetSkillHandle() != skill) return;
    if (PlayerLog* log = FindLog(hero->GetHero().OwningPlayer)) log->abilityActivations++;
}

void BattleRecorder::HandleUnitDestroyed(EntityHandle handle, DestroyType type, SkillContextHandle killer)
{
    const EntitySystem& entities = _context.GetEntitySystem();
    if (const HeroUnit* hero = entities.GetActiveEntity<HeroUnit>(handle))
    {
        PlayerLog* log = FindLog(hero->GetHero().OwningPlayer);
        if (log && type == DestroyType::KilledInCombat) log->heroDeaths++;
        if (log && type == DestroyType::Sold) log->heroSells++;
    }
    else if (type == DestroyType::KilledInCombat && killer.IsValid() && entities.GetActiveEntity<CreepUnit>(handle))
    {
        const SkillContextBase* skill = _context.GetSkillContextSystem().GetActiveContext(killer);
        const HeroUnit* by = skill ? entities.GetActiveEntity<HeroUnit>(skill->GetHostSkillOwnerHandle()) : nullptr;
        if (PlayerLog* log = by ? FindLog(by->GetHero().OwningPlayer) : nullptr) log->enemiesKilled++;
    }
}

void BattleRecorder::HandleHeroDeployed(PlayerHero& hero)
{
    PlayerLog* log = FindLog(hero.GetIdentity().OwningPlayer);
    if (!log) return;
    log->heroDeploys++;
    log->cpSpent += hero.GetPaidCost();
    const HeroUniqueId& id = hero.GetIdentity().HeroInstance->HeroUniqueId;
    if (std::ranges::find(log->deployedHeroUniqueIds, id) == log->deployedHeroUniqueIds.end())
        log->deployedHeroUniqueIds.push_back(id);
}

void BattleRecorder::HandleHeroBoosted(HeroUnit& hero, int cost)
{
    if (PlayerLog* log = FindLog(hero.GetHero().OwningPlayer)) log->cpSpent += cost;
}

// Also called on the first tick, with the initial speed.
void BattleRecorder::HandlePlaySpeed(float speed)
{
    _log.speedWasChanged |= !ApproxEqual(speed, _startSpeed);
}

void BattleRecorder::HandlePlayerDamage(Player& player, int, data::PathEnum, CreepUnit*)
{
    if (PlayerLog* log = FindLog(&player)) log->enemiesLeaked++;
}
} // namespace sim
