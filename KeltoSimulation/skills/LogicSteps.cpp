#include "KeltoSimulation/skills/LogicSteps.h"
#include "KeltoRules/GridRanges.h"
#include "KeltoRules/SkillDefinitions.h"
#include "KeltoSimulation/ScratchLists.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/frames/SimViewDataCollector.h"
#include "KeltoSimulation/skills/AffectorSystem.h"
#include "KeltoSimulation/skills/GameDataCompareUtility.h"
#include "KeltoSimulation/skills/SimulationProjectileSystem.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/targeting/Targeting.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
using data::EntityContextVariables, data::LogicStepTypes;

// Tiles per second, more than any battlefield has: a limit for scripts whose calculation gives infinity.
static constexpr float fastestKnockback = 1000;

static Vec2 Flat(Vec3 v)
{
    return {v.x, v.z};
}

static Vec3 Upright(Vec2 v)
{
    return {v.x, 0, v.y};
}

class LogicStepResolver
{
  public:
    LogicStepResolver(SkillContextBase& skill, ISimContext& context)
        : _skill(skill), _context(context), _values(skill.GetValues())
    {
    }

    void operator()(const DamageStepData& step) const;
    void operator()(const HealStepData& step) const;
    void operator()(const ApplyStatusEffectStepData& step) const;
    void operator()(const PlayVfxStepData& step) const;
    void operator()(const AcquireTargetsThenDoData& step) const;
    void operator()(const VariableStepData& step) const;
    void operator()(const IfThenDoStepData& step) const;
    void operator()(const PlayerResourceStepData& step) const;
    void operator()(const ApplyKnockbackStepData& step) const;
    void operator()(const PlaySoundStepData& step) const;
    void operator()(const CustomActionStepData& step) const;
    void operator()(const ManaStepData& step) const;
    void operator()(const TriggerCooldownStepData&) const { _skill.ResetSourceCooldown(); }
    void operator()(const ProjectileSpawnStepData& step) const;
    void operator()(const AffectorSpawnStepData& step) const;

  private:
    template <class T>
    T* GetActive(EntityContextVariables variable) const
    {
        return _values.GetActiveEntityVar<T>(variable);
    }

    float GetValue(const FloatValueEntry& value) const { return _values.TryGetFloatValueEntry(value).value_or(0); }
    std::optional<Vec3> GetLastPosition(EntityContextVariables variable) const;
    EntityHandle FindSource(std::string_view step) const;
    void Error(std::string_view error) const;

    // Returns whether this is a response to a response. Those are skipped, since they would never end.
    bool IsEndless(data::ContextTagTypes tags) const
    {
        return tags == data::ContextTagTypes::ResponseEffect && _skill.HasContextTags(tags);
    }

    bool Evades(const IEntity& target, LogicStepTypes step) const
    {
        return _context.GetCombatManager().TryEvade(target.GetEntityHandle(), _skill.GetHandle(), step);
    }

    DamageMods GetMods(const std::vector<DamageModifierEntry>& entries) const;
    float GetDamage(const DamageStepData& step, EntityHandle source, IUnit& target) const;
    float GetHeal(const HealStepData& step, EntityHandle source, IUnit& target) const;
    std::optional<Vec3> GetDirection(const Direction& direction) const;
    bool FindTargets(const AcquireTargetsThenDoData& step, EntityHandles& targets) const;
    bool FindTargetsInPie(const AcquireTargetsThenDoData& step, EntityHandles& targets) const;
    void FindTargetsInGrid(const AcquireTargetsThenDoData& step, Vec2 pivot, EntityHandles& targets) const;
    float Operate(const VariableStepData& step, float value) const;
    std::optional<bool> IsFulfilled(const IfThenDoStepData& step) const;

    SkillContextBase& _skill;
    ISimContext& _context;
    ScriptValues& _values;
};

void RunLogicSteps(const LogicSequence& steps, SkillContextBase& skill, ISimContext& context)
{
    const LogicStepResolver resolver(skill, context);
    for (const LogicStepData* step : steps) std::visit(resolver, step->Data);
}

std::optional<Vec3> LogicStepResolver::GetLastPosition(EntityContextVariables variable) const
{
    return _context.GetEntitySystem().GetEntityPos(_values.GetEntityVar(variable));
}

