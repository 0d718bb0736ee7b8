#include "KeltoSimulation/skills/ScriptValues.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoRules/Equipment.h"
#include "KeltoRules/HeroVariables.h"
#include "KeltoSimulation/SimRandom.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
using data::EntityContextVariables, data::SkillContextVariables;

void ScriptValues::Start(const ISkill& skill, SkillContextHandle thisSkill)
{
    _skillData = &skill.GetSkillData();
    _skill = skill.GetSkillHandle();
    _entities.Clear();
    _skills.Clear();
    _numbers.Clear();
    PushSkillVar(SkillContextVariables::ThisSkill, thisSkill);
    PushEntityVar(EntityContextVariables::OwnerEntity, skill.GetOwnerHandle());
    PushEntityVar(EntityContextVariables::SourceEntity, skill.GetSourceEntityHandle());
    for (const SkillData::Variable& variable : _skillData->DeclaredVariables)
        if (!_numbers.Find(variable.Name)) _numbers.Push(variable.Name, variable.InitialValue);
    const HeroIdentity* hero = _context.GetEntitySystem().TryGetEntityInfo(skill.GetSourceEntityHandle());
    if (!hero || !*hero) return;
    _numbers.Push("hero_asc", static_cast<float>(hero->HeroInstance->Ascension));
    _numbers.Push("hero_skill", static_cast<float>(hero->HeroInstance->Skill));
}

void ScriptValues::PushEntityVar(EntityContextVariables variable, EntityHandle entity)
{
    if (entity.IsValid()) _entities.Push(variable, entity);
}

void ScriptValues::SetEntityVar(EntityContextVariables variable, EntityHandle entity)
{
    if (EntityHandle* held = _entities.Find(variable))
        *held = entity;
    else
        PushEntityVar(variable, entity);
}

void ScriptValues::PushSkillVar(SkillContextVariables variable, SkillContextHandle skill)
{
    if (skill.IsValid()) _skills.Push(variable, skill);
}

SkillContextBase* ScriptValues::GetActiveSkillVar(SkillContextVariables variable) const
{
    const SkillContextHandle skill = _skills.Get(variable);
    return skill.IsValid() ? _context.GetSkillContextSystem().GetActiveContext(skill) : nullptr;
}

void ScriptValues::SetFloatVar(std::string_view name, float value)
{
    if (name == "charges")
        _context.GetSkillContextSystem().SetChargeValue(_skill, value);
    else if (float* number = _numbers.Find(name))
        *number = value;
    else
        _numbers.Push(name, value);
}

float ScriptValues::GetFloatVar(std::string_view name) const
{
    return name == "charges" ? _context.GetSkillContextSystem().GetChargeCount(_skill) : _numbers.Get(name);
}

std::optional<float> ScriptValues::TryGetFloatValueEntry(const FloatValueEntry& value) const
{
    using enum data::ValueSources;
    switch (value.Mode)
    {
    case Static: return value.StaticValue;
    case LocalVariable: return GetFloatVar(value.VariableName);
    case EntityState: return GetFloatUnitState(value);
    case Random: return _context.GetRandomizer().Range(value.RandomMin, value.RandomMax);
    case SkillState: return {};
    case Distance: return GetDistance(value.EntityTarget, value.EntityForDistanceCalculation);
    case SkillProfileVariable: return GetProfileVariable(value.VariableName);
    }
    return {};
}

std::optional<float> ScriptValues::GetProfileVariable(const std::string& name) const
{
    if (!_skillData->SkillProfile) return {};
    if (_skillData->SkillProfile == data::SkillProfiles::HeroTrait)
    {
        const SkillContextBase* passive = GetActiveSkillVar(SkillContextVariables::ThisSkill);
        return passive ? passive->TryGetHeroTraitFloatVariableValue(name) : std::nullopt;
    }
    if (name == "hero_asc" || name == "hero_skill") return GetFloatVar(name);
    const EntityHandle source = GetEntityVar(EntityContextVariables::SourceEntity);
    const HeroIdentity* hero = _context.GetEntitySystem().TryGetEntityInfo(source);
    return hero && *hero ? _context.GetVarSystem().TryGetFloatVar(name, *hero->HeroInstance) : std::nullopt;
}

