#include "KeltoRules/SkillConversion.h"
#include "KeltoGameDataTypes/schema/skillscripts_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Sort.h"
#include <map>

namespace sim
{
// Values

static Vec3 Convert(const data::Vec3& row)
{
    return {row.X(), row.Y(), row.Z()};
}

static StatusEffectSelector Convert(const data::StatusEffectT& row)
{
    return {row.SourceType, row.Id};
}

static RangeSelector Convert(const data::RangeSourceT& row)
{
    return {row.Source, row.Id};
}

static Direction Convert(const data::DirectionT& row)
{
    return {row.Mode, row.SourceEntity, row.TargetEntity, Convert(row.StaticDir)};
}

static FloatValueEntry Convert(const data::FloatValueT& row)
{
    return {.Mode = row.ValueSource,
            .StaticValue = row.StaticValue,
            .RandomMin = row.RandomMin,
            .RandomMax = row.RandomMax,
            .VariableName = row.VarName,
            .EntityTarget = row.EntityTarget,
            .EntityState = row.EntityState,
            .EntityForDistanceCalculation = row.EntityForDistanceCalc,
            .StatusEffectForCompare = Convert(*row.StatusEffectForCompare),
            .EquipmentSetToInspect = row.EquipmentSetToInspect};
}

static BoolValueEntry Convert(const data::BoolValueT& row)
{
    return {.Mode = row.ValueSource,
            .EntityTarget = row.EntityTarget,
            .EntityToCompareWith = row.EntityToCompareWith,
            .EntityState = row.EntityBoolState,
            .SkillState = row.SkillBoolState,
            .SkillToExamine = row.SkillToExamine,
            .StatusEffectSelector = Convert(*row.StatusEffect),
            .ElementForCompare = data::ElementSystemTypes{row.ElementForCompare},
            .RoleForCompare = data::Role{row.RoleForCompare},
            .StatusEffectTag = row.StatusEffectTag,
            .DataIdToCompare = row.DataIdToCompare,
            .HeroFamilyIdToCompare = row.HeroFamilyIdToCompare};
}

static FloatData Variable(const std::string& name)
{
    return {.UseSkillProfileVariable = true, .VariableName = name};
}

static FloatData ConvertOnce(const data::FloatValueT& row)
{
    return row.ValueSource == data::ValueSources::Static ? FloatData{row.StaticValue} : Variable(row.VarName);
}

static FloatData Convert(const data::FloatAttrT& row)
{
    if (row.AttrType == data::FloatAttributeType::Static) return {row.StaticValues.at(0)};
    if (row.AttrType == data::FloatAttributeType::SkillProfileVariable) return Variable(row.VarName);
    return {};
}

static std::vector<DamageModifierEntry> Convert(const std::vector<data::DamageModifierT>& rows)
{
    std::vector<DamageModifierEntry> modifiers;
    for (const auto& row : rows) modifiers.push_back({row.ModType, Convert(*row.Value)});
    return modifiers;
}

static TargetFiltersData Convert(const data::TargetFilterT& row)
{
    TargetFiltersData filters{.AllyEnemyTargeting = row.AllyEnemyTargeting,
                              .UnitTypeTargeting = row.UnitTypeTargeting,
                              .HeroRoleTargeting = row.HeroRoleTargeting,
                              .UnitElementFiltering = row.UnitElementTargeting,
                              .AirGroundTargeting = row.AirGroundTargeting,
                              .HighLowTargeting = row.HighLowTargeting,
                              .TargetingPriority = row.FirstPriority,
                              .SecondaryPriority = row.SecondaryPriority,
                              .ReferencePosition = row.RefPosition,
                              .MaxTargets = Convert(*row.MaxTargets),
                              .RespectInvisibility = row.RespectInvis};
    for (const auto& filter : row.CompareFilters)
        filters.ComparisonFilters.push_back(
            {filter.StateToCompare, data::DataProcessorCompareTypes{filter.CompareType}, filter.Value});
    return filters;
}

// Steps

static DamageStepData Convert(const data::DamageStepT& row)
{
    return {.DamageCalcType = row.CalcType,
            .MultiplierValue = Convert(*row.MultValue),
            .HideDefaultHitVfx = row.HideDefaultVfx,
            .HideDamageText = row.HideDamageText,
            .IgnoreEvasion = row.IgnoreEvasion,
            .Target = row.Target,
            .CustomValue = Convert(*row.MainValue),
            .Mods = Convert(row.DamageMods),
            .ContextTagTypes = row.TagTypes};
}

static HealStepData Convert(const data::RestoreStepT& row)
{
    return {.HealCalcType = row.CalcType,
            .UseSkillProfileVarForMultiplier = row.UseSkillProfileVarAsMultiplier,
            .VariableNameForMult = row.HeroVarName,
            .Multiplier = row.Mult,
            .PercentOfMaxHP = row.PercentMaxHp,
            .Target = row.TargetEntity,
            .HealAmountVariable = Convert(*row.CustomValue),
            .Mods = Convert(row.Mods),
            .ManaAmountVariable = Convert(*row.ManaValue),
            .ContextTagTypes = row.TagTypes};
}

static ProjectileSpawnStepData Convert(const data::ProjectileStepT& row)
{
    return {.ProjectileDefinitionId = row.ProjDefId,
            .UseDiffProjForCrit = row.UseDiffProjForCrit,
            .CritProjectileDefinitionId = row.CritProjDefId,
            .Source = row.SourceEntity,
            .SourceBoneMarker = data::EntityMarkers{row.SourceBone},
            .SourceOffset = Convert(row.SourceOffset),
            .Target = row.TargetEntity,
            .TargetBoneMarker = data::EntityMarkers{row.TargetBone},
            .TargetOffset = Convert(row.TargetOffset),
            .UseAdvancedProjectileLogic = row.UseAdvLogic,
            .AdvancedProjLogicAddress = row.AdvLogicAddress,
            .PassLocalVariableValues = row.PassSharedLocalVarValues};
}

static ApplyStatusEffectStepData Convert(const data::StatusEffectStepT& row)
{
    return {.Mode = row.Mode,
            .StatusEffectSelector = Convert(*row.StatusEffect),
            .Target = row.Target,
            .Duration = Convert(*row.Duration),
            .Stacks = Convert(*row.Stacks),
            .StatusEffectRemovalCount = Convert(*row.StacksToRemove),
            .IgnoreEvasion = row.IgnoreEvasion,
            .Tags = {row.Tags.begin(), row.Tags.end()},
            .RemovalMode = row.RemovalMode};
}

static PlayVfxStepData Convert(const data::VfxStepT& row)
{
    return {.VfxAddressId = row.VfxAddress,
            .Delay = row.Delay,
            .Duration = row.Duration,
            .Target = row.Target,
            .TargetBoneMarker = data::EntityMarkers{row.TargetBone},
            .TrackBonePosition = row.TrackBonePos,
            .Offset = Convert(row.PosOffset),
            .OffsetOrientation = static_cast<Orientation>(row.OffsetOrientaiton),
            .TrackBoneRotation = row.TrackBoneRotation,
            .RotationOrientation = static_cast<Orientation>(row.RotationOrientation),
            .ForwardDirection = Convert(*row.ForwardDir)};
}

static AcquireTargetsThenDoData Convert(const data::AcquireTargetsStepT& row)
{
    return {.PivotTarget = row.PivotTarget,
            .TargetingShape = row.TargetingShape,
            .GridShape = Convert(*row.GridShape),
            .GridOrientation = row.GridOrientation,
            .CircleShapeRadius = row.CircleRadius,
            .ArcDegrees = row.ArcDegrees,
            .TargetingDirection = Convert(*row.TargetingDir),
            .IgnoreTargets = row.IgnoreEntities,
            .TargetingFilterData = Convert(*row.TargetFilter)};
}

static VariableStepData Convert(const data::VariableStepT& row)
{
    return {.VarType = row.VarType,
            .EntityToSet = row.EntityToSet,
            .EntityValue = row.EntityValue,
            .VariableName = row.VarName,
            .Operation = row.Operation,
            .Value = Convert(*row.Value1),
            .Value2 = Convert(*row.Value2),
            .Value3 = Convert(*row.Value3)};
}

static IfThenDoStepData Convert(const data::IfThenDoStepT& row)
{
    return {.Mode = row.Mode,
            .BoolValue = Convert(*row.BoolVal),
            .ValueA = Convert(*row.ValueA),
            .CompareType = data::DataProcessorCompareTypes{row.CompareType},
            .ValueB = Convert(*row.ValueB),
            .EntityA = row.EntityA,
            .EntityB = row.EntityB};
}

static PlayerResourceStepData Convert(const data::ResourceStepT& row)
{
    return {Convert(*row.DeploymentCurrency)};
}

static ApplyKnockbackStepData Convert(const data::KnockbackStepT& row)
{
    return {.KnockbackSpeedValue = Convert(*row.InitialSpeed),
            .FrictionFactor = row.Friction,
            .DirectionMode = row.DirectionMode,
            .Target = row.TargetEntity,
            .Source = row.SourceEntity};
}

static PlaySoundStepData Convert(const data::PlaySoundStepT& row)
{
    return {row.SoundAssetAddress, row.Delay, row.VolumeMult, row.Pitch};
}

static AffectorSpawnStepData Convert(const data::AffectorStepT& row)
{
    return {.VfxAddress = row.VfxAddress,
            .Lifetime = Convert(*row.Lifetime),
            .Interval = row.Interval,
            .DestroyOnSkillEnd = row.DestroyOnSkillEnd,
            .DestroyOnSourceDeath = row.DestroyOnSourceDeath,
            .PivotTarget = row.PivotTarget,
            .TargetingShape = row.TargetingShape,
            .GridShapeId = row.GridShapeId,
            .GridOrientation = row.GridOrientation,
            .CircleShapeRadius = row.CircleRadius,
            .TargetingFilterData = Convert(*row.FilterData)};
}

static TriggerCooldownStepData Convert(const data::TriggerCooldownStepT&)
{
    return {};
}

static CustomActionStepData Convert(const data::CustomActionStepT& row)
{
    return {data::ActionSlots{row.ActionToPerform}, data::CustomActionExecutionTypes{row.ExecutionType},
            row.OverrideTargeting, row.EntityToTarget};
}

static ManaStepData Convert(const data::ManaStepT& row)
{
    return {row.TargetEntity, row.ManaFunction, Convert(*row.ManaValue)};
}

// Scripts

// Returns null for a node of an unknown kind.
static std::unique_ptr<LogicStepData> MakeStep(const data::StepNodeT& node, const data::StepDataContainerT& rows)
{
    const auto from = [&](const auto& list) {
        return std::make_unique<LogicStepData>(LogicStepData{
            node.SiblingGroupId, node.SiblingPosition, Convert(list.at(static_cast<std::size_t>(node.IndexInArray)))});
    };
    switch (node.StepType)
    {
    case data::LogicStepTypes::Damage: return from(rows.DamageSteps);
    case data::LogicStepTypes::Restore: return from(rows.RestoreSteps);
    case data::LogicStepTypes::ProjectileSpawn: return from(rows.ProjSteps);
    case data::LogicStepTypes::ApplyStatusEffect: return from(rows.StatusSteps);
    case data::LogicStepTypes::PlayVfx: return from(rows.VfxSteps);
    case data::LogicStepTypes::AcquireTargetsThenDo: return from(rows.AcquireSteps);
    case data::LogicStepTypes::Variable: return from(rows.VarSteps);
    case data::LogicStepTypes::IfThenDo: return from(rows.IfSteps);
    case data::LogicStepTypes::PlayerResource: return from(rows.ResourceSteps);
    case data::LogicStepTypes::ApplyKnockback: return from(rows.KnockbackSteps);
    case data::LogicStepTypes::PlaySound: return from(rows.SoundSteps);
    case data::LogicStepTypes::AffectorSpawn: return from(rows.AffectorSteps);
    case data::LogicStepTypes::TriggerCooldown: return from(rows.CdTriggerSteps);
    case data::LogicStepTypes::CustomAction: return from(rows.CustomActionSteps);
    case data::LogicStepTypes::Mana: return from(rows.ManaSteps);
    }
    Logger::Error("Could not find step for step node", Owner::Tag10);
    return nullptr;
}

static void PutInOrder(LogicSequence& steps)
{
    Sort(steps, [](const auto* a, const auto* b) { return a->SiblingPosition < b->SiblingPosition; });
}

static void AddChildren(LogicStepData& step, const LogicSequence& children)
{
    if (auto* acquire = std::get_if<AcquireTargetsThenDoData>(&step.Data))
    {
        acquire->Do = children;
        PutInOrder(acquire->Do);
    }
    else if (auto* choice = std::get_if<IfThenDoStepData>(&step.Data))
    {
        for (const auto* child : children) (child->SiblingGroupId == 1 ? choice->Else : choice->Then).push_back(child);
        PutInOrder(choice->Then);
        PutInOrder(choice->Else);
    }
}

static void AddSteps(const data::StepDataContainerT& rows, SkillData& skill)
{
    // A node is identified by the list and the index of its row.
    const auto nameOf = [](const data::StepNodeT& node) { return std::pair(node.StepType, node.IndexInArray); };
    std::map<std::pair<data::LogicStepTypes, int>, LogicStepData*> steps;
    for (const auto& node : rows.StepNodes)
    {
        skill.EventSteps[node.ContainingEvent];
        auto step = MakeStep(node, rows);
        if (!step) continue;
        steps[nameOf(node)] = step.get();
        skill.AllSteps.push_back(std::move(step));
    }
    for (const auto& node : rows.StepNodes)
    {
        const auto step = steps.find(nameOf(node));
        if (step == steps.end()) continue;
        if (node.IsRoot) skill.EventSteps[node.ContainingEvent].push_back(step->second);
        LogicSequence children;
        for (const auto& child : node.Children)
            if (const auto found = steps.find(nameOf(*child)); found != steps.end()) children.push_back(found->second);
        AddChildren(*step->second, children);
    }
    for (auto& [event, roots] : skill.EventSteps) PutInOrder(roots);
}

static void AddUnlessEmpty(PlaceSet<std::string>& names, const std::string& name)
{
    if (!name.empty()) names.Add(name);
}

static void AddRange(DependencyData& all, const RangeSelector& range)
{
    const bool isStatic = range.Mode == data::RangeSources::Static;
    AddUnlessEmpty(isStatic ? all.StaticRanges : all.RangeVars, range.SelectedRangeId);
}

static void AddDependencies(DependencyData& all, const AcquireTargetsThenDoData& step)
{
    if (step.TargetingShape == data::TargetingShapes::Grid) AddRange(all, step.GridShape);
}

static void AddDependencies(DependencyData& all, const ApplyStatusEffectStepData& step)
{
    const bool isStatic = step.StatusEffectSelector.Mode == data::StatusEffectSources::Static;
    AddUnlessEmpty(isStatic ? all.StaticStatusEffects : all.StatusEffectVars, step.StatusEffectSelector.SelectedId);
}

static void AddDependencies(DependencyData& all, const ProjectileSpawnStepData& step)
{
    if (step.UseAdvancedProjectileLogic) AddUnlessEmpty(all.DirectScriptRefs, step.AdvancedProjLogicAddress);
    AddUnlessEmpty(all.ProjUsed, step.ProjectileDefinitionId);
    if (step.UseDiffProjForCrit) AddUnlessEmpty(all.ProjUsed, step.CritProjectileDefinitionId);
}

static void AddDependencies(DependencyData& all, const PlayVfxStepData& step)
{
    AddUnlessEmpty(all.DirectVfx, step.VfxAddressId);
}

static void AddDependencies(DependencyData&, const auto&) {}

static void ConvertShared(const data::SkillScriptCoreT& core, const data::StepDataContainerT& steps, SkillData& skill)
{
    skill.ScriptSourceId = core.UniqueId;
    skill.SkillProfile = core.SkillProfile;
    for (const auto& variable : core.LocalVars) skill.DeclaredVariables.push_back({variable.Name, variable.Value});
    skill.MaxCharges = ConvertOnce(*core.MaxCharges);
    skill.ChargeRegenRate = ConvertOnce(*core.ChargeRegenRate);
    skill.Cooldown = ConvertOnce(*core.Cooldown);
    skill.Icon = core.IconAddress;
    skill.NameId = core.NameVar;
    skill.DescId = core.DescVar;
    skill.InnateBonusStatsId = core.InnateBonusStatsId;
    AddSteps(steps, skill);

    DependencyData& needed = skill.DependencyData;
    for (const auto& step : skill.AllSteps)
        std::visit([&](const auto& data) { AddDependencies(needed, data); }, step->Data);
    AddUnlessEmpty(needed.Sprites, skill.Icon);
}

ActionData ConvertScript(const data::ActionSkillScriptT& script)
{
    ActionData action;
    ConvertShared(*script.CoreData, *script.StepData, action);

    const data::ActionTargetingDataT& targeting = *script.TargetingData;
    action.MaxCastTargets = ConvertOnce(*targeting.MaxCastTargets);
    action.RequiredCastTargets = targeting.TargetsReqToCast;
    action.TargetingRadius = targeting.TargetingRadius;
    action.TargetingShape = targeting.TargetingShape;
    action.TargetFilteringData = Convert(*targeting.TargetFiltering);
    action.TargetingGrid = Convert(*targeting.TargetingGrid);
    action.AddBlockedUnitsToValidTargets = targeting.AddBlockedUnitsToValidTargets;

    const data::ManaConfigT& mana = *script.ManaConfig;
    action.ManaConfig = {.UseSkillProfileVarForManaCost = mana.UseSkillProfileVarForMana,
                         .StaticManaCost = mana.StaticManaCost,
                         .ManaCostVarName = mana.ManaCostVarName,
                         .ManaPerSecond = mana.ManaPerSecond,
                         .ManaPerBasicAttackCast = mana.ManaPerActionImpact,
                         .ManaPerAttackReceived = mana.ManaPerAttackReceived,
                         .ConvertManaToCharges = mana.ConvertManaToCharges,
                         .RequireChargeToCast = mana.ReqChargeToCast};

    const data::ActionPhaseDataT& phases = *script.PhaseData;
    action.PhaseData = {.PreperationDuration = phases.PrepDuration,
                        .MaximumBufferDuration = phases.MaxBufferDuration,
                        .WindupDuration = phases.WindupDuration,
                        .BackswingDuration = phases.BackswingDuration,
                        .UseTargetingBuffer = phases.UseTargetingBuffer,
                        .CastPointCount = phases.CastPointCount,
                        .CastPointIntervals = phases.CastPointIntervals,
                        .RequireTargetsThroughWindup = phases.ReqTargetsThroughWindup,
                        .ShowCastDurationAsTimer = phases.ShowCastDuraitonAsTimer};

    action.IsAutocast = script.IsAutoCast;
    action.LockTurning = script.LockTurning;
    action.UsesMana = script.UsesMana;
    action.ActionType = script.ActionType;
    action.CPCost = ConvertOnce(*script.CpCost);
    action.LinkedPassiveData = script.LinkedPassiveAddress;
    action.SloMoExtensionData = ConvertOnce(*script.SloMoExtentionDuration);
    action.ActionCamExtensionData = ConvertOnce(*script.ActionCamExtensionDuration);

    if (action.AutoTargetsEntities()) AddRange(action.DependencyData, action.TargetingGrid);
    AddUnlessEmpty(action.DependencyData.DirectScriptRefs, action.LinkedPassiveData);
    return action;
}

PassiveData ConvertScript(const data::PassiveSkillScriptT& script)
{
    PassiveData passive;
    ConvertShared(*script.CoreData, *script.StepData, passive);
    passive.Interval = Convert(*script.Interval);
    return passive;
}
} // namespace sim