void LogicStepResolver::Error(std::string_view error) const
{
    Logger::Error(error, Owner::Tag10, {{"skillId", _skill.GetHostSkillData().NameId}});
}

EntityHandle LogicStepResolver::FindSource(std::string_view step) const
{
    const EntityHandle source = _values.GetEntityVar(EntityContextVariables::SourceEntity);
    if (!source.IsValid()) Error("Aborting " + std::string(step) + ", failed to find sourceHandle");
    return source;
}

// Damage and heals

DamageMods LogicStepResolver::GetMods(const std::vector<DamageModifierEntry>& entries) const
{
    DamageMods mods;
    for (const DamageModifierEntry& entry : entries)
    {
        const auto value = _values.TryGetFloatValueEntry(entry.Value);
        if (!value) continue;
        if (entry.Type == data::DamageModifiers::CritDamageMult) mods.CritDamageMult = value;
        if (entry.Type == data::DamageModifiers::ArmorPierce) mods.ArmorPierce = value;
    }
    return mods;
}

void LogicStepResolver::operator()(const DamageStepData& step) const
{
    IUnit* target = GetActive<IUnit>(step.Target);
    if (!target || IsEndless(step.ContextTagTypes)) return;
    const EntityHandle source = FindSource("DamageStepResolver");
    if (!source.IsValid() || (!step.IgnoreEvasion && Evades(*target, LogicStepTypes::Damage))) return;
    const DamageMods mods = GetMods(step.Mods);
    _context.GetCombatManager().ProcessOperation(
        AttackData{.sourceHandle = source,
                   .targetHandle = target->GetEntityHandle(),
                   .sourceContext = &_skill,
                   .damage = GetDamage(step, source, *target),
                   .isCrit = _skill.IsCrit(),
                   .considerAsAbility = _skill.GetTag() == SkillContextTag::ConsiderAbility,
                   .damageMods = mods,
                   .contextTags = step.ContextTagTypes,
                   .impactDirection = _skill.GetImpactDirection(*target),
                   .hideGenericHitVfx = step.HideDefaultHitVfx,
                   .hideDamageText = step.HideDamageText});
}

float LogicStepResolver::GetDamage(const DamageStepData& step, EntityHandle source, IUnit& target) const
{
    const bool isMultiplier = step.DamageCalcType == data::DamageCalculationTypes::AttackDamage;
    const StatContainer* stats = _context.GetEntitySystem().GetEntityStats(source);
    if (isMultiplier && !stats) return 0;
    const auto value = _values.TryGetFloatValueEntry(isMultiplier ? step.MultiplierValue : step.CustomValue);
    if (!value) Error("Failed to parse custom value for Damage Step");
    if (!value) return 0;
    if (isMultiplier) return stats->GetCompositeValue(CompositeStatTypes::TotalAttackDamage) * *value;
    if (step.DamageCalcType != data::DamageCalculationTypes::PercentOfTargetMaxHP) return *value;
    return target.GetStats().GetCompositeValue(CompositeStatTypes::TotalHealth) * Max(0.0f, Min(1.0f, *value));
}

void LogicStepResolver::operator()(const HealStepData& step) const
{
    IUnit* target = GetActive<IUnit>(step.Target);
    if (!target || IsEndless(step.ContextTagTypes)) return;
    const EntityHandle source = FindSource("HealStepResolver");
    if (!source.IsValid()) return;
    const DamageMods mods = GetMods(step.Mods);
    const EntityHandle handle = target->GetEntityHandle();
    _context.GetCombatManager().ProcessOperation(HealData{.sourceHandle = source,
                                                          .targetHandle = handle,
                                                          .sourceContext = &_skill,
                                                          .healAmount = GetHeal(step, source, *target),
                                                          .isCrit = _skill.IsCrit(),
                                                          .healMods = mods,
                                                          .contextTags = step.ContextTagTypes});
    HeroUnit* hero = _context.GetEntitySystem().GetActiveEntity<HeroUnit>(handle);
    if (!hero) return;
    const float mana = GetValue(step.ManaAmountVariable);
    if (IAction* ability = hero->GetCoreAbility()) ability->GiveMana(mana);
}

