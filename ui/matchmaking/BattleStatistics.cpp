#include "ui/matchmaking/BattleStatistics.h"
#include "services/account/AccountService.h"

namespace matchmaking
{
REFLECT(BattleRecorderLogViewModel, ViewModel, Prop(LocalLog), Prop(RemoteLog))
REFLECT(BattleRecorderLogPlayerViewModel, ViewModel, Prop(HeroDeaths), Prop(HeroSells), Prop(HeroDeploys),
        Prop(EnemiesKilled), Prop(EnemiesLeaked), Prop(CpSpent), Prop(AbilityActivations), Prop(KeltoHealth))

void BattleRecorderLogViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* record = model.Get<BattleRecord>();
    const auto& account = The<AccountService>();
    if (!record || !*record) return;
    PlayerRecord mine, theirs;
    for (const sim::PlayerLog& player : (*record)->playerLogs)
        (player.playerId == account.GetId() && !mine ? mine : theirs) = std::make_shared<const sim::PlayerLog>(player);
    SetLocalLog(mine);
    SetRemoteLog(theirs);
}

void BattleRecorderLogPlayerViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* record = model.Get<PlayerRecord>();
    if (!record || !*record) return;
    const sim::PlayerLog& log = **record;
    SetHeroDeaths(std::to_string(log.heroDeaths));
    SetHeroSells(std::to_string(log.heroSells));
    SetHeroDeploys(std::to_string(log.heroDeploys));
    SetEnemiesKilled(std::to_string(log.enemiesKilled));
    SetEnemiesLeaked(std::to_string(log.enemiesLeaked));
    SetCpSpent(std::to_string(log.cpSpent));
    SetAbilityActivations(std::to_string(log.abilityActivations));
    SetKeltoHealth(std::to_string(log.keltoHealth));
}
} // namespace matchmaking
