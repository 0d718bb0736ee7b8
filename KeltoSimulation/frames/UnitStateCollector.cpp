#include "KeltoSimulation/frames/UnitStateCollector.h"
#include "KeltoRules/HeroSnapshot.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/combat/CombatManager.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/frames/Collecting.h"
#include "KeltoSimulation/skills/PassiveSkills.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "SimUpdateDataTypes/Quantization.h"

namespace sim
{
using frames::Convert;

static int RoundUp(float value)
{
    return ToInteger(std::ceil(value));
}

UnitStateCollector::UnitStateCollector(ISimContext& context) : _context(context)
{
    EntityLeavingPlay::RegisterListener<&UnitStateCollector::HandleLeavingPlay>(context.GetEventHub(), this);
}

void UnitStateCollector::HandleLeavingPlay(EntityHandle entity)
{
    if (Memory* memory = _memories.Find(entity)) *memory = {};
}

void UnitStateCollector::SetAllDataAsDirty()
{
    _memories.Clear();
    _undeployed.clear();
}

void UnitStateCollector::Collect(frames::SimUpdateFrameT& frame)
{
    _context.GetEntitySystem().GetActiveEntities(_units);
    for (Unit* unit : _units)
    {
        Memory& memory = _memories[unit->GetEntityHandle()];
        if (unit->GetType() == EntityType::Hero)
        {
            HeroUnit& hero = static_cast<HeroUnit&>(*unit);
            CollectOrLeaveOut([&] { CollectHeroStats(hero, memory, frame); });
            CollectOrLeaveOut([&] { CollectAbilityState(hero, memory, frame); });
        }
        CollectOrLeaveOut([&] { CollectActivity(*unit, memory, frame); });
        CollectOrLeaveOut([&] { CollectStats(*unit, memory, frame); });
        CollectOrLeaveOut([&] { CollectPosition(*unit, memory, frame); });
        CollectOrLeaveOut([&] { CollectRotation(*unit, memory, frame); });
    }
}

void UnitStateCollector::CollectFor(Player& player, frames::SimUpdateFrameT& frame)
{
    frame.UndeployedHeroStateChangedEventDataItems.Clear();
    for (const auto& hero : player.GetAllHeroInfo())
        if (!hero->IsDeployed()) CollectOrLeaveOut([&] { CollectUndeployed(*hero, frame); });
}

// All units

void UnitStateCollector::CollectPosition(const Unit& unit, Memory& memory, frames::SimUpdateFrameT& frame)
{
    const Vec3 now = unit.GetPosition();
    if (memory.position == now) return;
    const auto [x, z] = frames::QuantizeXzPos({now.x, now.z});
    frame.UnitPositionChangedEventDataItems.Add() = {unit.GetEntityHandle(), x, z};
    memory.position = now;
}

void UnitStateCollector::CollectRotation(const Unit& unit, Memory& memory, frames::SimUpdateFrameT& frame)
{
    const Vec2 forward = unit.GetForward();
    if (memory.forward == forward) return;
    const std::uint8_t now = frames::QuantizeHeadingToYAxisRot({forward.x, 0, forward.y});
    memory.forward = forward;
    if (memory.rotation == now) return;
    frame.UnitRotationChangedEventDataItems.Add() = {unit.GetEntityHandle(), now};
    memory.rotation = now;
}

void UnitStateCollector::CollectStats(const Unit& unit, Memory& memory, frames::SimUpdateFrameT& frame)
{
    const frames::UnitStatsT now{RoundUp(unit.GetCurrentHealth()), RoundUp(unit.GetMaxHealth())};
    const frames::UnitStatsT before = memory.stats.value_or(frames::UnitStatsT());
    Changes changes;
    const frames::UnitStatsT changed{changes(now.CurHp, before.CurHp), changes(now.MaxHp, before.MaxHp)};
    if (memory.stats && !changes.Any()) return;
    frame.UnitStatsChangedEventDataItems.Add() = {unit.GetEntityHandle(), changed};
    memory.stats = now;
}

static frames::UnitViewActivityDataT GetActivity(Unit& unit, const SkillContextSystem& skills)
{
    using enum UnitViewActivityState;
    ActionController& control = unit.GetActionControl();
    if (const IAction* action = control.GetCurrentAction())
    {
        const auto slot = control.ContainsAction(*action);
        const SkillContextBase* script = skills.GetActiveContext(action->GetCurrentContext());
        if (!slot || !script) return {};
        return {Convert(PerformingAction), Convert(*slot), Convert(action->GetPhase()), script->IsCrit()};
    }
    if (unit.IsStunned()) return {Convert(Stunned)};
    if (unit.GetType() == EntityType::Creep && static_cast<CreepUnit&>(unit).IsStalling()) return {Convert(Stalling)};
    return {Convert(unit.IsTryingToMove() ? Moving : Idle)};
}

void UnitStateCollector::CollectActivity(Unit& unit, Memory& memory, frames::SimUpdateFrameT& frame)
{
    const frames::UnitViewActivityDataT now = GetActivity(unit, _context.GetSkillContextSystem());
    const auto& before = memory.activity;
    if (before && before->ActivityState == now.ActivityState && before->ActionSlot == now.ActionSlot &&
        before->ActionPhase == now.ActionPhase && before->IsCrit == now.IsCrit)
        return;
    frame.UnitActivityStateChangedEventDataItems.Add() = {unit.GetEntityHandle(), now};
    memory.activity = now;
}

// Heroes

// The skill whose charges are shown over a hero: the first one that has charges.
enum class ChargeSlot
{
    None,
    BasicAttack,
    CoreAbility,
    Talent1,
    Talent2
};

struct Charges
{
    int count = 0;
    int max = 0;
    ChargeSlot slot{};
};

static Charges GetChargesToDisplay(HeroUnit& hero, const SkillContextSystem& skills)
{
    if (hero.IsDead()) return {};
    const IAction* ability = hero.GetCoreAbility();
    const IAction* attack = hero.GetBasicAttack();
    const SkillContextBase* talent1 = hero.GetPassives().GetActivePassive("talent_1");
    const SkillContextBase* talent2 = hero.GetPassives().GetActivePassive("talent_2");
    const std::pair<ChargeSlot, SkillHandle> shown[] = {
        {ChargeSlot::CoreAbility, ability ? ability->GetSkillHandle() : SkillHandle()},
        {ChargeSlot::BasicAttack, attack ? attack->GetSkillHandle() : SkillHandle()},
        {ChargeSlot::Talent1, talent1 ? talent1->GetHostSkillHandle() : SkillHandle()},
        {ChargeSlot::Talent2, talent2 ? talent2->GetHostSkillHandle() : SkillHandle()}};
    for (const auto& [slot, skill] : shown)
        if (const int max = ToInteger(skills.GetMaxCharges(skill)); max > 0)
            return {ToInteger(skills.GetChargeCount(skill)), max, slot};
    return {};
}

void UnitStateCollector::CollectHeroStats(HeroUnit& hero, Memory& memory, frames::SimUpdateFrameT& frame)
{
    const Charges charges = GetChargesToDisplay(hero, _context.GetSkillContextSystem());
    const frames::HeroOnlyStatsT now{
        .CurMp = ToInteger(hero.GetCurrentMana()),
        .MaxMp = hero.GetMaxMana(),
        .CurAtk = ToInteger(hero.GetStats().GetCompositeValue(CompositeStatTypes::TotalAttackDamage)),
        .SellValue = _context.GetCombatManager().ComputeSellValue(hero),
        .BoostLevel = hero.GetBoostLevel(),
        .VisibleChargeCount = charges.count,
        .MaxChargeCount = charges.max,
        .ChargeSlot = static_cast<int>(charges.slot),
        .TimerPercent = hero.GetTimerPercent().value_or(0)};
    const frames::HeroOnlyStatsT before = memory.heroStats.value_or(frames::HeroOnlyStatsT());
    Changes changes;
    const frames::HeroOnlyStatsT changed{.CurMp = changes(now.CurMp, before.CurMp),
                                         .MaxMp = changes(now.MaxMp, before.MaxMp),
                                         .CurAtk = changes(now.CurAtk, before.CurAtk),
                                         .SellValue = changes(now.SellValue, before.SellValue),
                                         .BoostLevel = changes(now.BoostLevel, before.BoostLevel),
                                         .VisibleChargeCount =
                                             changes(now.VisibleChargeCount, before.VisibleChargeCount),
                                         .MaxChargeCount = changes(now.MaxChargeCount, before.MaxChargeCount),
                                         .ChargeSlot = changes(now.ChargeSlot, before.ChargeSlot),
                                         .TimerPercent = changes(now.TimerPercent, before.TimerPercent)};
    if (memory.heroStats && !changes.Any()) return;
    frame.HeroStatsChangedEventDataItems.Add() = {hero.GetEntityHandle(), changed};
    memory.heroStats = now;
}

void UnitStateCollector::CollectAbilityState(HeroUnit& hero, Memory& memory, frames::SimUpdateFrameT& frame)
{
    const IAction* ability = hero.GetCoreAbility();
    const frames::HeroAbilStateDataT now{Convert(hero.GetAbilState()), ability && ability->ReadyWithTargets()};
    const auto& before = memory.abilityState;
    if (before && before->AbilState == now.AbilState && before->ReadyWithTargets == now.ReadyWithTargets) return;
    frame.HeroAbilStateChangedEventDataItems.Add() = {hero.GetEntityHandle(), now};
    memory.abilityState = now;
}

void UnitStateCollector::CollectUndeployed(PlayerHero& hero, frames::SimUpdateFrameT& frame)
{
    const frames::UndeployedHeroStateT now{hero.GetRemainingCooldownPerc(), hero.CalculateCost(),
                                           std::ceil(hero.GetRemainingDeployCooldown())};
    const auto known = _undeployed.find(&hero);
    const bool isKnown = known != _undeployed.end();
    const frames::UndeployedHeroStateT before = isKnown ? known->second : frames::UndeployedHeroStateT();
    Changes changes;
    const frames::UndeployedHeroStateT changed{changes(now.CooldownPercent, before.CooldownPercent),
                                               changes(now.Cost, before.Cost),
                                               changes(now.CooldownSeconds, before.CooldownSeconds)};
    if (isKnown && !changes.Any()) return;
    frame.UndeployedHeroStateChangedEventDataItems.Add() = {hero.GetIdentity().HeroInstance->HeroUniqueId, changed};
    _undeployed[&hero] = now;
}
} // namespace sim