float LogicStepResolver::GetHeal(const HealStepData& step, EntityHandle source, IUnit& target) const
{
    StatContainer* stats = _context.GetEntitySystem().GetEntityStats(source);
    if (!stats)
    {
        Logger::Warning("Heal Resolution Failed, could not get source stats", Owner::Tag10,
                        {{"skill id", _skill.GetHostSkillData().ScriptSourceId}});
        return 0;
    }
    float amount = 0;
    switch (step.HealCalcType)
    {
    case data::HealingCalculationTypes::AttackDamage:
        amount =
            stats->GetCompositeValue(CompositeStatTypes::TotalAttackDamage) *
            (step.UseSkillProfileVarForMultiplier ? _values.GetProfileVariable(step.VariableNameForMult).value_or(0)
                                                  : step.Multiplier);
        break;
    case data::HealingCalculationTypes::PercentTargetMaxHp:
        amount = target.GetStats().GetCompositeValue(CompositeStatTypes::TotalHealth) *
                 Max(0.0f, Min(1.0f, step.PercentOfMaxHP));
        break;
    default: amount = GetValue(step.HealAmountVariable);
    }
    const StatContainer& received = target.GetStats();
    return amount *
           Max(0.0f, 1 + stats->GetBasicStat(StatTypes::PercentOutgoingHealingIncrease) -
                         stats->GetBasicStat(StatTypes::PercentOutgoingHealingDecrease)) *
           Max(0.0f, 1 + received.GetBasicStat(StatTypes::PercentIncomingHealingIncrease) -
                         received.GetBasicStat(StatTypes::PercentIncomingHealingDecrease));
}

// Status effects

void LogicStepResolver::operator()(const ApplyStatusEffectStepData& step) const
{
    using enum data::ApplyStatusEffectModes;
    IUnit* target = GetActive<IUnit>(step.Target);
    if (!target) return;
    const EntityHandle source = FindSource("ApplyStatusEfectResolver");
    if (!source.IsValid() || (!step.IgnoreEvasion && Evades(*target, LogicStepTypes::ApplyStatusEffect))) return;

    const StatusEffectDefinition* effect = nullptr;
    if (step.Mode == Add || step.Mode == RemoveSpecific || step.Mode == ModDurationSpecific)
    {
        effect = _values.FindStatusEffect(step.StatusEffectSelector, source);
        if (!effect)
            return Logger::Error("Failed to find status effect definition", Owner::Tag10,
                                 {{"status_id", step.StatusEffectSelector.SelectedId},
                                  {"skill_name", _skill.GetHostSkillData().NameId}});
    }

    const bool removesStacks = step.RemovalMode == data::StatusEffectRemovalModes::SpecifyStacksToRemove;
    const bool countsStacks = step.Mode == Add || removesStacks;
    std::optional<float> count = 0;
    if (countsStacks || step.Mode == RemoveByTags)
        count = _values.TryGetFloatValueEntry(countsStacks ? step.Stacks : step.StatusEffectRemovalCount);
    if (!count) return;
    const auto duration = _values.TryGetFloatValueEntry(step.Duration);
    if (!duration) return;

    StatusEffectManager& effects = target->GetStatusEffects();
    const int number = ToInteger(*count);
    switch (step.Mode)
    {
    case Add: return effects.ApplyStatusEffect(*effect, {source, _skill.GetHandle()}, number, *duration);
    case RemoveSpecific:
        return removesStacks ? effects.RemoveStatusEffectStacks(*effect, number) : effects.RemoveStatusEffect(*effect);
    case RemoveByTags:
        return removesStacks ? effects.RemoveStacksForAnyMatchedTag(step.Tags, number)
                             : effects.ExpireMostRecentForAnyMatchedTag(step.Tags, number);
    case ModDurationSpecific: return effects.ModifyStatusDuration(*effect, *duration);
    case ModDurationByTags: return effects.ModifyStatusDurationForAnyMatchedTag(step.Tags, *duration);
    }
}

// Projectiles and areas