// Returns a state of an entity. If it has left play, only stats are known; current health and mana are 0.
std::optional<float> ScriptValues::GetFloatUnitState(const FloatValueEntry& value) const
{
    using enum data::ExposedFloatEntityState;
    EntitySystem& entities = _context.GetEntitySystem();
    const EntityHandle entity = GetEntityVar(value.EntityTarget);
    const StatContainer* stats = entities.GetEntityStats(entity);
    if (!stats) return {};
    IUnit* unit = entities.GetActiveEntity<IUnit>(entity);

    switch (value.EntityState)
    {
    case MaxHp: return stats->GetCompositeValue(CompositeStatTypes::TotalHealth);
    case CurrentArmor: return stats->GetCompositeValue(CompositeStatTypes::TotalArmor);
    case CurrentAttackDamage: return stats->GetCompositeValue(CompositeStatTypes::TotalAttackDamage);
    case CurrentHp: return unit ? unit->GetCurrentHealth() : 0;
    case CurrentMana: return unit ? static_cast<Unit*>(unit)->GetCurrentMana() : 0;
    case BlockingCount: return static_cast<float>(_context.GetCombatManager().GetEntitiesImBlocking(entity).size());
    default: break;
    }
    if (!unit) return {};

    switch (value.EntityState)
    {
    case PercentHp:
        if (unit->GetMaxHealth() == 0) return {};
        return unit->GetCurrentHealth() / unit->GetMaxHealth();
    case StacksOfStatusEffect: {
        const StatusEffectDefinition* effect = FindStatusEffect(value.StatusEffectForCompare, entity);
        if (!effect) return {};
        return static_cast<float>(unit->GetStatusEffects().GetStackCount(*effect));
    }
    case CompletedEquipmentSets:
        if (!unit->GetHero()) return 0;
        return static_cast<float>(EquipmentUtility::GetCompletedSetsOfType(
            unit->GetHero().HeroInstance->EquipmentInfos, value.EquipmentSetToInspect, _context.GetGameDataProvider()));
    case PercentMana:
        if (static_cast<Unit*>(unit)->GetMaxMana() == 0) return {};
        return static_cast<Unit*>(unit)->GetCurrentPercentMana();
    case MaxMana: return static_cast<float>(static_cast<Unit*>(unit)->GetMaxMana());
    default: break;
    }
    Logger::Warning("A float-typed entity state failed to be retrieved from game state", Owner::Tag10, {},
                    ReportingMethod::LocalOnly);
    return {};
}

const StatusEffectDefinition* ScriptValues::FindStatusEffect(const StatusEffectSelector& selector,
                                                             EntityHandle entity) const
{
    const StatusEffectLibrary& library = _context.GetStatusEffectLibrary();
    if (selector.Mode == data::StatusEffectSources::Static)
        return library.GetStatusEffectDefinition(selector.SelectedId, _skillData->NameId);
    const HeroIdentity* hero = _context.GetEntitySystem().TryGetEntityInfo(entity);
    if (!hero || !*hero) return nullptr;
    const auto id = _context.GetVarSystem().TryGetStringVar(selector.SelectedId, *hero->HeroInstance);
    return id ? library.GetStatusEffectDefinition(*id, _skillData->NameId) : nullptr;
}

std::optional<float> ScriptValues::GetDistance(EntityContextVariables from, EntityContextVariables to) const
{
    const auto start = _context.GetEntitySystem().GetEntityPos(GetEntityVar(from));
    const auto end = _context.GetEntitySystem().GetEntityPos(GetEntityVar(to));
    if (!start || !end) return {};
    return Distance(*start, *end);
}

// Returns a condition's value. If the state of an entity isn't known, that counts as false.
std::optional<bool> ScriptValues::TryGetBoolValueEntry(const BoolValueEntry& value) const
{
    if (value.Mode == data::ValueSources::EntityState) return GetBoolEntityState(value);
    if (value.Mode == data::ValueSources::SkillState) return GetBoolSkillState(value);
    return {};
}

bool ScriptValues::GetBoolEntityState(const BoolValueEntry& value) const
{
    using enum data::ExposedBoolEntityState;
    IUnit* unit = GetActiveEntityVar<IUnit>(value.EntityTarget);
    if (!unit) return false;
    const data::HeroDataT* hero = unit->GetHero().HeroData;
    switch (value.EntityState)
    {
    case IsGrounded: return (unit->GetAirGroundType() & data::AirGroundTypes::Grounded) != data::AirGroundTypes::None;
    case HasStatusEffect: {
        const auto* effect = _context.GetStatusEffectLibrary().GetStatusEffectDefinition(
            value.StatusEffectSelector.SelectedId, _skillData->NameId);
        return effect && unit->GetStatusEffects().IsAffectedBy(*effect);
    }
    case HasStatusEffectTag: return unit->GetStatusEffects().HasEffectWithTag(value.StatusEffectTag);
    case IsBlocking: return _context.GetCombatManager().CheckIsBlocking(unit->GetEntityHandle());
    case IsBlocked: return _context.GetCombatManager().CheckIsBlocked(unit->GetEntityHandle());
    case IsAllyTo: {
        const IUnit* other = GetActiveEntityVar<IUnit>(value.EntityToCompareWith);
        return other && IsFriendlyTowards(unit->GetTeam(), other->GetTeam());
    }
    case IsElement: return unit->GetElement() == value.ElementForCompare;
    case IsRole: return hero && hero->Role == value.RoleForCompare;
    case IsArmored:
        return unit->GetType() == EntityType::Creep && static_cast<CreepUnit*>(unit)->GetEnemyData().IsArmored;
    case HasDataId: return unit->GetDataId() == value.DataIdToCompare;
    case HasHeroFamilyId: return hero && hero->FamilyId.Str() == value.HeroFamilyIdToCompare;
    }
    Logger::Warning("A bool-typed entity state failed to be retrieved from game state", Owner::Tag10, {},
                    ReportingMethod::LocalOnly);
    return false;
}

std::optional<bool> ScriptValues::GetBoolSkillState(const BoolValueEntry& value) const
{
    using enum data::ExposedBoolActionState;
    const SkillContextBase* skill = GetActiveSkillVar(value.SkillToExamine);
    if (!skill) return {};
    switch (value.SkillState)
    {
    case IsCrit: return skill->IsCrit();
    case IsAutoAttack: return skill->GetTag() == SkillContextTag::ConsiderBasicAttack;
    case IsAbility: return skill->GetTag() == SkillContextTag::ConsiderAbility;
    case CooldownReady: return skill->SourceSkillCooldownReady();
    }
    return {};
}
} // namespace sim
