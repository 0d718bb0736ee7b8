#include "battle/game/BattleDeeds.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameEvents.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "services/quests/QuestService.h"

namespace battle
{
using Kind = BattleDeed::Kind;

BattleDeeds::BattleDeeds()
{
    GameEvents::ClientHeroDeployStateChanged::RegisterListener<&BattleDeeds::OnHeroDeployStateChanged>(this);
    GameEvents::ClientHeroBoostChanged::RegisterListener<&BattleDeeds::OnHeroBoostChanged>(this);
    GameEvents::ClientHeroKilledCreepEvent::RegisterListener<&BattleDeeds::OnHeroKilledCreep>(this);
    ClientActionCastEvent::RegisterListener<&BattleDeeds::OnActionCast>(this);
    ClientUnitDamagedEvent::RegisterListener<&BattleDeeds::OnUnitDamaged>(this);
    ClientUnitHealedEvent::RegisterListener<&BattleDeeds::OnUnitHealed>(this);
}

// Counts only deeds of the player's own heroes.
static void Count(const HeroGameplayView* hero, BattleDeed deed)
{
    if (!hero || !The<SimViewService>().IsLocalPlayer(hero->State().OwningPlayerHandle)) return;
    deed.heroId = hero->State().Progress.Id;
    deed.evolution = hero->State().Progress.Evo;
    The<QuestService>().Count(deed);
}

static const HeroGameplayView* FindHero(sim::EntityHandle handle)
{
    return The<SimViewService>().GetEntityViewManager().TryGetHeroView(handle);
}

void BattleDeeds::OnHeroDeployStateChanged(HeroGameplayView& hero)
{
    Count(&hero, {.kind = Kind::DeployChanged, .isInPlay = hero.IsInPlay()});
}

void BattleDeeds::OnHeroBoostChanged(HeroGameplayView& hero)
{
    if (hero.IsInPlay()) Count(&hero, {.kind = Kind::Boosted, .boostLevel = hero.GetBoostLevel()});
}

void BattleDeeds::OnHeroKilledCreep(HeroGameplayView& hero, EnemyGameplayView& creep)
{
    Count(&hero, {.kind = Kind::EnemyDefeated, .enemyId = creep.State().EnemyId});
}

void BattleDeeds::OnActionCast(const frames::ActionCastEventDataT& cast)
{
    if (cast.ActionSlotId == frames::ActionSlotId::CoreAbility)
        Count(FindHero(cast.SourceEntityHandle), {.kind = Kind::AbilityCast});
}

void BattleDeeds::OnUnitDamaged(const frames::UnitDamagedEventDataT& damage)
{
    Count(FindHero(damage.AttackingEntityHandle), {.kind = Kind::DamageDealt, .amount = damage.DamageAmount});
}

void BattleDeeds::OnUnitHealed(const frames::UnitHealedEventDataT& heal)
{
    Count(FindHero(heal.SourceEntityHandle), {.kind = Kind::HealingDone, .amount = heal.HealAmount});
}
} // namespace battle