void LogicStepResolver::operator()(const ProjectileSpawnStepData& step) const
{
    const bool asCrit = step.UseDiffProjForCrit && _skill.IsCrit();
    const std::string& id = asCrit ? step.CritProjectileDefinitionId : step.ProjectileDefinitionId;
    SimulationProjectileSystem& projectiles = _context.GetProjSystem();
    const ProjectileDefinition* definition = projectiles.GetProjectileDefinition(id);
    if (!definition) return Logger::Error("Failed to find projectile def", Owner::Tag10, {{"defId", id}});
    const EntityHandle source = _values.GetEntityVar(step.Source);
    if (!source.IsValid()) return Error("Aborting ProjectileSpawnStep, failed to find sourceHandle");
    const IEntity* target = GetActive<IEntity>(step.Target);
    if (!target) return;
    const auto start = GetLastPosition(step.Source);
    if (!start) return Error("Aborting ProjectileSpawnStep, failed to find source position");

    const ProjectileHandle projectile =
        projectiles.LaunchProjectile({.definition = *definition,
                                      .start = *start,
                                      .timeStream = _skill.GetTimeStream(),
                                      .source = {source, step.SourceBoneMarker, step.SourceOffset},
                                      .target = {target->GetEntityHandle(), step.TargetBoneMarker, step.TargetOffset}});
    if (!projectile.IsValid()) return;
    if (!step.UseAdvancedProjectileLogic) return _skill.AddProjectile(projectile);
    if (const PassiveData* script = _context.GetSkillDefs().GetPassiveData(step.AdvancedProjLogicAddress))
        _context.GetSkillContextSystem().StartProjectileSkill(*script, _skill, projectile,
                                                              step.PassLocalVariableValues);
}

// Creates an area, which stays at the pivot's current position.
void LogicStepResolver::operator()(const AffectorSpawnStepData& step) const
{
    const EntityHandle source = FindSource("AffectorSpawnStepResolver");
    const IEntity* pivot = GetActive<IEntity>(step.PivotTarget);
    if (!source.IsValid() || !pivot) return;
    const auto lifetime = _values.TryGetFloatValueEntry(step.Lifetime);
    if (!lifetime) return Error("Aborting AffectorSpawnStepResolver, failed to get lifetime");

    AffectorShape shape = AffectorCircle{step.CircleShapeRadius};
    if (step.TargetingShape == data::TargetingShapes::Grid)
    {
        const HeroUnit* hero = GetActive<HeroUnit>(step.PivotTarget);
        const GridRange* range = hero ? _context.GetGridRangeLibrary().GetRange(step.GridShapeId) : nullptr;
        if (!range) return;
        const bool isTurned = step.GridOrientation == data::GridOrientations::MatchSourceHero;
        shape = AffectorGrid{range, isTurned ? hero->GetSpawnedFacing() : data::Facing::NONE};
    }
    else if (step.TargetingShape != data::TargetingShapes::Circle)
        return;

    AffectorSystem& affectors = _context.GetAffectorSystem();
    const auto affector = affectors.Create(Flat(pivot->GetPosition()), shape, *lifetime, _skill.GetTimeStream());
    affectors.AddFiltering(affector, source, step.TargetingFilterData, &_skill);
    affectors.SetInterval(affector, step.Interval);
    affectors.AddVisual(affector, step.VfxAddress);
    _skill.AddAffector(affector, step.DestroyOnSkillEnd, step.DestroyOnSourceDeath);
}

// Visual and sound effects

