#include "KeltoSimulation/frames/SimUpdateEventCollector.h"
#include "KeltoRules/HeroSnapshot.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Gadget.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/RuneTile.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "SimUpdateDataTypes/EnumConversion.h"

namespace sim
{
using frames::Convert;

SimUpdateEventCollector::SimUpdateEventCollector(ISimContext& context, frames::SimUpdateFrameT& frame)
    : _context(context), _frame(frame)
{
    using Self = SimUpdateEventCollector;
    EventHub& hub = context.GetEventHub();
    HeroSpawnedEvent::RegisterListener<&Self::OnHeroSpawned>(hub, this);
    EnemySpawnedEvent::RegisterListener<&Self::OnEnemySpawned>(hub, this);
    HealOperationResolvedEvent::RegisterListener<&Self::OnHealOpResolved>(hub, this);
    EvasionSuccessEvent::RegisterListener<&Self::OnEvasionSuccess>(hub, this);
    UnitInvisStateChangedEvent::RegisterListener<&Self::OnInvisChanged>(hub, this);
    UnitDestroyedEvent::RegisterListener<&Self::OnUnitDestroyed>(hub, this);
    AttackOperationResolvedEvent::RegisterListener<&Self::OnAttackOpResolved>(hub, this);
    EntityLeavingPlay::RegisterListener<&Self::OnEntityLeavingPlay>(hub, this);
    HeroProgModifiedEvent::RegisterListener<&Self::OnHeroModified>(hub, this);
    StunApplicationEvent::RegisterListener<&Self::OnUnitStunned>(hub, this);

    ActionPrepEvent::RegisterListener<&Self::OnActionPrep>(hub, this);
    ActionBufferedEvent::RegisterListener<&Self::OnActionBuffered>(hub, this);
    ActionTargetingCompleteEvent::RegisterListener<&Self::OnActionTargetingComplete>(hub, this);
    ActionWindupEvent::RegisterListener<&Self::OnActionWindup>(hub, this);
    ActionCastEvent::RegisterListener<&Self::OnActionCast>(hub, this);
    ActionInterruptedEvent::RegisterListener<&Self::OnActionInterrupt>(hub, this);
    ActionCamEvent::RegisterListener<&Self::OnActionCam>(hub, this);
    ActionSlotChangedBindingEvent::RegisterListener<&Self::OnActionSlotChangedBinding>(hub, this);
    ManaBurnEvent::RegisterListener<&Self::OnManaBurn>(hub, this);
    ManaGainSpecialEvent::RegisterListener<&Self::OnManaGainSpecial>(hub, this);

    RuneSpawnedEvent::RegisterListener<&Self::OnRuneSpawned>(hub, this);
    GadgetSpawnedEvent::RegisterListener<&Self::OnGadgetSpawned>(hub, this);
    LevelRestartedEvent::RegisterListener<&Self::OnLevelRestarted>(hub, this);
    LevelStartedEvent::RegisterListener<&Self::OnLevelStarted>(hub, this);
    SimEndEvent::RegisterListener<&Self::OnSimEnded>(hub, this);
    CombatControllerStarted::RegisterListener<&Self::OnCombatControllerStarted>(hub, this);
    CombatStepAdvancedEvent::RegisterListener<&Self::OnCombatStepAdvanced>(hub, this);
    PlayerDamageEvent::RegisterListener<&Self::OnPlayerDamage>(hub, this);
    CurrencyProjectileBeginEvent::RegisterListener<&Self::OnCurrencyProjectileBegin>(hub, this);
    ExternalSpawnQueuedEvent::RegisterListener<&Self::OnExternalSpawnQueued>(hub, this);
    RoundStartEvent::RegisterListener<&Self::OnRoundStart>(hub, this);
    DeploymentPointsSourcedEvent::RegisterListener<&Self::OnDeploymentPointsSourced>(hub, this);
}

void SimUpdateEventCollector::CollectFor(const Player& player)
{
    _frame.CurrencyProjectileEventDataItems.Clear();
    for (const CurrencyProjectile& projectile : _currencyProjectiles)
        if (projectile.player == player.GetPlayerHandle())
            _frame.CurrencyProjectileEventDataItems.Add() = {.SourcePos = projectile.from};
}

// Units. A hero without an owner or a tile isn't sent.

void SimUpdateEventCollector::OnHeroSpawned(HeroUnit& hero)
{
    const Player* owner = hero.GetHero().OwningPlayer;
    const Tile* tile = hero.GetTile();
    if (!owner || !tile) return;
    _frame.HeroSpawnInitDataItems.Add() = {.HeroUniqueId = hero.GetHero().HeroInstance->HeroUniqueId,
                                           .TileXCoord = tile->GetCoord().x,
                                           .TileYCoord = tile->GetCoord().y,
                                           .SpawnFacing = Convert(hero.GetSpawnedFacing()),
                                           .EntityHandle = hero.GetEntityHandle(),
                                           .TimeHandle = hero.GetTimeStream(),
                                           .PlayerHandle = owner->GetPlayerHandle()};
}

void SimUpdateEventCollector::OnEnemySpawned(CreepUnit& creep, int remainingSpawns, bool isKillSent)
{
    const CreepSpawn& spawn = creep.GetSpawn();
    _frame.EnemySpawnInitDataItems.Add() = {.UnitId = creep.GetDataId(),
                                            .EntityHandle = creep.GetEntityHandle(),
                                            .TimeHandle = creep.GetTimeStream(),
                                            .InitialPos = creep.GetPosition(),
                                            .UseStallAnim = spawn.useStallAnim,
                                            .CreepBuffId1 = spawn.creepBuffId1,
                                            .CreepBuffId2 = spawn.creepBuffId2,
                                            .ShowTooltip = spawn.showIncomingTooltip,
                                            .PathId = Convert(spawn.path.Id),
                                            .RemainingSpawns = remainingSpawns,
                                            .SpawnLevel = static_cast<std::int32_t>(creep.GetSpawnLevel()),
                                            .IsKillSent = isKillSent};
}

void SimUpdateEventCollector::OnHealOpResolved(const HealData& heal, float amount)
{
    _frame.UnitHealedEventDataItems.Add() = {heal.sourceHandle, heal.targetHandle, ToInteger(amount)};
}

void SimUpdateEventCollector::OnEvasionSuccess(EntityHandle unit)
{
    _frame.UnitEvadeEventDataItems.Add() = {unit};
}

void SimUpdateEventCollector::OnInvisChanged(IUnit& unit, bool isInvisible)
{
    _frame.UnitInvisChangedEventDataItems.Add() = {unit.GetEntityHandle(), isInvisible};
}

void SimUpdateEventCollector::OnUnitDestroyed(EntityHandle unit, DestroyType type, SkillContextHandle killer)
{
    if (type == DestroyType::Cleanup) return;
    EntityHandle killerEntity;
    if (type == DestroyType::KilledInCombat && killer.IsValid())
        if (const SkillContextBase* skill = _context.GetSkillContextSystem().GetActiveContext(killer))
            killerEntity = skill->GetHostSkillSourceHandle();
    _frame.UnitDestroyedEventDataItems.Add() = {unit, killerEntity, Convert(type)};
}

void SimUpdateEventCollector::OnAttackOpResolved(const AttackData& attack, float damage)
{
    _frame.UnitDamagedEventDataItems.Add() = {.AttackedEntityHandle = attack.targetHandle,
                                              .AttackingEntityHandle = attack.sourceHandle,
                                              .DamageAmount = ToInteger(damage),
                                              .ShowDamageText = !attack.hideDamageText,
                                              .ShowHitVfx = !attack.hideGenericHitVfx,
                                              .DamageImpactDirection = attack.impactDirection,
                                              .IsCrit = attack.isCrit,
                                              .IsAbility = attack.considerAsAbility};
}

void SimUpdateEventCollector::OnEntityLeavingPlay(EntityHandle entity)
{
    if (_context.GetEntitySystem().GetActiveEntity<IUnit>(entity)) _frame.UnitLeftPlayEventDataItems.Add() = {entity};
}

void SimUpdateEventCollector::OnHeroModified(HeroUnit& hero)
{
    const HeroSnapshot& progress = *hero.GetHero().HeroInstance;
    _frame.HeroRuntimeModificationDataItems.Add() = {.PlayerHandle = hero.GetHero().OwningPlayer->GetPlayerHandle(),
                                                     .HeroUniqueId = progress.HeroUniqueId,
                                                     .Evo = progress.Evo,
                                                     .Skill = progress.Skill,
                                                     .Asc = progress.Ascension,
                                                     .Level = progress.Level};
}

void SimUpdateEventCollector::OnUnitStunned(IUnit& unit, float duration, bool immune)
{
    _frame.UnitStunnedEventDataItems.Add() = {unit.GetEntityHandle(), duration, immune};
}

// Actions. An action is identified by its unit and slot; if the unit is gone, the action isn't sent.

std::optional<SimUpdateEventCollector::Source> SimUpdateEventCollector::SourceOf(SkillHandle skill) const
{
    if (!skill.IsValid()) return {};
    const auto* action = dynamic_cast<const IAction*>(_context.GetSkillContextSystem().GetActiveSkill(skill));
    if (!action) return {};
    const EntityHandle owner = action->GetOwnerHandle();
    IUnit* unit = _context.GetEntitySystem().GetActiveEntity<IUnit>(owner);
    if (!unit) return {};
    const auto slot = unit->GetActionControl().ContainsAction(*action);
    if (!slot) return {};
    return Source{owner, Convert(*slot)};
}

template <class Record>
void SimUpdateEventCollector::AddAction(frames::Items<Record>& items, SkillHandle skill)
{
    if (const auto source = SourceOf(skill)) items.Add() = {source->entity, source->slot};
}

void SimUpdateEventCollector::OnActionPrep(SkillHandle skill, SkillContextHandle)
{
    AddAction(_frame.ActionPrepEventDataItems, skill);
}

void SimUpdateEventCollector::OnActionBuffered(SkillHandle skill, SkillContextHandle)
{
    AddAction(_frame.ActionBufferedEventDataItems, skill);
}

void SimUpdateEventCollector::OnActionTargetingComplete(SkillHandle skill, SkillContextHandle,
                                                        const EntityHandles& targets)
{
    const auto source = SourceOf(skill);
    if (!source) return;
    auto& complete = _frame.ActionTargetingCompleteEventDataItems.Add();
    complete.SourceEntityHandle = source->entity;
    complete.ActionSlotId = source->slot;
    complete.TargetEntityHandles = targets;
}

void SimUpdateEventCollector::OnActionWindup(SkillHandle skill, SkillContextHandle)
{
    AddAction(_frame.ActionWindupEventDataItems, skill);
}

void SimUpdateEventCollector::OnActionCast(SkillHandle skill, SkillContextHandle)
{
    AddAction(_frame.ActionCastEventDataItems, skill);
}

void SimUpdateEventCollector::OnActionInterrupt(SkillHandle skill, SkillContextHandle)
{
    AddAction(_frame.ActionInterruptedEventDataItems, skill);
}

void SimUpdateEventCollector::OnActionCam(SkillHandle skill, bool begins, const EntityHandles& targets)
{
    const auto source = SourceOf(skill);
    if (!source) return;
    auto& cam = _frame.ActionCamEventDataItems.Add();
    cam.ShouldTrigger = begins;
    cam.SourceEntityHandle = source->entity;
    cam.ActionSlotId = source->slot;
    cam.TargetEntityHandles = targets;
}

void SimUpdateEventCollector::OnActionSlotChangedBinding(IUnit& unit, data::ActionSlots slot, IAction*, IAction* action)
{
    if (!action) return;
    _frame.ActionSlotChangedBindingEventDataItems.Add() = {unit.GetEntityHandle(), Convert(slot),
                                                           action->GetActionData().ScriptSourceId};
}

void SimUpdateEventCollector::OnManaBurn(SkillHandle skill, float amount)
{
    if (const auto source = SourceOf(skill))
        _frame.ActionManaBurnEventDataItems.Add() = {source->entity, source->slot, amount};
}

void SimUpdateEventCollector::OnManaGainSpecial(SkillHandle skill, float amount)
{
    if (const auto source = SourceOf(skill))
        _frame.ActionManaGainSpecialEventDataItems.Add() = {source->entity, source->slot, amount};
}

// The level and its players. Start, restart and end are each sent at most once per tick.

void SimUpdateEventCollector::OnRuneSpawned(RuneTile& rune)
{
    const Int2 tile = rune.GetTile().GetCoord();
    _frame.RuneSpawnInitDataItems.Add() = {rune.GetDataId(), rune.GetEntityHandle(), {}, tile.x, tile.y};
}

void SimUpdateEventCollector::OnGadgetSpawned(Gadget& gadget)
{
    const Int2 tile = gadget.GetTile().GetCoord();
    _frame.GadgetSpawnInitDataItems.Add() = {gadget.GetDataId(), gadget.GetEntityHandle(), {}, tile.x, tile.y};
}

void SimUpdateEventCollector::OnLevelRestarted()
{
    _frame.LevelRestartEventDataItems.resize(1);
}

void SimUpdateEventCollector::OnLevelStarted()
{
    _frame.LevelStartEventDataItems.resize(1);
}

void SimUpdateEventCollector::OnSimEnded()
{
    _frame.SimEndEventDataItems.resize(1);
}

void SimUpdateEventCollector::OnCombatControllerStarted(const std::string& levelCombatId, PlayerHandle player)
{
    _frame.CombatControllerStartedEventDataItems.Add() = {levelCombatId, player};
}

void SimUpdateEventCollector::OnCombatStepAdvanced(const data::LevelCombatControllerDataT&, int,
                                                   const std::string& stepId, PlayerHandle player)
{
    _frame.CombatStepAdvancedEventDataItems.Add() = {stepId, player};
}

void SimUpdateEventCollector::OnPlayerDamage(Player& player, int, data::PathEnum path, CreepUnit* creep)
{
    _frame.PlayerDamageEventDataItems.Add() = {player.GetPlayerHandle(), player.GetHealth(), Convert(path),
                                               creep ? creep->GetEntityHandle() : EntityHandle()};
}

void SimUpdateEventCollector::OnCurrencyProjectileBegin(Vec3 from, PlayerHandle player)
{
    _currencyProjectiles.push_back({player, from});
}

void SimUpdateEventCollector::OnExternalSpawnQueued(PlayerHandle player, const std::string&)
{
    _frame.PlayerExternalSpawnQueuedItems.Add() = {.PlayerHandle = player};
}

void SimUpdateEventCollector::OnRoundStart(PlayerHandle player, float duration)
{
    _frame.RoundStartEventDataItems.Add() = {player, duration};
}

void SimUpdateEventCollector::OnDeploymentPointsSourced(PlayerHandle player, int increment,
                                                        data::DeploymentPointSource source)
{
    _frame.DeploymentPointsSourcedEventDataItems.Add() = {player, increment, Convert(source)};
}
} // namespace sim