void LogicStepResolver::operator()(const PlayVfxStepData& step) const
{
    IEntity* target = GetActive<IEntity>(step.Target);
    if (!target || Evades(*target, LogicStepTypes::PlayVfx) || step.VfxAddressId.empty()) return;
    const HeroUnit* hero = GetActive<HeroUnit>(step.Target);
    VfxEntityBinding binding{.boneMarker = step.TargetBoneMarker,
                             .entityHandle = target->GetEntityHandle(),
                             .trackBonePos = step.TrackBonePosition,
                             .posOffsetOrientation = step.OffsetOrientation,
                             .posOffset = step.Offset,
                             .trackBoneRot = step.TrackBoneRotation,
                             .rotOrientation = step.RotationOrientation};
    if (step.OffsetOrientation == Orientation::DeriveFromSpawnedFacing && hero)
    {
        const Vec2 offset = GridMath::ReorientOffset(Flat(step.Offset), hero->GetSpawnedFacing());
        binding.posOffset = {offset.x, step.Offset.y, offset.y};
    }
    if (step.OffsetOrientation == Orientation::DeriveFromCustomForward ||
        step.RotationOrientation == Orientation::DeriveFromCustomForward)
    {
        const auto forward = GetDirection(step.ForwardDirection);
        if (!forward)
            Logger::Warning("Failed to get forward direction for vfx call", Owner::Tag10, {},
                            ReportingMethod::LocalOnly);
        binding.orientationForwardDir = forward.value_or(Vec3());
    }
    if (step.RotationOrientation == Orientation::DeriveFromSpawnedFacing && hero)
        binding.orientationForwardDir = Upright(GridMath::GetFacingXZDirection(hero->GetSpawnedFacing()));
    _context.GetSimViewCollectionSystem().StartVfx({.assetAddress = step.VfxAddressId,
                                                    .position = target->GetPosition(),
                                                    .rotation = target->GetRotation(),
                                                    .lifetime = step.Duration,
                                                    .delay = step.Delay,
                                                    .binding = binding,
                                                    .timeStream = _skill.GetTimeStream()});
}

std::optional<Vec3> LogicStepResolver::GetDirection(const Direction& direction) const
{
    using enum data::DirectionMode;
    switch (direction.Mode)
    {
    case EntityToEntityDirection: {
        const auto from = GetLastPosition(direction.DirectionSource), to = GetLastPosition(direction.DirectionTarget);
        if (!from || !to) return {};
        return Normalized(*to - *from);
    }
    case SourceSpawnDirection: {
        const HeroUnit* hero = GetActive<HeroUnit>(direction.DirectionSource);
        if (!hero) return {};
        return Upright(GridMath::GetFacingXZDirection(hero->GetSpawnedFacing()));
    }
    case Static: return direction.StaticDirection;
    case ProjectileHeading: return _skill.GetProjectileHeading();
    case CurrentFacingDirection: break;
    }
    return {};
}

void LogicStepResolver::operator()(const PlaySoundStepData& step) const
{
    if (GetActive<IUnit>(EntityContextVariables::SourceEntity))
        _context.GetSimViewCollectionSystem().PlaySfx(step.SoundAssetAddress, step.VolumeMult, step.Pitch, step.Delay);
}

// Steps with child steps

void LogicStepResolver::operator()(const AcquireTargetsThenDoData& step) const
{
    const EntitySystem& entities = _context.GetEntitySystem();
    const EntityHandle source = _values.GetEntityVar(EntityContextVariables::SourceEntity);
    const auto team = entities.GetEntityTeam(source);
    if (!team) return;
    const auto targets = _context.GetScratchLists().Take<EntityHandle>();
    if (!FindTargets(step, *targets)) return;
    const int maxTargets = ToInteger(entities.ExtractFloatData(source, step.TargetingFilterData.MaxTargets, &_skill));
    TargetPrioritizer::FilterAndPrioritize(_context, *team, step.TargetingFilterData, maxTargets,
                                           GetLastPosition(step.TargetingFilterData.ReferencePosition), *targets);
    for (const EntityHandle target : *targets)
    {
        const auto acquired = _values.Bind(EntityContextVariables::AcquiredTargetEntity, target);
        RunLogicSteps(step.Do, _skill, _context);
    }
}

// Returns false if the position or the direction of the search isn't known.
bool LogicStepResolver::FindTargets(const AcquireTargetsThenDoData& step, EntityHandles& targets) const
{
    if (step.TargetingShape == data::TargetingShapes::Pie) return FindTargetsInPie(step, targets);
    const auto pivot = GetLastPosition(step.PivotTarget);
    if (!pivot) return false;
    if (step.TargetingShape == data::TargetingShapes::Grid)
        FindTargetsInGrid(step, Flat(*pivot), targets);
    else
        TargetingQuery::FindTargetsInRadius(_context, KeltoPhysicsLayers::EntityTargeting, Flat(*pivot),
                                            step.CircleShapeRadius, targets);
    for (const EntityContextVariables ignored : step.IgnoreTargets)
        if (const IUnit* unit = GetActive<IUnit>(ignored)) std::erase(targets, unit->GetEntityHandle());
    return true;
}

bool LogicStepResolver::FindTargetsInPie(const AcquireTargetsThenDoData& step, EntityHandles& targets) const
{
    const Direction& direction = step.TargetingDirection;
    const auto from = GetLastPosition(direction.DirectionSource);
    std::optional<Vec2> forward;
    if (direction.Mode == data::DirectionMode::CurrentFacingDirection)
    {
        if (const IUnit* unit = GetActive<IUnit>(direction.DirectionSource)) forward = unit->GetForward();
    }
    else if (const auto towards = GetDirection(direction))
        forward = Normalized(Flat(*towards));
    if (!from || !forward) return false;
    TargetingQuery::FindTargetsInPie(_context, KeltoPhysicsLayers::EntityTargeting, Flat(*from), *forward,
                                     step.ArcDegrees, step.CircleShapeRadius, targets);
    return true;
}

void LogicStepResolver::FindTargetsInGrid(const AcquireTargetsThenDoData& step, Vec2 pivot,
                                          EntityHandles& targets) const
{
    const IEntity* center = GetActive<IEntity>(step.PivotTarget);
    if (!center || (center->GetType() != EntityType::Hero && center->GetType() != EntityType::RuneTile &&
                    center->GetType() != EntityType::Gadget))
        return;
    const EntityHandle source = _values.GetEntityVar(EntityContextVariables::SourceEntity);
    const HeroIdentity* hero = _context.GetEntitySystem().TryGetEntityInfo(source);
    const GridRangeLibrary& ranges = _context.GetGridRangeLibrary();
    const GridRange* grid = hero && *hero ? ranges.TryGetRange(step.GridShape, hero->HeroInstance)
                                          : ranges.GetRange(step.GridShape.SelectedRangeId);
    if (!grid) return;
    const HeroUnit* facing = step.GridOrientation == data::GridOrientations::MatchSourceHero
                                 ? GetActive<HeroUnit>(EntityContextVariables::SourceEntity)
                                 : nullptr;
    TargetingQuery::FindTargetsInGrid(_context, KeltoPhysicsLayers::EntityTargeting, pivot, *grid,
                                      facing ? facing->GetSpawnedFacing() : data::Facing::NONE, targets);
}

void LogicStepResolver::operator()(const IfThenDoStepData& step) const
{
    if (const auto isFulfilled = IsFulfilled(step))
        RunLogicSteps(*isFulfilled ? step.Then : step.Else, _skill, _context);
}

std::optional<bool> LogicStepResolver::IsFulfilled(const IfThenDoStepData& step) const
{
    switch (step.Mode)
    {
    case data::IfThenDoModes::FloatCompare: {
        const float a = GetValue(step.ValueA);
        return GameDataCompareUtility::PassesCompare(step.CompareType, a, GetValue(step.ValueB));
    }
    case data::IfThenDoModes::Bool: {
        const auto value = _values.TryGetBoolValueEntry(step.BoolValue);
        if (!value) Error("Aborting IfThenDoStep, failed to resolve GetBoolValueEntry");
        return value;
    }
    case data::IfThenDoModes::Entity: {
        const EntityHandle a = _values.GetEntityVar(step.EntityA), b = _values.GetEntityVar(step.EntityB);
        if (!a.IsValid())
            Error("Aborting IfThenDoStep, failed to find handle for EntityA");
        else if (!b.IsValid())
            Error("Aborting IfThenDoStep, failed to find handle for EntityB");
        else if (step.CompareType == data::DataProcessorCompareTypes::Equal)
            return a == b;
        else if (step.CompareType == data::DataProcessorCompareTypes::NotEqual)
            return !(a == b);
        else
            Error("Unsupported compare type used in IfThenDoStep Entity check");
        return {};
    }
    }
    return false;
}

// Variables

void LogicStepResolver::operator()(const VariableStepData& step) const
{
    if (step.VarType == data::VariableTypes::Float)
        return _values.SetFloatVar(step.VariableName, Operate(step, _values.GetFloatVar(step.VariableName)));
    const bool isFree = step.EntityToSet == EntityContextVariables::EntityVarA ||
                        step.EntityToSet == EntityContextVariables::EntityVarB;
    const IEntity* entity = GetActive<IEntity>(step.EntityValue);
    if (isFree && entity) _values.SetEntityVar(step.EntityToSet, entity->GetEntityHandle());
}

float LogicStepResolver::Operate(const VariableStepData& step, float value) const
{
    const float a = GetValue(step.Value);
    const float b = GetValue(step.Value2);
    const float c = GetValue(step.Value3);
    switch (step.Operation)
    {
    case data::VariableOperations::SetTo: return a;
    case data::VariableOperations::AddWith: return value + a;
    case data::VariableOperations::SubtractBy: return value - a;
    case data::VariableOperations::MultiplyBy: return value * a;
    case data::VariableOperations::DivideBy: return a == 0 ? value : value / a;
    case data::VariableOperations::SetToSmallerValue: return a < value ? a : value;
    case data::VariableOperations::SetToLargerValue: return a > value ? a : value;
    case data::VariableOperations::InverseLerp: return a == b ? 0 : Max(0.0f, Min(1.0f, (c - a) / (b - a)));
    case data::VariableOperations::Lerp: return Lerp(a, b, c);
    }
    return value;
}

// Players, movement and actions

void LogicStepResolver::operator()(const PlayerResourceStepData& step) const
{
    const EntityHandle owner = _values.GetEntityVar(EntityContextVariables::OwnerEntity);
    const HeroIdentity* hero = _context.GetEntitySystem().TryGetEntityInfo(owner);
    if (!hero || !*hero) return;
    const auto points = _values.TryGetFloatValueEntry(step.DeploymentCur);
    const auto from = GetLastPosition(EntityContextVariables::SourceEntity);
    if (points && from)
        hero->OwningPlayer->GetCurrency().AnimateAddedCurrency(ToInteger(*points), *from,
                                                               data::DeploymentPointSource::Uncategorized);
}

void LogicStepResolver::operator()(const ApplyKnockbackStepData& step) const
{
    CreepUnit* target = GetActive<CreepUnit>(step.Target);
    if (!target || Evades(*target, LogicStepTypes::ApplyKnockback)) return;
    Vec2 direction;
    if (step.DirectionMode == data::DirectionMode::EntityToEntityDirection)
    {
        const IEntity* source = GetActive<IEntity>(step.Source);
        if (!source) return;
        direction = Flat(Normalized(target->GetPosition() - source->GetPosition()));
    }
    else
    {
        const HeroUnit* source = GetActive<HeroUnit>(step.Source);
        if (!source) return;
        direction = GridMath::GetFacingXZDirection(source->GetSpawnedFacing());
    }
    const float speed = std::clamp(GetValue(step.KnockbackSpeedValue), -fastestKnockback, fastestKnockback);
    target->ApplyKnockback(direction * speed, step.FrictionFactor);
}

void LogicStepResolver::operator()(const CustomActionStepData& step) const
{
    IUnit* source = GetActive<IUnit>(EntityContextVariables::SourceEntity);
    if (!source || !source->GetActionControl().GetCurrentlyAssignedAction(step.ActionToPerform)) return;
    ActionExecutionParams params;
    if (step.OverrideTargeting)
        if (const IUnit* target = GetActive<IUnit>(step.EntityToTarget)) params.Target = target->GetEntityHandle();
    if (step.ExecutionType == data::CustomActionExecutionTypes::Queue)
        source->GetActionControl().QueueAction(step.ActionToPerform, params);
    if (step.ExecutionType == data::CustomActionExecutionTypes::Force)
        source->GetActionControl().ForceAction(step.ActionToPerform, params);
}

void LogicStepResolver::operator()(const ManaStepData& step) const
{
    HeroUnit* target = GetActive<HeroUnit>(step.Target);
    if (!target || !FindSource("ManaStepResolver").IsValid()) return;
    const auto mana = _values.TryGetFloatValueEntry(step.ManaAmountVariable);
    if (!mana) return Error("Aborting ManaStepResolver, failed to get ManaAmountVariable");
    IAction* ability = target->GetCoreAbility();
    if (!ability) return;
    if (step.ManaFunction == data::ManaFunction::Grant)
        ability->GiveMana(*mana);
    else
        ability->BurnMana(*mana);
}
} // namespace sim
